import { mkdtempSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from '@playwright/test'
import { signIn, watchConsole } from './signIn'

const RATE = 16_000

/** Somebody who speaks for a second and a half and listens for five, again and again. */
function writeVoice(): string {
  const samples = new Int16Array(6.5 * RATE)
  for (let at = 0; at < 1.5 * RATE; at += 1) {
    // Swelling like speech: a steady tone would be taken for noise.
    const swell = 0.5 - 0.5 * Math.cos((2 * Math.PI * 4 * at) / RATE)
    samples[at] = 16_000 * swell * Math.sin((2 * Math.PI * 330 * at) / RATE)
  }
  const head = Buffer.alloc(44)
  head.write('RIFF')
  head.writeUInt32LE(36 + samples.byteLength, 4)
  head.write('WAVEfmt ', 8)
  head.writeUInt32LE(16, 16)
  head.writeUInt16LE(1, 20)
  head.writeUInt16LE(1, 22)
  head.writeUInt32LE(RATE, 24)
  head.writeUInt32LE(RATE * 2, 28)
  head.writeUInt16LE(2, 32)
  head.writeUInt16LE(16, 34)
  head.write('data', 36)
  head.writeUInt32LE(samples.byteLength, 40)
  const file = join(mkdtempSync(join(tmpdir(), 'voice-')), 'voice.wav')
  writeFileSync(file, Buffer.concat([head, Buffer.from(samples.buffer)]))
  return file
}

test.use({
  permissions: ['microphone'],
  launchOptions: async ({ launchOptions }, provide) =>
    provide({
      ...launchOptions,
      args: [
        '--use-fake-device-for-media-stream',
        '--use-fake-ui-for-media-stream',
        `--use-file-for-fake-audio-capture=${writeVoice()}`,
      ],
    }),
})

test('call 小汐, have a todo noted, say goodbye, and find it all at home @phone', async ({ page }) => {
  const complaints = watchConsole(page)
  await signIn(page)
  const token = await page.evaluate(() => localStorage.getItem('token'))
  for (const text of ['帮我记一下，今天买花。', '先这样，再见。'])
    await page.request.post('/api/_test/hear', { headers: { Authorization: `Bearer ${token}` }, data: { text } })

  await page.getByTestId('chat-attach-button').click()
  await page.getByRole('button', { name: '打电话' }).click()
  await expect(page.getByText('帮我记一下，今天买花。')).toBeVisible()
  await expect(page.getByRole('button', { name: '买花', exact: true })).toBeVisible()
  await expect(page.getByText('好，放在今天了。')).toBeVisible()
  await expect(page.getByText('先这样，再见。')).toBeVisible()

  await expect(page).toHaveURL((url) => url.pathname === '/')
  await expect(page.getByRole('button', { name: '买花', exact: true })).toBeVisible()
  await expect(page.getByRole('heading', { name: '与岚汐管家通话' })).toHaveCount(1)
  await expect(page.getByText('完整通话录音')).toBeVisible()
  await page.getByRole('button', { name: '查看通话内容（4 轮）', exact: true }).click()
  await expect(page.getByRole('dialog').getByText('好，再见。')).toBeVisible()
  expect(complaints).toEqual([])
})
