/*
 * Checks that copies of records inside saved chat messages keep up with the records themselves.
 * Each test starts its own server, signs in and plays scenes that put cards or notices into the
 * chat. It then changes the records through the same API that the app uses and reads the chat
 * history again. The history is fetched anew for each check, because the copies are rewritten on
 * the server and an earlier answer would still show the old state.
 */
import { createTestServer } from '../testServer.ts'

interface Shown {
  card?: { type: string; deleted?: boolean; goalTitle?: string }
  noticeGoals?: { deleted?: boolean }[]
  noticeTask?: { title: string; scheduleText: string; deleted?: boolean }
}

async function start() {
  const server = createTestServer()
  const { token } = await server.signIn()
  // Without a body `JSON.stringify` returns undefined, so GET requests are sent without one. The
  // answer stays text, because the chat stream isn't a single JSON value.
  const call = async (method: string, path: string, body?: object) => {
    const headers = { Authorization: `Bearer ${token}` }
    return (await server.fetch(`/api${path}`, { method, headers, body: JSON.stringify(body) })).text()
  }
  // Reading the text waits until the stream has ended, so awaited scenes are played one after the
  // other.
  const play = (scene: string) => call('GET', `/ai/chat/stream?content=${encodeURIComponent(scene)}`)
  const history = async () =>
    (JSON.parse(await call('GET', '/ai/chat-history')) as { messages: Shown[] }).messages.filter(
      ({ card, noticeGoals, noticeTask }) => card ?? noticeGoals ?? noticeTask,
    )
  return { call, play, history }
}

test('cards and notices in the chat follow a goal that is renamed, deleted and restored', async () => {
  const { call, play, history } = await start()
  for (const scene of ['#card goal', '#card goal-change', '#card team', '#notice goal_deadline']) await play(scene)
  const goals = JSON.parse(await call('GET', '/goals')) as { id: string; title: string }[]
  await call('POST', '/todos', { title: '买泳衣', date: '2026-03-02', goalId: goals[0]!.id })
  await call('POST', '/ai/breakthrough/recommend', { date: '2026-03-05' })
  const forAll = (method: string, path = '', body?: object) =>
    Promise.all(goals.map(({ id }) => call(method, `/goals/${id}${path}`, body)))
  // A missing `deleted` counts as false. For a notice, its first goal speaks for the whole
  // message.
  const gone = async () => (await history()).map(({ card, noticeGoals }) => !!(card ?? noticeGoals![0])!.deleted)

  // Splitting into six pieces means that the title occurs five times.
  expect(JSON.stringify(await history()).split(goals[0]!.title)).toHaveLength(6)
  await forAll('PUT', '', { title: '学会游泳' })
  // `goals` was read before the renaming, so this is still the old title.
  expect(JSON.stringify(await history())).not.toContain(goals[0]!.title)
  expect(JSON.stringify(await history()).split('学会游泳')).toHaveLength(6)
  await forAll('DELETE')
  // The todo remains, so its card does too, without the goal.
  expect(await gone()).toEqual([true, true, true, true, false])
  expect((await history()).at(-1)!.card!.goalTitle).toBe('')
  await forAll('POST', '/restore')
  expect(await gone()).toEqual([false, false, false, false, false])
  expect((await history()).at(-1)!.card!.goalTitle).toBe('学会游泳')
})

test('a notice shows the present title and time of its timed task, and has no link to a deleted one', async () => {
  const { call, play, history } = await start()
  await play('#notice schedule_task')
  const { tasks } = JSON.parse(await call('GET', '/schedule-tasks')) as { tasks: { id: string }[] }
  await call('PATCH', `/schedule-tasks/${tasks[0]!.id}`, { title: '吃药', time: '08:00' })
  expect((await history()).at(-1)!.noticeTask).toMatchObject({ title: '吃药', scheduleText: '每天 08:00' })
  await call('DELETE', `/schedule-tasks/${tasks[0]!.id}`)
  // Deleting adds only the mark to the copy, which therefore keeps the last title it had.
  expect((await history()).at(-1)!.noticeTask).toMatchObject({ title: '吃药', deleted: true })
})
