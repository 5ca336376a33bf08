import { act, renderHook, waitFor } from '@testing-library/react'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { signInTo } from '@/core/session/testSession'
import { XhrOverFetch } from '@/core/upload/XhrOverFetch'
import { createTestServer } from '../../../server/testServer'
import { useGroupComposer } from './useGroupComposer'

test('a recording for the assistant that waits for the link still asks it after the room was left', async () => {
  vi.stubGlobal('XMLHttpRequest', XhrOverFetch)
  await signInTo(createTestServer())
  const ask = vi.fn()
  const room = { sendMessage: vi.fn().mockResolvedValue({ id: 'sent' }), answer: { ask } } as never
  const openRoom = () =>
    renderHook(() => useGroupComposer({ room, outboxKey: 'group:1', me: { id: 'me', name: '我' }, takeOut: vi.fn() }))

  networkStatusMonitor.holdOffline(true)
  const { result, unmount } = openRoom()
  act(() => result.current.setIsAsking(true))
  const recording = { blob: new Blob(['周六见']), url: 'blob:1', duration: 3 }
  await act(async () => result.current.conversation.sendVoice?.(recording, { text: '' }))
  unmount()
  openRoom()
  act(() => networkStatusMonitor.holdOffline(false))
  await waitFor(() => expect(ask).toHaveBeenCalledWith(expect.objectContaining({ messageId: 'sent' })))
})
