import { buffer } from 'node:stream/consumers'
import { wavFile } from '../media/wavFile.ts'
import { createTestServer } from '../testServer.ts'
import { startTestService } from '../testService.ts'
import { connectSpeechRecognition } from './connectSpeechRecognition.ts'

/** The next response of the test service: an error status or a transcript. */
type Answer = number | object

async function start(answers: Answer[]) {
  const asked: FormData[] = []
  const { origin, stop } = await startTestService(async (request, response) => {
    const headers = { 'Content-Type': request.headers['content-type']! }
    asked.push(await new Response(await buffer(request), { headers }).formData())
    const isKnown = request.url === '/v1/audio/transcriptions' && request.headers.authorization === 'Bearer sk-secret'
    const answer = isKnown ? answers.shift()! : 404
    if (typeof answer === 'number') response.writeHead(answer).end('{"error":{"message":"Incorrect key: sk-secret"}}')
    else response.end(JSON.stringify(answer))
  })

  const server = createTestServer()
  server.world.transcribe = connectSpeechRecognition({ url: `${origin}/v1`, model: 'whisper', key: 'sk-secret' })
  const { token } = await server.signIn()
  const call = async (path: string, body?: object) => {
    const answer = await server.fetch(`/api${path}`, {
      method: body ? 'POST' : 'GET',
      headers: { Authorization: `Bearer ${token}` },
      body: body instanceof FormData ? body : JSON.stringify(body),
    })
    return answer.json()
  }
  const recording = new FormData()
  recording.append('file', new File([SILENCE], 'a.wav', { type: 'audio/wav' }))
  const { id } = await call('/upload/audio', recording)
  return { asked, stop, call, id, hear: () => call('/ai/voice/stt', { audioFileId: id }) }
}

/** Half a second of silence. It has to be a valid sound file, because ffmpeg converts it if it is installed. */
const SILENCE = wavFile(new Uint8Array(8000), { rate: 8000, bits: 16 })

const said = (text: string, more = {}) => ({ text, segments: [{ start: 0.5, end: 2.25, text, ...more }] })

test('a track is transcribed once, with the time of each sentence', async () => {
  const { asked, call, id, hear } = await start([said(' 海边起风了')])
  const subtitle = {
    hasSubtitle: true,
    text: '海边起风了',
    segments: [{ startMs: 500, endMs: 2250, text: '海边起风了' }],
  }
  const all = [call(`/ai/audio/${id}/subtitle`), call(`/ai/audio/${id}/subtitle`), hear()]
  expect(await Promise.all(all)).toEqual([subtitle, subtitle, expect.objectContaining({ text: '海边起风了' })])
  expect(await call(`/ai/audio/${id}/subtitle`)).toEqual(subtitle)
  expect(asked.map((form) => [form.get('model'), form.get('language')])).toEqual([['whisper', 'zh']])
})

test.each<[string, Answer[], string]>([
  ['supports no timestamps', [400, { text: '取快递' }], '取快递'],
  ['rejects unknown formats, and returns null for timestamps', [422, { text: '取快递', segments: null }], '取快递'],
  ['invents words for silence', [said('谢谢观看', { no_speech_prob: 0.9 })], ''],
  ['returns its prompt for silence', [said('以下是普通话的句子。')], ''],
])('a service that %s', async (_, answers, text) => {
  const { hear } = await start(answers)
  expect(await hear()).toMatchObject({ text })
})

test('a failed transcription is explained in plain words, without the key', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue()
  const { hear, stop } = await start([401])
  const told = [await hear()]
  stop()
  told.push(await hear())
  expect(told.map(({ error }) => error.message)).toEqual([
    '语音识别服务不认这把密钥，请检查服务器的设置',
    '连不上语音识别服务，看看它开着没有',
  ])
  expect(JSON.stringify([told, log.mock.calls])).not.toContain('sk-')
})
