import { expect, test } from '@playwright/test'
import { packRecord } from '../server/chatRecords/recordScene.ts'
import { prepareUser, type AtServer } from './signIn.ts'

async function uploadRecord(user: AtServer, messages: number): Promise<{ id: string }> {
  const buffer = Buffer.from(await packRecord('妈妈', messages))
  return user.upload('/upload/file', { name: '聊天记录_1.zip', mimeType: 'application/zip', buffer })
}

test('a forwarded conversation opens in the chat, can be searched, and is still available offline', async ({
  page,
  context,
}) => {
  const user = await prepareUser(page)
  const { id: fileFileId } = await uploadRecord(user, 130)
  await user.post('/messages/file', { source: 'chat', content: '', fileFileId })
  await page.goto('/')
  await page.getByText('点击查看聊天记录').click()
  await expect(page.getByText('第 130 条，今天风小')).toBeVisible()

  const { items } = await user.get<{ items: { id: string }[] }>('/wechat-records')
  await page.goto(`/wechat-records/detail?id=${items[0]!.id}`)
  const older = page.getByText('第 91 条，今天风小')
  await older.scrollIntoViewIfNeeded()
  const before = await older.boundingBox()
  await page.getByRole('button', { name: '加载更早的消息' }).dispatchEvent('click')
  await expect(page.getByText('第 51 条，今天风小')).toBeAttached()
  await expect.poll(async () => Math.abs((await older.boundingBox())!.y - before!.y)).toBeLessThan(2)

  await page.getByRole('textbox', { name: '搜索聊天记录内的消息' }).fill('桃花')
  await page.getByRole('button', { name: /楼下的桃花开了/ }).click()
  await expect(page.locator('[aria-current]', { hasText: '楼下的桃花开了' })).toBeInViewport()
  await context.setOffline(true)
  await expect(page.getByText('当前离线，显示的是上次缓存的聊天记录')).toBeAttached()
})

test('a long conversation that the server refuses to import is read on the device @phone', async ({ page }) => {
  const user = await prepareUser(page)
  await uploadRecord(user, 20_000)
  await page.route('**/wechat-records/import', (route) => route.fulfill({ status: 400, json: {} }))
  await page.goto('/drive?tab=files')
  await page.getByText('聊天记录_1').click()
  await expect(page.getByText('整理失败，已按原文件预览')).toBeVisible()
  await expect(page.getByRole('button', { name: '查看大图：桃花.png' })).toBeVisible()
  await page.getByText('楼下的桃花开了').hover()
  await page.mouse.wheel(0, 1e7)
  await expect(page.getByText('第 20000 条，今天风小')).toBeInViewport()
})
