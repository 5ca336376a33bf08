import { expect, test, type Page } from '@playwright/test'
import { prepareUser, signIn, watchConsole } from './signIn'

/** Creates photos whose times are an hour apart, newest first, and some sounds, videos and folders. */
async function fillDrive(page: Page, photos: number): Promise<void> {
  const headers = { Authorization: `Bearer ${await page.evaluate(() => localStorage.getItem('token'))}` }
  await page.request.get(`/api/ai/chat/stream?${new URLSearchParams({ content: `#drive ${photos}` })}`, { headers })
}

test('photos are selected by dragging over them, and the others move up after a deletion @phone', async ({ page }) => {
  const complaints = watchConsole(page)
  await signIn(page)
  await fillDrive(page, 40)
  await page.goto('/drive?tab=images')
  await expect(page.getByText('共 40 张图片')).toBeVisible()

  const cdp = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', x = 0, y = 0) =>
    cdp.send('Input.dispatchTouchEvent', { type, touchPoints: type === 'touchEnd' ? [] : [{ x, y }] })
  const middleOf = async (name: string) => {
    const button = page.getByRole('button', { name, exact: true })
    // Waits until the button has stopped moving.
    await button.click({ trial: true })
    const { x, y, width, height } = (await button.boundingBox())!
    return [x + width / 2, y + height / 2] as const
  }
  const [first, fifth] = [await middleOf('江面 1.png 选择'), await middleOf('晚霞 5.png 选择')]
  await touch('touchStart', ...first)
  await expect(page.getByRole('button', { name: '江面 1.png 选择' })).toHaveAttribute('aria-pressed', 'true')
  for (let step = 1; step <= 5; step += 1)
    await touch(
      'touchMove',
      first[0] + ((fifth[0] - first[0]) * step) / 5,
      first[1] + ((fifth[1] - first[1]) * step) / 5,
    )
  await touch('touchEnd')
  await expect(page.getByText('已选 5 项')).toBeVisible()

  await page.getByRole('button', { name: '删除', exact: true }).click()
  await page.getByRole('alertdialog').getByRole('button', { name: '删除' }).click()
  await expect(page.getByText('已将 5 项移入回收站')).toBeVisible()
  await expect(page.getByText('共 35 张图片')).toBeVisible()
  await expect(page.getByRole('button', { name: '江面 1.png', exact: true })).toHaveCount(0)

  const swipe = async (by: number) => {
    await touch('touchStart', 300, 600)
    for (const x of [by / 2, by]) await touch('touchMove', 300 - x, 600)
    await touch('touchEnd')
  }
  await swipe(40)
  await expect(page.getByRole('tab', { name: '图片' })).toHaveAttribute('aria-selected', 'true')
  await swipe(41)
  await expect(page.getByRole('tab', { name: '音频' })).toHaveAttribute('aria-selected', 'true')
  expect(complaints).toEqual([])
})

test('a photo is moved into a folder and opens there, also offline', async ({ page, context }) => {
  await signIn(page)
  await fillDrive(page, 6)
  await page.goto('/notes?seg=assets')
  await page.getByRole('tab', { name: '图片' }).click()
  await page.getByRole('button', { name: '早茶 2.png 选择' }).click()
  await page.getByRole('button', { name: '移动' }).click()
  await page.getByRole('dialog').getByRole('button', { name: '旅行' }).click()
  await page.getByRole('button', { name: '移到这里' }).click()
  await expect(page.getByText('共 5 张图片')).toBeVisible()

  await page.getByRole('button', { name: '旅行 5 个文件' }).click()
  // This photo is in the middle of the folder: the viewer must open it, not a neighbour.
  await page.getByRole('button', { name: '窗边 3.png', exact: true }).click()
  await expect(page.getByText('4 / 5')).toBeVisible()
  await page.getByRole('button', { name: '关闭图片查看器' }).click()
  await page.getByRole('button', { name: '返回上一级' }).click()
  await expect(page.getByText('共 3 个文件夹')).toBeVisible()

  await context.setOffline(true)
  await page.getByRole('button', { name: '旅行 5 个文件' }).click()
  await expect(page.getByRole('button', { name: '窗边 3.png', exact: true })).toBeVisible()

  // The device is offline, and no document has been opened yet. So the code that shows documents must have been loaded
  // in advance.
  await page.getByRole('button', { name: '返回上一级' }).click()
  await page.getByRole('tab', { name: '全部' }).click()
  await page.getByRole('button', { name: '复盘初稿.txt' }).first().click()
  await expect(page.getByRole('heading', { name: '复盘初稿.txt' })).toBeVisible()
})

test('a document opens from a folder in the chat, and three files of the folder are moved', async ({ page }) => {
  const user = await prepareUser(page)
  await user.post('/drive/folders', { name: '合同', parentId: null })
  const folder = await user.post('/drive/folders', { name: '旅行照片', parentId: null })
  const names = ['车票.txt', '行程.txt', '清单.txt']
  for (const name of names) {
    const file = { name, mimeType: 'text/plain', buffer: Buffer.from(`这是${name}`) }
    const { id } = await user.upload('/upload/file', file)
    await user.patch('/drive/files/move', { fileIds: [id], folderId: folder.id })
  }
  await user.post('/messages/directory', { folderId: folder.id })
  await page.goto('/')
  const card = page.getByRole('button', { name: /旅行照片/ })
  await card.click()
  await page.getByRole('button', { name: /^车票.txt 文档/ }).click()
  await page.getByText('这是车票.txt').click()
  // In a wide window, the document is shown in place of the folder. So the folder has to be opened again.
  await page.keyboard.press('Escape')
  if (!(await page.getByText('正在查看「旅行照片」').isVisible())) await card.click()

  for (const name of names) await page.getByRole('button', { name: `${name} 选择` }).click()
  await page.getByRole('button', { name: '移动', exact: true }).click()
  await page.getByRole('dialog').getByRole('button', { name: '合同' }).last().click()
  await page.getByRole('button', { name: '移到这里' }).click()
  await expect(page.getByText('已移动 3 项')).toBeVisible()
  await expect(page.getByText('暂无文件')).toBeVisible()
})
