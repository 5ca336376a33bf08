import { act, renderHook, waitFor } from '@testing-library/react'
import { enqueueOfflineVoice, type OutboxVoice } from '@/chat/engine/voiceMessages/voiceOutbox'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { useGroupVoices } from './useGroupVoices'

const recording = { blob: new Blob(['周六见']), url: 'blob:1', duration: 3 }
const deliver = vi.fn<(voice: OutboxVoice) => Promise<unknown>>()
const openRoom = () => renderHook(() => useGroupVoices('group:1', { id: 'me', name: '我' }, deliver))

beforeEach(() => {
  localStorage.setItem('userId', 'me')
  deliver.mockReset().mockResolvedValue(undefined)
})

test('what the last run of the app did not get sent stands in the list, and goes out', async () => {
  await enqueueOfflineVoice(recording, { sessionId: 'group:1', question: { quotedMessageId: 'quoted' } })
  let arrive: (value?: unknown) => void = () => undefined
  deliver.mockReturnValueOnce(new Promise((resolve) => (arrive = resolve)))
  const { result } = openRoom()
  await waitFor(() => expect(deliver).toHaveBeenCalledOnce())
  expect(deliver.mock.calls[0]![0]).toMatchObject({ duration: 3, question: { quotedMessageId: 'quoted' } })
  expect(result.current.messages).toMatchObject([{ type: 'voice', unsent: 'sending', audio: { duration: 3 } }])
  arrive()
  await waitFor(() => expect(result.current.messages).toEqual([]))
})

test('without a link it waits, and goes out with its return; a failure can be tried again or taken away', async () => {
  networkStatusMonitor.holdOffline(true)
  const { result } = openRoom()
  await act(async () => {
    await result.current.keep(recording)
    await result.current.sendWaiting()
  })
  expect([result.current.messages[0]!.unsent, deliver.mock.calls.length]).toEqual(['waiting', 0])
  deliver.mockRejectedValueOnce(new Error('500'))
  act(() => networkStatusMonitor.holdOffline(false))
  await waitFor(() => expect(result.current.messages[0]!.unsent).toBe('failed'))
  await act(() => result.current.sendWaiting())
  expect([result.current.messages, deliver.mock.calls.length]).toEqual([[], 2])

  deliver.mockRejectedValueOnce(new Error('500'))
  await act(async () => {
    await result.current.keep(recording)
    await result.current.sendWaiting()
  })
  await act(() => result.current.remove(result.current.messages[0]!.id))
  await act(() => result.current.sendWaiting())
  expect([result.current.messages, deliver.mock.calls.length]).toEqual([[], 3])
})
