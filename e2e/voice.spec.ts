import { expect, test } from '@playwright/test'
import { readDevice } from './readDevice'
import { signIn, watchConsole } from './signIn'

test.use({
  permissions: ['microphone'],
  launchOptions: async ({ launchOptions }, provide) =>
    provide({ ...launchOptions, args: ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'] }),
})

test('a voice message gets an answer, and one recorded offline is sent when the connection is back @phone', async ({
  page,
  context,
}) => {
  const complaints = watchConsole(page)
  await signIn(page)
  const field = page.locator('textarea[data-chat-input]')
  const waveform = page.getByTestId('chat-recording-waveform')
  const voices = page.locator('[data-message-id]').getByRole('button', { name: '播放语音' })

  await field.hover()
  await page.mouse.down()
  await expect(waveform).toContainText('0:01')
  await page.mouse.up()
  await expect(voices).toHaveCount(1)
  await expect(page.getByRole('button', { name: '停止回复' })).toBeVisible()
  await expect(page.getByRole('button', { name: '停止回复' })).toBeHidden()

  await context.setOffline(true)
  await page.getByTestId('chat-voice-button').click()
  await expect(waveform).toContainText('0:01')
  await waveform.click()
  await expect(page.getByText('已离线，联网后自动发送')).toBeVisible()
  // The connection comes back while the user records another message. The waiting message must be sent first.
  await field.hover()
  await page.mouse.down()
  await expect(waveform).toContainText('0:01')
  await context.setOffline(false)
  await expect(page.getByText('已离线，联网后自动发送')).toBeHidden()
  await expect(waveform).toContainText('0:02')
  await page.mouse.up()
  await expect(voices).toHaveCount(3)
  await expect(page.getByText('待发送')).toHaveCount(0)
  await expect(page.getByRole('button', { name: '停止回复' })).toBeVisible()
  expect(complaints).toEqual([])
})

test('a recording that is recognised only at the second attempt is answered then @phone', async ({ page }) => {
  await signIn(page)
  await page.route('**/api/ai/voice/stt', (route) => route.fulfill({ status: 502, json: {} }), { times: 1 })
  await page.getByTestId('chat-voice-button').click()
  const waveform = page.getByTestId('chat-recording-waveform')
  await expect(waveform).toContainText('0:01')
  await waveform.click()
  await page.getByRole('button', { name: '重新识别' }).click()
  await expect(page.getByRole('button', { name: '停止回复' })).toBeVisible()
})

test('a voice message from another page waits for the reply and is sent once, also after a reload @phone', async ({
  page,
}) => {
  await signIn(page)
  await page.locator('textarea[data-chat-input]').fill('#long 60000')
  await page.getByTestId('chat-send-button').click()
  await expect(page.getByRole('button', { name: '停止回复' })).toBeVisible()
  await page.getByRole('link', { name: '行动' }).click()
  await page.getByRole('tab', { name: '目标' }).click()
  const composer = page.locator('[data-cmp=PageComposer]')
  await composer.getByTestId('chat-voice-button').click()
  const waveform = composer.getByTestId('chat-recording-waveform')
  await expect(waveform).toContainText('0:01')
  await waveform.click()
  await expect(page.getByText('待发送语音')).toBeVisible()
  await expect.poll(() => readDevice(page)).toContain('voice-offline-')
  await page.reload()
  await expect(page.locator('[data-message-id]').getByRole('button', { name: '播放语音' })).toHaveCount(1)
  await expect(page.getByText('待发送')).toHaveCount(0)
})
