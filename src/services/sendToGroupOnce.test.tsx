/*
 * Sends to a group through a test server that can drop the response of a POST, then looks at what
 * the group holds. Each test prepares one send function and calls it twice, so both calls carry
 * the same content and the second one meets whatever state the first left behind. A fault with
 * `applied` drops the response after the message was stored; without it, nothing is stored.
 */
import { apiClient } from '@/core/http/apiClient'
import { signInTo } from '@/core/session/testSession'
import { createTestServer } from '../../server/testServer'
import { GroupsApi } from './GroupsApi'
import { MessageApi } from './MessageApi'

let server: ReturnType<typeof createTestServer>
let groupId = ''

beforeEach(async () => {
  server = createTestServer()
  await signInTo(server)
  groupId = (await GroupsApi.createGroup({ name: '家人', type: 'free' })).id
})

const post = (fault: object) => server.fail({ path: `/groups/${groupId}/`, method: 'POST', drop: true, ...fault })
const types = async () => (await GroupsApi.getMessages(groupId)).messages.map(({ type }) => type)
const share = async () => {
  const { id } = await MessageApi.createText({ content: '周末去看外婆', source: 'chat' })
  return () => GroupsApi.shareConversation(groupId, { messageIds: [id] })
}
const say = async () => () => GroupsApi.sendMessage(groupId, { type: 'text', content: '周末去看外婆' })

test.each([
  ['text', say],
  ['share', share],
])('a %s whose response was lost is in the group only once, and counts as sent', async (type, prepare) => {
  const send = await prepare()
  post({ applied: true, times: 1 })
  await send()
  expect(await types()).toEqual([type])
  // The first call ended as sent, so the same content now is a new message and not a retry.
  await send()
  expect(await types()).toEqual([type, type])
})

test('if the group can’t be read after a lost response, the user is told that the message may have been sent, and the next attempt finds it', async () => {
  const send = await say()
  post({ applied: true, times: 1 })
  // The lookup after the lost response fails as well, so the attempt stays open and the second
  // call searches the group before it posts.
  server.fail({ path: `/groups/${groupId}/messages`, method: 'GET', drop: true, times: 1 })
  await expect(send()).rejects.toThrow('可能已经完成')
  await send()
  expect(await types()).toEqual(['text'])
})

test('a share that never reached the server fails, and is sent by the next attempt', async () => {
  const send = await share()
  post({ times: 1 })
  await expect(send()).rejects.toThrow()
  await send()
  expect(await types()).toEqual(['share'])
})

test('an older share from before the page was loaded is not taken for one that never reached the server', async () => {
  const send = await share()
  const { id } = await MessageApi.createText({ content: '外婆的地址', source: 'chat' })
  // Posting directly bypasses the sending code, which can know this share only from the messages
  // it loads before its own attempt.
  await apiClient.post(`/groups/${groupId}/shares`, { messageIds: [id] })
  post({ times: 1 })
  await expect(send()).rejects.toThrow()
  await send()
  expect(await types()).toEqual(['share', 'share'])
})
