import { mkdtempSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from '@playwright/test'
import { signIn, watchConsole } from './signIn'

const RATE = 16_000

/**
 * Writes a sound file, which the browser uses in a loop as the input of its microphone: a voice for 1.5 seconds, then
 * silence for five.
 */
function writeVoice(): string {
  const samples = new Int16Array(6.5 * RATE)
  for (let at = 0; at < 1.5 * RATE; at += 1) {
    // The volume rises and falls as in speech, because the app treats a steady tone as noise.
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

test('a call notes a todo, ends with a goodbye, and is in the chat with its todo and recording @phone', async ({
  page,
}) => {
  const complaints = watchConsole(page)
  await signIn(page)
  const token = await page.evaluate(() => localStorage.getItem('token'))
  for (const text of ['帮我记一下，今天买花。', '先这样，再见。'])
    await page.request.post('/api/_test/hear', { headers: { Authorization: `Bearer ${token}` }, data: { text } })

  await page.getByTestId('chat-attach-button').click()
  await page.getByRole('button', { name: '打电话' }).click()
  await expect(page.getByText('帮我记一下，今天买花。')).toBeVisible()
  await expect(page.getByRole('button', { name: '买花', exact: true })).toBeVisible()
  await expect(page.getByText('记下了，今天：「买花」。')).toBeVisible()
  await expect(page.getByText('先这样，再见。')).toBeVisible()

  await expect(page).toHaveURL((url) => url.pathname === '/')
  await expect(page.getByRole('button', { name: '买花', exact: true })).toBeVisible()
  await expect(page.getByRole('heading', { name: '与岚汐管家通话' })).toHaveCount(1)
  await expect(page.getByText('完整通话录音')).toBeVisible()
  // The duration of the recording must be known: otherwise the user can't seek in it.
  const lengthOf = ({ duration }: HTMLAudioElement) => duration
  await expect.poll(() => page.locator('audio').evaluate(lengthOf)).toBeLessThan(60)
  // The number of turns varies, because the voice may interrupt the greeting before its first word.
  await page.getByRole('button', { name: /^查看通话内容（[45] 轮）$/ }).click()
  await expect(page.getByRole('dialog').getByText('好，回头见。')).toBeVisible()
  expect(complaints).toEqual([])
})

const SAID = [
  ['嗯，江边雾好大，路上都看不清对面的桥。', '那早点收工，明天事不多：上午十点有一个例会，下午给妈妈打个电话就好。'],
  ['先别说明天，帮我想想周末带孩子去哪里玩，最好不用开太久的车。', '可以去植物园，坐地铁四十分钟就到。'.repeat(5)],
  ['好，就植物园。', '我记下了，周六早上八点半提醒你出门。'],
]

test('every word of a running call can be read, in windows of any height @desktop', async ({ page }) => {
  await signIn(page)
  await page.routeWebSocket(/\/ws\/ai\/duplex/, (line) => {
    const say = (type: string, fields = {}) => line.send(JSON.stringify({ type, ...fields }))
    line.onMessage((message) => {
      if (message.includes('"auth"')) say('authenticated')
      if (!message.includes('"start"')) return
      say('ready')
      for (const [question, answer] of SAID) {
        say('user_asr_done', { text: question })
        say('assistant_text', { text: answer })
        say('assistant_done')
      }
    })
  })
  await page.getByTestId('chat-attach-button').click()
  await page.getByRole('button', { name: '打电话' }).click()
  const words = page.locator('.call-words p')
  await expect(words).toHaveCount(6)
  for (const [width, height] of [
    [390, 844],
    [844, 390],
    [1366, 650],
    [1440, 900],
  ]) {
    await page.setViewportSize({ width: width!, height: height! })
    for (let at = 5; at >= 0; at -= 1) {
      await words.nth(at).evaluate((each) => each.scrollIntoView({ block: 'end' }))
      // The animated orb must not cover the words. While the user reads earlier words, the orb is nearly transparent.
      const isClear = () =>
        words.nth(at).evaluate((each) => {
          const [word, list, orb] = [each, each.closest('.call-words')!, document.querySelector('.call-stage')!].map(
            (element) => element.getBoundingClientRect(),
          )
          const isBeside = word!.left > orb!.right || word!.top > orb!.bottom
          const isInList = word!.bottom <= list!.bottom + 1 && word!.top >= list!.top - 1
          return isInList && (isBeside || document.querySelector('[data-reading-back]') !== null)
        })
      await expect.poll(isClear, { message: `${width} × ${height}, turn ${at + 1}` }).toBe(true)
    }
  }
})
