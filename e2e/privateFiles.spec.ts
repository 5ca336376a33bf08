import { expect, test } from '@playwright/test'
import { drawPicture } from '../server/scenes/drawPicture'
import { prepareUser, setUpVault, signIn, today, watchConsole } from './signIn'

const NAME = '外婆的信.png'
const photo = { name: NAME, mimeType: 'image/png', buffer: Buffer.from(drawPicture()) }

test('a photo made private is encrypted at the next visit of the private space, and is unchanged when it is taken out', async ({
  page,
}) => {
  const complaints = watchConsole(page)
  const user = await signIn(page, '/drive?tab=images')
  await user.put('/auth/password', { newPassword: 'Password1' })
  const { id } = await user.upload('/upload/image', photo)
  await user.post('/messages/image', { imageFileId: id })
  const before = await user.get<{ images: { url: string }[] }>('/images')
  await page.reload()
  await page.getByRole('button', { name: `${NAME} 选择` }).click()
  await page.getByRole('button', { name: '设为隐私' }).click()
  await expect(page.getByText('已加入隐私空间，可在隐私空间中查看')).toBeVisible()
  await expect(page.getByText('共 0 张图片')).toBeVisible()
  expect((await page.request.get(before.images[0]!.url, { maxRetries: 2 })).status()).toBe(403)

  await setUpVault(page)
  await expect(page.getByText('隐私内容已全部加密')).toBeVisible()
  await page.getByRole('button', { name: NAME, exact: true }).click()
  await expect(page.locator('[role=dialog] img[src^="blob:"]').first()).toBeVisible()
  await page.getByRole('button', { name: '关闭图片查看器' }).click()

  await page.getByRole('button', { name: `${NAME} 选择` }).click()
  await page.getByRole('button', { name: '取消隐私' }).click()
  await expect(page.getByText('共 0 张图片')).toBeVisible()
  const inDrive = async () => (await user.get<{ images: { url: string; filename: string }[] }>('/images')).images
  await expect.poll(inDrive).toMatchObject([{ filename: NAME }])
  expect(await (await page.request.get((await inDrive())[0]!.url, { maxRetries: 2 })).body()).toEqual(photo.buffer)
  expect(complaints).toEqual([])
})

test('a photo made private disappears from messages, quotes and diaries in other tabs, also after a reload @desktop', async ({
  page,
  context,
}) => {
  const user = await prepareUser(page)
  const { id } = await user.upload('/upload/image', photo)
  const message = await user.post('/messages/image', { imageFileId: id })
  const references = [{ fileId: id, type: 'image', filename: NAME }]
  await user.post('/messages/text', { content: '看这张', quotedMessageId: message.id, references })
  const entry = await user.post('/diaries', { content: '找到了外婆的信', date: today(), imageIds: [id] })
  await page.goto('/drive?tab=images')
  const diary = await context.newPage()
  await diary.goto(`/diary-detail?id=${entry.id}`)
  await expect(diary.getByRole('main').locator('img')).toBeVisible()
  const chat = await context.newPage()
  await chat.goto('/')
  const shown = chat.locator(`img[src*="${id}"], img[src^="blob:"]`)
  await expect(shown.first()).toBeVisible()
  await expect(chat.getByText(NAME)).toBeVisible()
  await page.getByRole('button', { name: `${NAME} 选择` }).click()
  await page.getByRole('button', { name: '设为隐私' }).click()
  await expect(shown).toHaveCount(0)
  await expect(diary.getByRole('main').locator('img')).toHaveCount(0)
  await expect(diary.getByText('找到了外婆的信')).toBeVisible()
  await expect(chat.getByText('隐私内容').first()).toBeVisible()
  await chat.route('**/api/**', (route) => route.abort())
  await chat.reload()
  await expect(chat.getByText('看这张')).toBeVisible()
  await expect(chat.getByText(NAME)).toHaveCount(0)
  expect(await chat.evaluate(() => JSON.stringify(Object.entries(localStorage)))).not.toContain(NAME)
})

test('old private files are encrypted automatically, and the user can pause and continue @phone', async ({ page }) => {
  const user = await signIn(page)
  await user.put('/auth/password', { newPassword: 'Password1' })
  await page.locator('textarea[data-chat-input]').fill('#legacy')
  await page.getByRole('button', { name: '发送消息' }).click()
  await expect(page.getByText('隐私空间里有三张以前的照片，还没有加密。').last()).toBeVisible()
  let letGo = () => {}
  const isPaused = new Promise<void>((resolve) => (letGo = resolve))
  await page.route('**/encrypt/initiate', async (route) => {
    await isPaused
    await route.continue()
  })
  await setUpVault(page)
  await expect(page.getByText('正在加密隐私内容')).toBeVisible()
  await page.getByRole('button', { name: '暂停（下次继续）' }).click()
  letGo()
  await expect(page.getByText('有旧内容尚未加密')).toBeVisible()
  await page.getByRole('button', { name: '立即加密' }).click()
  await expect(page.getByText('隐私内容已全部加密')).toBeVisible()
  await expect(page.getByText('共 3 张图片')).toBeVisible()
})
