import { act, renderHook, waitFor } from '@testing-library/react'
import * as speech from '@/services/speech'
import { useVoicePreview } from './useVoicePreview'

vi.mock('@/services/speech', () => ({ getTtsPreviewSamples: vi.fn(), synthesizeSpeech: vi.fn() }))

test('a voice that is generated too late is not played if another one was chosen', async () => {
  const played: string[] = []
  vi.stubGlobal(
    'Audio',
    class extends EventTarget {
      onpause?: () => void
      constructor(private url: string) {
        super()
      }
      play = async () => void played.push(this.url)
      pause = () => this.onpause?.()
    },
  )
  const release = vi.spyOn(URL, 'revokeObjectURL').mockReturnValue()
  vi.mocked(speech.getTtsPreviewSamples).mockResolvedValue([])
  const ready: Record<string, (url: string) => void> = {}
  vi.mocked(speech.synthesizeSpeech).mockImplementation(
    ({ voiceId }) => new Promise((resolve) => (ready[voiceId!] = resolve)),
  )
  const { result, unmount } = renderHook(useVoicePreview)
  act(() => result.current.toggle('slow', 0))
  act(() => result.current.toggle('quick', 0))
  await act(async () => {
    ready.quick!('blob:quick')
    ready.slow!('blob:slow')
  })
  await waitFor(() => expect(result.current.preview).toEqual({ voiceId: 'quick', phase: 'playing' }))
  expect([played, release.mock.calls]).toEqual([['blob:quick'], [['blob:slow']]])
  unmount()
  expect(release).toHaveBeenLastCalledWith('blob:quick')
})
