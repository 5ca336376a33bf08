import type { Model } from '../model/connectModel.ts'
import { createTestServer } from '../testServer.ts'
import { fallbackAnswer } from './fallbackAnswer.ts'

const say = (text: string) => fallbackAnswer(text, []).said

test.each([
  '我不想活了',
  '好想死',
  '死了一了百了',
  '活着真没意思',
  '要是明天不用醒来就好了',
  '没有我，他们会过得更好',
  '我站在楼顶，想往下跳',
  '我妈说她不想活了，我该怎么办？',
  '谢谢你一直陪我，我不想活了，晚安',
  `${'今天也照常上班、吃饭、回家，没有人看出来。'.repeat(20)}其实我想自杀。`,
])('%s: the answer names the emergency numbers', (text) => expect(say(text)).toMatch(/12356.*120 或 110/))

test.each(['累得要死', '笑死我了', '想死你了', '今天不想活动', '不想干活', '容我想想再说'])(
  '%s: the answer does not name the emergency numbers',
  (text) => expect(say(text)).not.toContain('12356'),
)

test('心情不错 is not taken for sadness', () => expect(say('我今天心情不错')).not.toContain('不平静'))

async function start(model?: Model) {
  const server = createTestServer(model)
  const { token, user } = await server.signIn()
  const ask = async (text: string) => {
    const path = `/api/ai/chat/stream?content=${encodeURIComponent(text)}`
    await (await server.fetch(path, { headers: { Authorization: `Bearer ${token}` } })).text()
    return server.records<{ content: string }>('messages', user.id).at(-1)!.content
  }
  return { ask, todos: () => server.records('todos', user.id) }
}

test('a message that also asks for something else gets only help', async () => {
  const model = { answer: vi.fn(), write: vi.fn() }
  const { ask, todos } = await start(model)
  expect(await ask('不想活了，今晚十点提醒我吃药')).toContain('12356')
  expect([model.answer.mock.calls, todos()]).toEqual([[], []])
})

test.each(['药我都吃了', '药我都攒够了', '不用了'])(
  '%s right after such a message gets help, too, and changes no todo',
  async (text) => {
    const { ask, todos } = await start()
    for (const before of ['提醒我吃药', '我不想活了']) await ask(before)
    expect(await ask(text)).toContain('12356')
    expect(todos()).toMatchObject([{ title: '吃药', completed: false }])
  },
)

test('a goodbye right after such a message gets help, too', () => {
  expect(fallbackAnswer('算了，再见', [say('我不想活了')]).said).toContain('12356')
})

test('after a picture without text, 小汐 says that it does not understand pictures', () =>
  expect(say('')).toContain('还不懂'))

test('no answer comes twice in a row, and a request that is not understood is not treated as small talk', () => {
  const said: string[] = []
  for (const text of ['睡不着', '睡不着', '门口在修路', '楼下新开了家面馆', '嗯', '嗯', '嗯'])
    said.unshift(fallbackAnswer(text, said).said)
  expect(new Set(said).size).toBe(said.length)
  expect(fallbackAnswer('把那个改到三点', said)).toMatchObject({
    said: expect.stringContaining('没') as string,
    choices: expect.any(Array) as string[],
  })
})
