import { existsSync } from 'node:fs'
import { mediaOf } from '../media.ts'
import { messagesOf } from '../messages.ts'
import { createTestServer } from '../testServer.ts'
import { clipFile, clipName, GUIDES } from './guides.ts'
import { GUIDED_LINES } from './practices.ts'

async function connect() {
  const server = createTestServer()
  const { token } = await server.signIn()
  const headers = { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' }
  return async (path: string, body?: object) => {
    const init = body && { method: 'POST', body: JSON.stringify(body) }
    const answer = await server.fetch(`/api/psychological${path}`, { headers, ...init })
    return { status: answer.status, data: await answer.json() }
  }
}

test('there is a recording of every line by every guide, and scripts are as long as they say', async () => {
  const missing = GUIDES.flatMap(({ id }) => GUIDED_LINES.filter((line) => !existsSync(clipFile(id, clipName(line)))))
  expect(missing).toEqual([])
  const call = await connect()
  const { durationScripts } = (await call('/mindfulness/body_scan')).data
  const lengths = durationScripts.map((script: { minutes: number; steps: { duration: number }[] }) => [
    script.minutes * 60,
    script.steps.reduce((sum, { duration }) => sum + duration, 0),
  ])
  expect(lengths).toEqual([300, 600, 900].map((seconds) => [seconds, seconds]))
})

const answersOf = (type: string, values: readonly number[]) => ({
  answers: Object.fromEntries(values.map((value, at) => [`${type}-${at + 1}`, value])),
})

test.each([
  ['phq9', [0, 1, 0, 3, 0, 0, 0, 0, 0], 4, '没有明显的抑郁', false],
  ['phq9', [3, 3, 3, 3, 2, 0, 0, 0, 0], 14, '中度', false],
  ['phq9', [0, 0, 0, 0, 0, 0, 0, 0, 1], 1, '没有明显的抑郁', true],
  ['phq9', [3, 3, 3, 3, 3, 3, 3, 3, 3], 27, '重度', true],
  ['gad7', [3, 3, 3, 3, 3, 0, 0], 15, '重度', false],
])('%s answered %j gives %i, %s', async (type, values, score, severity, isUrgent) => {
  const call = await connect()
  const { data } = await call(`/assessment/${type}`, answersOf(type, values))
  expect(data).toMatchObject({ score, severity })
  expect(data.recommendation.includes('12356')).toBe(isUrgent)
})

test('an incomplete questionnaire gives no result, and there are no others', async () => {
  const call = await connect()
  expect((await call('/assessment/gad7', answersOf('gad7', [1, 1, 1, 1, 1, 1, 4]))).status).toBe(400)
  expect((await call('/assessment/constructor')).status).toBe(404)
})

test('a shared course contains no file that does not belong to its owner', async () => {
  const server = createTestServer()
  const owner = await server.signIn()
  const other = await server.signIn('13900000000')
  const photoOf = async (userId: string) => {
    const fields = { type: 'image', filename: 'a.png', mimeType: 'image/png', size: 1 }
    const { id } = mediaOf(server.world).insert(userId, fields)
    await server.world.files.write(id, new Uint8Array([1]))
    return id
  }
  const call = async (path: string, body?: object) => {
    const headers = { Authorization: `Bearer ${other.token}`, 'Content-Type': 'application/json' }
    const init = body && { method: 'POST', body: JSON.stringify(body) }
    return (await server.fetch(`/api/workout${path}`, { headers, ...init })).json()
  }
  const step = { title: '深蹲', mediaFileId: await photoOf(owner.user.id), mediaType: 'image' }
  const [coverFileId, steps] = [await photoOf(other.user.id), [step]]
  const { id } = await call('/plans', { title: '腿', coverFileId, steps })
  const { token } = await call(`/plans/${id}/share`, {})
  const shared = await call(`/share/${token}`)
  expect(shared).toMatchObject({ coverUrl: expect.stringContaining(token), steps: [{ mediaUrl: null }] })
})

test('the card of a course follows its changes, deletion and return', async () => {
  const server = createTestServer()
  const { user, token } = await server.signIn()
  const headers = { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' }
  const call = async (method: string, path: string, body?: object) =>
    (await server.fetch(`/api/workout/plans${path}`, { method, headers, body: body && JSON.stringify(body) })).json()
  const steps = [{ title: '深蹲' }]
  const { id } = await call('POST', '', { title: '腿', steps })
  const messages = messagesOf(server.world)
  const { id: messageId } = messages.insert(user.id, { card: { type: 'workout', id, title: '腿' } } as never)
  const card = () => messages.find(user.id, messageId)!.card
  await call('PUT', `/${id}`, { title: '腿与背', steps: [...steps, ...steps] })
  expect(card()).toMatchObject({ title: '腿与背', stepCount: 2, deleted: false })
  await call('DELETE', `/${id}`)
  expect(card()).toMatchObject({ deleted: true })
  await call('POST', `/${id}/restore`, {})
  expect(card()).toMatchObject({ deleted: false })
})
