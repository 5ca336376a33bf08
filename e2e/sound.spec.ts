import { expect, test, type Page } from '@playwright/test'
import { prepareUser, signIn } from './signIn'

test('a song started by the assistant plays on from page to page, until the user stops it @phone', async ({ page }) => {
  await signIn(page)
  await page.locator('textarea[data-chat-input]').fill('#card music')
  await page.getByRole('button', { name: '发送消息' }).click()
  await expect(page.getByText('正在播放')).toBeVisible({ timeout: 15_000 })

  await page.getByRole('button', { name: '打开播放器：退潮' }).click()
  const bar = page.getByRole('slider', { name: '播放进度' })
  await expect(page.getByRole('button', { name: '暂停' })).toBeVisible()
  await bar.click()
  await expect.poll(async () => Number(await bar.getAttribute('aria-valuenow'))).toBeGreaterThan(40)

  await page.getByRole('button', { name: '返回' }).click()
  await page.getByRole('button', { name: '停止播放' }).click()
  await expect(page.getByText('正在播放')).toBeHidden()
  await page.goto('/audio')
  await expect(page.getByText('共 1 个音频')).toBeVisible()
  await page.getByRole('button', { name: '删除' }).click()
  await page.getByRole('alertdialog').getByRole('button', { name: '删除' }).click()
  await expect(page.getByText('暂无音频文件')).toBeVisible()
})

/** Records a video of 1.5 seconds with changing colours. */
const recordVideo = (page: Page): Promise<number[]> =>
  page.evaluate(async () => {
    const canvas = document.createElement('canvas')
    const brush = canvas.getContext('2d')!
    const recorder = new MediaRecorder(canvas.captureStream(20), { mimeType: 'video/webm' })
    const parts: Blob[] = []
    recorder.ondataavailable = ({ data }) => parts.push(data)
    const stopped = new Promise((resolve) => (recorder.onstop = resolve))
    recorder.start()
    for (let hue = 0; hue < 360; hue += 12) {
      brush.fillStyle = `hsl(${hue} 80% 50%)`
      brush.fillRect(0, 0, canvas.width, canvas.height)
      await new Promise((resolve) => setTimeout(resolve, 50))
    }
    recorder.stop()
    await stopped
    return Array.from(new Uint8Array(await new Blob(parts).arrayBuffer()))
  })

test('a video from the chat fills the window until the user closes it @desktop', async ({ page }) => {
  const user = await prepareUser(page)
  const buffer = Buffer.from(await recordVideo(page))
  const { id } = await user.upload('/upload/video', { name: '日出.webm', mimeType: 'video/webm', buffer })
  await user.post('/messages/video', { videoFileId: id, content: '' })
  await page.goto('/')

  await page.getByRole('button', { name: '播放视频' }).click()
  const player = page.getByRole('dialog', { name: '日出.webm' })
  const video = player.locator('video')
  await expect.poll(() => video.evaluate((each: HTMLVideoElement) => each.currentTime)).toBeGreaterThan(0.5)
  await player.getByRole('button', { name: '更多' }).click()
  await page.getByRole('button', { name: '视频详情' }).click()
  await expect(page.getByText('WEBM（video/webm）')).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(page.getByText('WEBM（video/webm）')).toBeHidden()
  await page.keyboard.press('Escape')
  await expect(player).toBeHidden()
})
