import { expect, test } from '@playwright/test'
import { newPhone, signIn, signInByCode } from './signIn'

const PHOTO = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
)

test('an unsent diary with its photo is kept while another user is signed in, and is uploaded later @phone', async ({
  page,
}) => {
  const phone = newPhone()
  const isRenewed = page.waitForResponse('**/auth/refresh')
  const user = await signIn(page, '/diaries', phone)
  await isRenewed
  const isDiary = /\/api\/(diaries|upload)/
  await page.route(isDiary, (route) => route.abort('internetdisconnected'))
  await page.getByRole('button', { name: '创建日记' }).click()
  await page.getByRole('textbox', { name: '日记正文' }).click()
  await page.keyboard.type('没有信号的山里')
  await page.locator('input[type=file]').setInputFiles([{ name: '山.png', mimeType: 'image/png', buffer: PHOTO }])
  await expect(page.getByText('已保存')).toBeVisible()
  await page.getByRole('button', { name: /完成|返回/ }).click()
  await expect(page.getByText('没有信号的山里').first()).toBeVisible()

  await page.goto('/profile/security')
  await page.getByRole('button', { name: '退出登录' }).click()
  await expect(page.getByText('还有 1 条内容没能保存到云端，退出后会丢失。')).toBeVisible()
  await page.getByRole('button', { name: '取消' }).click()

  // Removes the session from the device, as if it had expired.
  await page.goto('/api/healthz')
  await page.evaluate(() => ['auth_session', 'token'].forEach((key) => localStorage.removeItem(key)))
  await page.goto('/')
  await signInByCode(page)
  await page.goto('/profile/security')
  await page.getByRole('button', { name: '退出登录' }).click()
  await expect(page.getByText('确定要退出当前账号吗？', { exact: true })).toBeVisible()
  await page.getByRole('button', { name: '确定退出' }).click()
  await expect(page).toHaveURL(/\/login$/)

  await page.unroute(isDiary)
  await page.evaluate(() => sessionStorage.clear())
  await page.goto('/diaries')
  await expect.poll(async () => JSON.stringify(await user.get('/diaries'))).toContain('没有信号的山里')
  expect(JSON.stringify(await user.get('/diaries'))).toMatch(/"images":\[\{"id"/)
})

test('files that are being uploaded at a sign-out never reach the account of the next user @desktop', async ({
  page,
}) => {
  await signIn(page)
  let letGo = () => {}
  const isFree = new Promise<void>((resolve) => (letGo = resolve))
  const sent: string[] = []
  await page.route('**/api/upload/**', async (route) => {
    sent.push(route.request().headers().authorization ?? '')
    await isFree
    await route.continue().catch(() => undefined)
  })
  const files = ['一', '二', '三'].map((name) => ({
    name: `${name}.txt`,
    mimeType: 'text/plain',
    buffer: Buffer.from(`只有我知道的${name}`),
  }))
  await page.getByLabel('选择文件', { exact: true }).setInputFiles(files)
  await page.getByRole('button', { name: '发送消息' }).click()
  await expect.poll(() => sent.length).toBeGreaterThan(0)
  const questions: string[] = []
  page.on('dialog', (dialog) => {
    questions.push(dialog.type())
    return dialog.accept()
  })

  // Navigates without a reload, which would end the upload.
  const jumpTo = async (name: string) => {
    await page.keyboard.press('Control+k')
    await page.keyboard.type(name)
    await page.keyboard.press('Enter')
  }
  await jumpTo('网盘')
  await page.getByLabel('选择文档上传').setInputFiles(files[0]!)
  await jumpTo('账号安全')
  await page.getByRole('button', { name: '退出登录' }).click()
  await page.getByRole('button', { name: '确定退出' }).click()
  await expect(page).toHaveURL(/\/login$/)
  await signInByCode(page)
  const field = page.locator('textarea[data-chat-input]')
  await expect(field).toBeVisible()
  expect(questions).toEqual([])
  letGo()
  // Waits for an answer in the new user's chat. If the old uploads still ran, they would arrive before that.
  await field.fill('今天有点累')
  await field.press('Enter')
  const token = await page.evaluate(() => localStorage.getItem('token'))
  const readHistory = async () => {
    const answer = await page.request.get('/api/ai/chat-history', { headers: { Authorization: `Bearer ${token}` } })
    return answer.text()
  }
  await expect.poll(readHistory).toMatch(/今天有点累.*"role":"assistant"/s)
  expect(await readHistory()).not.toMatch(/[一二三]\.txt/)
  expect(sent).not.toContain(`Bearer ${token}`)
})
