import { expect, test } from '@playwright/test'
import { signIn, watchConsole } from './signIn'

test('jot something down without a link, close the app, find it again, and once at the server', async ({
  page,
  context,
}) => {
  const complaints = watchConsole(page)
  await signIn(page, '/notes?seg=timeline&compose=1')
  const field = page.locator('textarea[data-chat-input]')
  await expect(field).toBeFocused()
  await expect(page).toHaveURL(/seg=timeline$/)
  await page.getByRole('button', { name: '此刻的心情' }).click()
  await expect(field).toHaveValue('我现在觉得…')

  await context.setOffline(true)
  await field.fill('地铁口的玉兰开了一半')
  await page.getByTestId('chat-send-button').click()
  await expect(field).toHaveValue('')
  const picture = { name: 'a.svg', mimeType: 'image/svg+xml', buffer: Buffer.from(SEA) }
  await page.getByLabel('选择文件', { exact: true }).setInputFiles(picture)
  await field.fill('起雾了')
  await page.getByTestId('chat-send-button').click()
  const jottings = page.locator('[data-message-id]')
  await expect(jottings).toHaveCount(2)
  await expect(page.getByText('上传中')).toBeVisible()

  await context.setOffline(false)
  await page.reload()
  await expect(page.getByText('上传中')).toBeHidden()
  await expect(jottings).toHaveCount(2)
  await expect(jottings.first()).toContainText('地铁口的玉兰开了一半')
  await expect(jottings.last()).toContainText('起雾了')
  await page.reload()
  await expect(jottings).toHaveCount(2)
  expect(complaints).toEqual([])
})

const SEA =
  '<svg xmlns="http://www.w3.org/2000/svg" width="80" height="60"><rect width="80" height="60" fill="#456"/></svg>'
