import { builtInVoice } from './Voice.ts'

test('any machine says words aloud, a little longer where they are said slowly', async () => {
  const speak = async (speechRate: number) => {
    const sound = await builtInVoice('今天傍晚的风很舒服。', { format: 'pcm', speechRate })
    return new Int16Array(sound.buffer)
  }
  const [normal, slow] = [await speak(0), await speak(-20)]
  expect(Math.max(...normal)).toBeGreaterThan(8000)
  expect(normal.length / 24_000).toBeGreaterThan(1.5)
  expect(slow.length).toBeGreaterThan(normal.length * 1.1)
})
