/*
 * Tests the voice through its hook, with playback mocked and requests answered by a test server.
 * Two logs, started afresh before each test, show which texts were sent for synthesis and which
 * URLs began to play. A test ends the latest clip itself with endClip, which lets the next one
 * start.
 */
import { act, renderHook, waitFor } from '@testing-library/react'
import type { MockInstance } from 'vitest'
import { apiClient } from '@/core/http/apiClient'
import { appLogger } from '@/core/log/appLogger'
import { mockMediaPlayback } from '@/media/testPlayback'
import { createTestServer } from '../../../../server/testServer'
import { useVoiceGuidance } from './useVoiceGuidance'

let started: string[]
let asked: string[]
let play: MockInstance<HTMLMediaElement['play']>
const server = createTestServer()

beforeEach(async () => {
  started = mockMediaPlayback()
  asked = []
  vi.spyOn(URL, 'createObjectURL').mockImplementation(() => `blob:${asked.length}`)
  vi.stubGlobal('fetch', (address: string, init: RequestInit) => {
    if (init.method === 'POST') asked.push((JSON.parse(init.body as string) as { text: string }).text)
    return server.fetch(address, init)
  })
  apiClient.setToken((await server.signIn()).token)
  play = vi.spyOn(HTMLMediaElement.prototype, 'play')
})
afterEach(() => {
  server.dispose()
  vi.restoreAllMocks()
})

/**
 * The elements on which play was called, with one entry per call. An element that is tried twice
 * is therefore listed twice.
 */
const players = () => play.mock.contexts as HTMLAudioElement[]
const settle = () => act(() => new Promise((resolve) => setTimeout(resolve, 50)))
const endClip = async () => {
  players().at(-1)!.dispatchEvent(new Event('ended'))
  await settle()
}
const names = () => started.map((url) => url.replace(/^.*\/voice\//, ''))

test('if two lines are requested in quick succession, only the second is played, and the first is kept for a later request', async () => {
  const { result } = renderHook(useVoiceGuidance)
  const first = result.current.speak('第一句')
  const second = result.current.speak('第二句')
  await first
  // Both lines were synthesised but only one clip started, so the first promise resolved without
  // its line being heard.
  await waitFor(() => expect([asked, started]).toEqual([['第一句', '第二句'], [expect.stringMatching('^blob:')]]))
  await endClip()
  await second
  void result.current.speak('第一句')
  // There is no third request, because a line stays in the map of spokenLines until it is played.
  await waitFor(() => expect([asked.length, started.length]).toEqual([2, 2]))
  await endClip()
  // The audio of a line is removed when it is played, so it is requested again.
  void result.current.speak('第一句')
  await waitFor(() => expect(asked.length).toBe(3))
})

test('numbers are played one after the other, other texts are ignored, and unmounting stops everything', async () => {
  const { result, unmount } = renderHook(useVoiceGuidance)
  for (const count of ['3', '0', '101', '1.5', ' 3', '007', '1']) result.current.announce(count)
  await endClip()
  // 0, 101, 1.5 and ' 3' start no clip, while 007 counts as 7. The 1 has not started, because only
  // one clip has ended so far.
  expect(names()).toEqual(['count/3.mp3', 'count/7.mp3'])
  await result.current.speakCount('x')
  expect(players().at(-1)!.paused).toBe(false)
  unmount()
  await settle()
  expect([players().at(-1)!.paused, started.length]).toEqual([true, 2])
})

test('a clip that the browser refuses twice is skipped, and a line that failed is requested again', async () => {
  const warn = vi.spyOn(appLogger, 'warn').mockReturnValue(undefined)
  const { result } = renderHook(useVoiceGuidance)
  play.mockRejectedValue(new Error('NotAllowedError'))
  await result.current.speakCue('start')
  // One cue gives two entries, because playClip calls play a second time on the same element after
  // the first refusal.
  expect(players().length).toBe(2)
  expect(warn.mock.calls.map(([message]) => message)).toEqual(['[Voice] 音频播放失败，已跳过'])

  server.fail({ path: '/ai/voice/tts', status: 500, times: 1 })
  await result.current.speak('再说一次')
  expect(warn).toHaveBeenLastCalledWith('[Mindfulness] 语音播放失败', expect.anything())
  await result.current.speak('再说一次')
  // The failed request removed its line from the map, so the same text reaches the server again.
  expect(asked).toEqual(['再说一次', '再说一次'])
  await result.current.speak('  ', '/voice/cue/start.mp3')
  expect(players().length).toBe(4)
})
