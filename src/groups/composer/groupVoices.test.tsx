import { act, render, renderHook, waitFor } from '@testing-library/react'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import { signInTo } from '@/core/session/testSession'
import { XhrOverFetch } from '@/core/upload/XhrOverFetch'
import { GroupsApi } from '@/services/GroupsApi'
import { createTestServer } from '../../../server/testServer'
import { sendAllGroupVoices } from './groupVoices'
import { GroupVoiceSender } from './GroupVoiceSender'
import { useGroupVoices } from './useGroupVoices'

const recording = { blob: new Blob(['周六见']), url: 'blob:1', duration: 3 }
const newGroup = async (name: string) => (await GroupsApi.createGroup({ name, type: 'free' })).id
const openRoom = (groupId: string) => renderHook(() => useGroupVoices(groupId, { id: 'me', name: '我' })).result
const arrived = async (groupId: string) => (await GroupsApi.getMessages(groupId)).messages
let server: ReturnType<typeof createTestServer>

beforeEach(async () => {
  appLogger.enableConsoleLog = false
  vi.stubGlobal('XMLHttpRequest', XhrOverFetch)
  server = createTestServer()
  await signInTo(server)
})
afterEach(() => networkStatusMonitor.holdOffline(false))

test('voice messages for several groups are sent when the connection is back, without an open room, and 小汐 answers', async () => {
  const [hike, books] = [await newGroup('爬山'), await newGroup('读书')]
  networkStatusMonitor.holdOffline(true)
  for (const groupId of [hike, books]) {
    const room = renderHook(() => useGroupVoices(groupId, { id: 'me', name: '我' }))
    await act(() => room.result.current.keep(recording, { asksAssistant: groupId === hike }))
    await act(() => room.result.current.sendWaiting())
    expect(room.result.current.messages).toMatchObject([{ type: 'voice', unsent: 'waiting', audio: { duration: 3 } }])
    room.unmount()
  }
  render(<GroupVoiceSender />)
  act(() => networkStatusMonitor.holdOffline(false))
  await waitFor(async () => {
    expect(await arrived(hike)).toMatchObject([{ type: 'voice' }, { role: 'assistant' }])
    expect(await arrived(books)).toMatchObject([{ type: 'voice' }])
  })
})

test('a failed voice message can be retried or deleted, and appears in the group only once', async () => {
  const groupId = await newGroup('爬山')
  const room = openRoom(groupId)
  const fail = () => server.fail({ path: `/groups/${groupId}/messages`, method: 'POST', status: 500 })
  const keepAndSend = () =>
    act(async () => {
      await room.current.keep(recording)
      await room.current.sendWaiting()
    })
  fail()
  await keepAndSend()
  expect(room.current.messages).toMatchObject([{ unsent: 'failed' }])
  server.dispose()
  await act(() => room.current.sendWaiting())
  expect(room.current.messages).toEqual([])
  expect(await arrived(groupId)).toHaveLength(1)

  fail()
  await keepAndSend()
  await act(() => room.current.remove(room.current.messages[0]!.id))
  server.dispose()
  await act(() => room.current.sendWaiting())
  expect(await arrived(groupId)).toHaveLength(1)
})

test('voice messages for a dissolved group are deleted, so they do not block signing out', async () => {
  const groupId = await newGroup('爬山')
  const room = openRoom(groupId)
  networkStatusMonitor.holdOffline(true)
  await act(() => room.current.keep(recording))
  networkStatusMonitor.holdOffline(false)
  await GroupsApi.dissolveGroup(groupId)
  await act(() => sendAllGroupVoices())
  expect(room.current.messages).toEqual([])
})
