/*
 * Checks the body sent for speech synthesis, the audio made from the reply, and which voice the
 * store takes from a saved record.
 */
import { synthesizeSpeech, useTtsVoiceStore } from './speech'

test('speech synthesis sends only the given options and returns playable audio', async () => {
  const fetch = vi.fn(async () => Response.json({ audioBase64: btoa('\xff\xfbmp3') }))
  vi.stubGlobal('fetch', fetch)
  await expect(synthesizeSpeech({ text: ' \n' })).rejects.toThrow('没有可合成的文字')
  expect(fetch).not.toHaveBeenCalled()

  const made = vi.spyOn(URL, 'createObjectURL')
  // The text is trimmed and the empty scene and voice are dropped, but a rate of 0 is sent because
  // only undefined is left out.
  URL.revokeObjectURL(await synthesizeSpeech({ text: ' 你好 ', scene: '', voiceId: '', speechRate: 0 }))
  const [, init] = fetch.mock.calls[0] as unknown as [string, RequestInit]
  expect(JSON.parse(init.body as string)).toEqual({ text: '你好', speechRate: 0 })
  const audio = made.mock.calls[0]![0] as Blob
  expect([audio.type, ...new Uint8Array(await audio.arrayBuffer())]).toEqual(['audio/mpeg', 255, 251, 109, 112, 51])

  fetch.mockResolvedValueOnce(Response.json({}) as never)
  await expect(synthesizeSpeech({ text: 'a' })).rejects.toThrow('语音合成失败：响应缺少音频数据')
})

test.each([
  ['{"state":{"voiceId":"a","speechRate":25},"version":1}', 'a'],
  ['{"state":{"voiceId":"old"},"version":0}', 'zhixingnv'],
  ['{', 'zhixingnv'],
])('the stored choice %s gives the voice %s', async (record, voiceId) => {
  // The store outlives each row, so an earlier voice could remain when a record can't be read. The
  // reset comes first because `persist` also saves on `setState`.
  useTtsVoiceStore.setState(useTtsVoiceStore.getInitialState())
  localStorage.setItem('velmorine-tts-voice', record)
  await useTtsVoiceStore.persist.rehydrate()
  expect(useTtsVoiceStore.getState().voiceId).toBe(voiceId)
})
