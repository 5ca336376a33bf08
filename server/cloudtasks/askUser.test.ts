import { createTestServer } from '../testServer.ts'
import { readQuestions } from './askUser.ts'
import type { Wait } from './waits.ts'
import { workOnTasks } from './worker.ts'

const MINUTE = 60_000
const ASKED = '先问：\n天数：去几天？|两天|三天'

afterEach(() => void vi.useRealTimers())

async function open(answers: string[]) {
  const prompts: string[] = []
  const write = ({ requests }: { requests: string }) => {
    prompts.push(requests)
    return Promise.resolve(answers.shift()!)
  }
  const server = createTestServer({ write, answer: () => Promise.reject(new Error()) })
  const { token, user } = await server.signIn()
  const call = async (method: string, path: string, body?: object) => {
    const headers = { Authorization: `Bearer ${token}` }
    const response = await server.fetch(`/api/remote-jobs${path}`, { method, headers, body: JSON.stringify(body) })
    return (await response.json()) as { job: { id: string }; latest: object; pendingQuestion: Wait | null }
  }
  const { job } = await call('POST', '', { title: '杭州', prompt: '写一份杭州的行程' })
  /** Works until the task has this status. The copy of the world is like a server that was restarted. */
  const work = (status: string, world = { ...server.world }) =>
    vi.waitFor(async () => {
      workOnTasks(world, Date.now())
      const thread = await call('GET', `/${job.id}/thread`)
      expect(thread.latest).toMatchObject({ status })
      return thread
    })
  const said = () => server.records('messages', user.id).map(({ content, card }) => card ?? content)
  return { call, path: `/${job.id}`, prompts, said, work }
}

test('a model asks once before it writes, and gets the answers; it cannot ask again', async () => {
  const { call, path, prompts, said, work } = await open([ASKED, ASKED])
  const { pendingQuestion } = await work('waiting_question')
  const { requestId, questions } = pendingQuestion!
  expect(questions).toMatchObject([{ header: '天数', options: [{ label: '两天' }, { label: '三天' }] }])
  await call('POST', `${path}/question-reply`, { requestId, answers: [{ id: '1', selected: ['三天'] }] })
  await work('done')
  expect(prompts).toEqual(['需求：写一份杭州的行程', '需求：写一份杭州的行程\n\n补充：天数：三天'])
  expect(said().at(-1)).toContain('没有写进文件')
})

test('without an answer, the task goes on with the likeliest one, and can still be corrected in the chat', async () => {
  const { call, path, prompts, said, work } = await open([ASKED, '# 两天的杭州', '# 三天的杭州'])
  const { requestId } = (await work('waiting_question')).pendingQuestion!
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 11 * MINUTE })
  await work('done')
  expect(prompts[1]).toContain('天数：两天')
  expect(said().join()).toContain('先这样写了（天数：两天）')
  expect(said()).toContainEqual(expect.objectContaining({ type: 'job_question', canReanswer: true }))
  await call('POST', `${path}/question-reanswer`, { requestId, answers: [{ id: '1', selected: ['三天'] }] })
  await work('done')
  expect(prompts[2]).toContain('天数：三天')
})

test('reads questions as small models write them', () => {
  const labels = ['两天', '三天'].map((label) => ({ label }))
  for (const text of ['去几天？|两天|三天', '1. **去几天？**\n- 两天\n- 三天\n', '去几天?\nA. 两天\nB. 三天'])
    expect(readQuestions(text)).toMatchObject([{ question: expect.stringMatching(/^去几天.$/), options: labels }])
  expect(readQuestions('没有要问的。\n\n# 杭州')).toEqual([])
})
