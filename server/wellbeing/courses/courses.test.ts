import type { AiPlanResult, WorkoutPlan } from '../../../src/services/WorkoutApi.ts'
import { allMediaOf } from '../../media.ts'
import { createTestServer } from '../../testServer.ts'
import { showFile } from '../../vault/privateFiles.ts'
import { deletePrivateFile } from '../../vault/vaultFiles.ts'

const server = createTestServer()

async function connect(phone: string) {
  const { token, user } = await server.signIn(phone)
  const call = async <T>(method: string, path: string, body?: object) => {
    const headers = { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' }
    const answer = await server.fetch(`/api${path}`, { method, headers, body: body && JSON.stringify(body) })
    return { status: answer.status, data: (await answer.json()) as T }
  }
  return { call, userId: user.id }
}
type Connection = Awaited<ReturnType<typeof connect>>

const step = (fields: object = {}) => ({ title: '深蹲', type: 'time', durationSeconds: 30, sets: 1, ...fields })
const save = async ({ call }: Connection, steps: object[], fields: object = {}) =>
  (await call<WorkoutPlan>('POST', '/workout/plans', { title: '课程', restSeconds: 10, steps, ...fields })).data
const sessionOf = (plan: WorkoutPlan, fields: object) => ({
  planId: plan.id,
  date: '2026-03-12',
  completed: true,
  stepLogs: { completedStepIndexes: plan.steps.map((_, at) => at) },
  ...fields,
})

test('saving a course keeps the ids of known steps and their new order, and removes those that are left out', async () => {
  const user = await connect('13800000001')
  const made = await save(user, [step({ title: '一' }), step({ title: '二' }), step({ title: '三' })])
  const [first, second, third] = made.steps
  const order = [third, first, step({ title: '四' })]
  await user.call('PUT', `/workout/plans/${made.id}`, { ...made, steps: order })
  const { data } = await user.call<WorkoutPlan>('GET', `/workout/plans/${made.id}`)
  expect(data.steps.map(({ title }) => title)).toEqual(['三', '一', '四'])
  expect(data.steps.slice(0, 2).map(({ id }) => id)).toEqual([third!.id, first!.id])
  expect(data.steps.map(({ id }) => id)).not.toContain(second!.id)
})

test('a course that is sent again because the response was lost is stored once', async () => {
  const user = await connect('13800000002')
  const [first, again] = [await save(user, [step()], { clientId: 'c' }), await save(user, [step()], { clientId: 'c' })]
  expect(again.id).toBe(first.id)
  expect((await user.call<unknown[]>('GET', '/workout/plans')).data).toHaveLength(1)
})

test('a complete workout completes its todo and earns the reward once, and skipped steps earn none', async () => {
  const user = await connect('13800000003')
  const { data: reward } = await user.call<{ id: string }>('POST', '/system/rewards', {
    title: '看电影',
    icon: '🎬',
    cost: 300,
  })
  const plan = await save(user, [step(), step()], { rewardItemId: reward.id })
  const { data: todo } = await user.call<{ id: string }>('POST', '/todos', { title: '训练', type: 'workout' })
  const finish = async (fields: object) =>
    (await user.call<{ reward?: object }>('POST', '/workout/sessions', sessionOf(plan, fields))).data.reward
  const isDone = () => server.records<{ completed: boolean }>('todos', user.userId)[0]!.completed
  expect(await finish({ actualSeconds: 60, todoId: todo.id, completed: false, stepLogs: {} })).toBeUndefined()
  expect(isDone()).toBe(false)
  expect(await finish({ actualSeconds: 60, stepLogs: { completedStepIndexes: [] } })).toBeUndefined()
  expect(await finish({ actualSeconds: 40 })).toBeUndefined()
  expect(await finish({ actualSeconds: 55, todoId: todo.id })).toEqual({ icon: '🎬', title: '看电影' })
  expect(isDone()).toBe(true)
  expect(await finish({ actualSeconds: 60 })).toBeUndefined()
})

test('a course of 11 moves in 45 minutes gets its pictures after the first save', async () => {
  const user = await connect('13800000004')
  const prompt = '艺术体操 45 分钟 11 个动作，含柔韧和核心'
  const { data } = await user.call<AiPlanResult>('POST', '/workout/ai-plan', { prompt })
  expect(data.steps).toHaveLength(11)
  const made = await save(user, [...data.steps, step({ title: '自己写的' })])
  expect(Math.round((made.plannedSeconds! - 30) / 60)).toBe(45)
  expect(made.illustrationPendingStepIds).toHaveLength(11)
  server.tick(Date.now() + 60_000)
  await vi.waitFor(async () => {
    const { data: now } = await user.call<WorkoutPlan>('GET', `/workout/plans/${made.id}`)
    expect(now.steps.filter(({ mediaUrl }) => mediaUrl)).toHaveLength(11)
    expect(now.mediaJobStatus).toBe('done')
  })
})

test.each([
  ['20 分钟肩颈放松，适合久坐，4 个动作', '肩颈放松 20 分钟', ['肩颈绕环', '侧向伸展', '猫牛式', '婴儿式']],
  ['我脖子很僵，帮我安排 2 个动作', '脖子 10 分钟', ['肩颈绕环', '猫牛式']],
])('a course for "%s" has fitting moves and a fitting title', async (prompt, title, moves) => {
  const user = await connect('13800000009')
  const { data } = await user.call<AiPlanResult>('POST', '/workout/ai-plan', { prompt })
  expect(data.title).toBe(title)
  expect(data.steps.map((move) => move.title)).toEqual(moves)
})

test('a shared course is a copy: later changes do not reach it, withdrawing ends the link, and imports stay', async () => {
  const [author, friend] = [await connect('13800000005'), await connect('13800000006')]
  const plan = await save(author, [step({ title: '原来的' })])
  const { data: share } = await author.call<{ token: string }>('POST', `/workout/plans/${plan.id}/share`, {})
  await author.call('PUT', `/workout/plans/${plan.id}`, { ...plan, steps: [step({ title: '改过的' })] })
  await author.call('DELETE', `/workout/plans/${plan.id}`)
  const look = async () =>
    (await server.fetch(`/api/workout/share/${share.token}`)).json() as Promise<WorkoutPlan | null>
  expect((await look())?.steps[0]!.title).toBe('原来的')
  const take = () => friend.call<WorkoutPlan>('POST', '/workout/import', { token: share.token, clientId: 'i' })
  const [{ data: imported }, { data: again }] = [await take(), await take()]
  expect(again.id).toBe(imported.id)
  const { data: shares } = await author.call<{ id: string; importCount: number }[]>('GET', '/workout/shares')
  expect(shares).toMatchObject([{ importCount: 1 }])
  expect((await friend.call('DELETE', `/public-shares/${shares[0]!.id}`)).status).toBe(404)
  await author.call('DELETE', `/public-shares/${shares[0]!.id}`)
  expect(await look()).toBeNull()
  expect((await friend.call<WorkoutPlan>('GET', `/workout/plans/${imported.id}`)).data.steps[0]!.title).toBe('原来的')
})

test('a shared course shows no photo that its owner has made private, until the photo is public again', async () => {
  const [author, friend] = [await connect('13800000007'), await connect('13800000008')]
  const media = allMediaOf(server.world)
  const upload = async (type: string, coverId?: string) => {
    const file = { type, filename: '我', mimeType: `${type}/x`, size: 1, coverId }
    const { id } = media.insert(author.userId, file)
    await server.world.files.write(id, new Uint8Array([1]))
    return id
  }
  const photo = await upload('image')
  const video = await upload('video', await upload('thumbnail'))
  const steps = [
    step({ mediaFileId: photo, mediaType: 'image' }),
    step({ mediaFileId: video, mediaType: 'video' }),
    step({ mediaFileId: await upload('image'), mediaType: 'image' }),
  ]
  const plan = await save(author, steps, { coverFileId: photo })
  const { data: share } = await author.call<{ token: string }>('POST', `/workout/plans/${plan.id}/share`, {})
  const look = async () => {
    const answer = await server.fetch(`/api/workout/share/${share.token}`)
    const { coverUrl, steps: shown } = (await answer.json()) as WorkoutPlan
    return [coverUrl, ...shown.flatMap(({ mediaUrl, mediaThumbnailUrl }) => [mediaUrl, mediaThumbnailUrl])]
  }
  const opens = async (urls: unknown[]) =>
    Promise.all(urls.map(async (url) => !!url && (await server.fetch(url as string)).status === 200))
  const before = await look()
  const all = [true, true, false, true, true, true, false]
  const others = [false, false, false, false, false, true, false]
  expect(await opens(before)).toEqual(all)
  const hide = (id: string) => author.call('POST', `/privacy/vault/files/${id}/toggle`, { privacy: true })
  await hide(photo)
  await hide(video)
  expect((await look()).map(Boolean)).toEqual(others)
  // Older URLs of these files stop working, too.
  expect(await opens(before)).toEqual(others)
  const { data: taken } = await friend.call<WorkoutPlan>('POST', '/workout/import', { token: share.token })
  expect(taken.steps.map(({ mediaUrl }) => !!mediaUrl)).toEqual([false, false, true])

  for (const id of [photo, video]) showFile(server.world, media.find(author.userId, id)!)
  expect(await opens(await look())).toEqual(all)
  await hide(photo)
  await deletePrivateFile(server.world, media.find(author.userId, photo)!)
  expect(await opens(before)).toEqual([false, false, false, true, true, true, false])
})
