import { findOrCreateByPhone, signInAnswer } from './accounts/auth.ts'
import { createApi } from './app.ts'
import { mediaOf } from './media.ts'
import { addMessage, messagesOf } from './messages.ts'
import { deleteInventedResults } from './services/deleteInventedResults.ts'
import { FAKE_DESCRIPTIONS, FAKE_TRANSCRIPTS } from './services/fakeRecognition.ts'
import { createMemoryWorld } from './World.ts'

/** A server without the test switch, as users start it. */
async function start() {
  const world = { ...createMemoryWorld(), testSwitch: false }
  const api = createApi(world)
  const { token, user } = await signInAnswer(world, findOrCreateByPhone(world, '13800000000'))
  const call = async (method: string, path: string, body?: object) => {
    const headers = { Authorization: `Bearer ${token}` }
    const answer = await api.request(path, { method, headers, body: body && JSON.stringify(body) })
    return { status: answer.status, data: (await answer.json()) as any }
  }
  return { world, user, call }
}

test('without the test switch, connectors, goal experts and style previews are refused instead of faked', async () => {
  const { world, user, call } = await start()
  expect((await call('GET', '/connectors/vendors')).data).toEqual([])
  expect((await call('GET', '/plugins')).data).toEqual([{ id: 'connectors', enabled: false }])
  const credentials = { appKey: 'a', appSecret: 'b' }
  const { status, data } = await call('POST', '/connectors', { vendor: 'dingtalk', name: '钉钉', credentials })
  expect([status, data.error.message]).toEqual([400, '这台服务器还连不上别的平台'])
  const { data: goal } = await call('POST', '/goals', { title: '跑半马' })
  expect(goal.expertTeam).toBeUndefined()
  expect((await call('GET', `/goals/${goal.id}/team`)).data).toBeNull()
  expect((await call('GET', '/ai/chat/stream?sessionId=preview:settings&content=累')).status).toBe(400)

  // A connection from an earlier release, which accepted any credentials.
  const left = { vendor: 'wecom', name: '公司', enabled: true, lastProbeOk: true, credentials: 'sealed' }
  const { id } = world.records.table('connectors').insert(user.id, left)
  expect((await call('GET', '/connectors/vendors')).data).toMatchObject([{ vendor: 'wecom' }])
  expect((await call('GET', '/plugins')).data).toEqual([])
  const [known] = (await call('GET', '/connectors')).data
  expect([known.enabled, known.lastProbeOk, known.credentials]).toEqual([false, false, undefined])
  await call('DELETE', `/connectors/${id}`)
  expect((await call('GET', '/connectors')).data).toEqual([])
})

test('transcripts and descriptions that an earlier release made up are removed, unless the user has corrected them', async () => {
  const { world, user } = await start()
  const [words = ''] = FAKE_TRANSCRIPTS
  const invented = addMessage(world, user.id, { type: 'voice', content: words, voiceText: words })
  const corrected = addMessage(world, user.id, { type: 'voice', content: '我坐车回了家', voiceText: words })
  const file = { filename: 'a.jpg', size: 1, mimeType: 'image/jpeg', type: 'image', latitude: 39.9, longitude: 116.4 }
  const photo = mediaOf(world).insert(user.id, {
    ...file,
    aiDescription: FAKE_DESCRIPTIONS[0],
    locationName: '滨江步道',
  })
  deleteInventedResults(world)
  const wordsOf = ({ id }: { id: string }) => messagesOf(world).find(user.id, id)!.content
  expect([invented, corrected].map(wordsOf)).toEqual(['', '我坐车回了家'])
  expect(mediaOf(world).find(user.id, photo.id)).toMatchObject({ aiDescription: null, locationName: null })
})
