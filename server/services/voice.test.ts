import { json } from 'node:stream/consumers'
import { startTestService } from '../testService.ts'
import { connectVoice } from './connectVoice.ts'
import { builtInVoice } from './Voice.ts'

test('the built-in voice speaks on any machine, and more slowly if asked to', async () => {
  const speak = async (speechRate: number, text = '今天傍晚的风很舒服。') => {
    const sound = await builtInVoice(text, { format: 'pcm', speechRate })
    return new Int16Array(sound.buffer)
  }
  const [normal, slow] = [await speak(0), await speak(-20)]
  expect(Math.max(...normal)).toBeGreaterThan(8000)
  expect(normal.length / 24_000).toBeGreaterThan(1.5)
  expect(slow.length).toBeGreaterThan(normal.length * 1.1)
  // The speech program must not follow commands in a text.
  expect((await speak(0, '<break time="60s"/>')).length / 24_000).toBeLessThan(20)
})

test('a service speaks in the chosen voice; if it refuses, the built-in voice speaks', async () => {
  const asked: unknown[] = []
  const { origin } = await startTestService(async (request, answer) => {
    asked.push(request.url, request.headers.authorization, await json(request))
    if (asked.length > 3) answer.writeHead(429)
    answer.end('sound')
  })
  const voice = connectVoice({ url: `${origin}/v1`, model: 'tts', key: 'secret' })
  const manner = { format: 'mp3', voiceId: 'nuannan', speechRate: 25 } as const
  expect(String(Buffer.from(await voice('你好', manner)))).toBe('sound')
  const words = { model: 'tts', input: '你好', voice: 'onyx', speed: 1.25, response_format: 'mp3' }
  expect(asked).toEqual(['/v1/audio/speech', 'Bearer secret', words])
  expect((await voice('你好', manner)).length).toBeGreaterThan(1000)
})
