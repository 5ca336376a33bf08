/*
 * Runs the model code against a scripted HTTP service and checks what reaches the user, the chat,
 * the stored records and the model. `start` builds the service, a test server and a signed-in
 * user, and its `answers` are used up in the order in which requests arrive, so a script must list
 * the steps of a turn one by one, tool calls included. Tests then ask over the app's own routes
 * and read the events, the history or the recorded `requests`. Most turns are awaited to their end
 * with `eventsOf`, as the next question would otherwise take an answer meant for the previous one.
 */
import { readFileSync } from 'node:fs'
import { json } from 'node:stream/consumers'
import { APICallError } from 'ai'
import type { Block } from '../assistant/blocks.ts'
import type { ChatEvent, ReplyWriter } from '../assistant/ReplyWriter.ts'
import { mediaOf } from '../media.ts'
import { addMessage, messagesOf } from '../messages.ts'
import type { Fields } from '../storage/RecordStore.ts'
import { createTestServer } from '../testServer.ts'
import { startTestService } from '../testService.ts'
import { connectModel } from './connectModel.ts'
import { createImageDescriber } from './describeImages.ts'
import { explainModelError } from './explainModelError.ts'
import { placeholderFilter } from './placeholders.ts'
import { conversationOf } from './prompt.ts'

/**
 * The parts of a request body that the tests read. `content` is a list when pictures come with the
 * text, otherwise a string. `tools` is absent from the last step of a long turn, although the type
 * doesn't say so.
 */
interface Request {
  messages: { role: string; content: string | { type: string; text?: string }[] }[]
  tools: { function: { name: string; parameters: object } }[]
}
/** The next response of the test service: pieces of a message, or an error status. */
type Answer = number | Fields[] | (() => Fields[])

/** With `isEndless`, the last response never ends. */
async function start(answers: Answer[], { isEndless = false, canSee = false } = {}) {
  const requests: Request[] = []
  let hasHungUp = false
  const { origin } = await startTestService(async (request, response) => {
    // `close` also comes after a normal end, but then `writableFinished` is true. It is false if
    // the other side has dropped the connection before the response was complete.
    response.on('close', () => (hasHungUp = !response.writableFinished))
    // The request is recorded before its answer is chosen, so an answer that is a function finds
    // the request it answers in `requests.at(-1)`.
    requests.push((await json(request)) as Request)
    // Takes from the caller's own array, so a test may push more answers after `start`. Once the
    // script is used up, a request gets an empty message.
    const next = answers.shift() ?? []
    const answer = typeof next === 'function' ? next() : next
    // The error text repeats the key given to `connectModel` below, so that a test can notice if
    // the service's own message is shown or logged.
    if (typeof answer === 'number')
      return void response.writeHead(answer).end('{"error":{"message":"Incorrect API key: sk-secret"}}')
    response.writeHead(200, { 'Content-Type': 'text/event-stream' })
    const send = (choice: Fields) =>
      response.write(`data: ${JSON.stringify({ choices: [{ index: 0, ...choice }] })}\n\n`)
    answer.forEach((delta) => send({ delta }))
    // The answer has already been taken from the array, so an empty array means that this was the
    // last one. It gets neither a finish reason nor an end, and the connection stays open until
    // the client aborts.
    if (isEndless && !answers.length) return
    const isCalling = answer.some((delta) => delta.tool_calls)
    const half = answer.find((delta) => delta.endsBy)
    // A delta with `endsBy` decides the finish reason. Without one, a tool call has to end with
    // `tool_calls` and plain text with `stop`, as in the real protocol.
    send({ delta: {}, finish_reason: half?.endsBy ?? (isCalling ? 'tool_calls' : 'stop') })
    response.end('data: [DONE]\n\n')
  })
  const model = connectModel({ url: `${origin}/v1`, model: 'small', key: 'sk-secret', canSee })
  const server = createTestServer(model)
  // The describer needs the world of the server, and the server needs the model, so it can be set
  // only after both exist.
  if (canSee) server.world.describeImage = createImageDescriber(server.world, model)

  const { token, user } = await server.signIn()
  const headers = { Authorization: `Bearer ${token}` }
  // `init` comes last: a caller that passes its own `headers` would replace the authorization, not
  // add to it.
  const call = (path: string, init = {}) => server.fetch(`/api${path}`, { headers, ...init })
  const post = async (path: string, body = {}) =>
    (await (await call(path, { method: 'POST', body: JSON.stringify(body) })).json()) as Fields
  return {
    requests,
    server,
    user,
    // A function, because destructuring a plain boolean would give tests the value from before the
    // first request.
    hasHungUp: () => hasHungUp,
    call,
    post,
    // A query can replace the `streamId`, but `stop` is fixed to `s1`, so it doesn't reach a
    // question asked under another id.
    ask: (content: string, query = {}) =>
      call(`/ai/chat/stream?${new URLSearchParams({ content, streamId: 's1', ...query }).toString()}`),
    stop: () => post('/ai/chat/stop', { streamId: 's1' }),
    history: async () => ((await (await call('/ai/chat-history')).json()) as { messages: Fields[] }).messages,
  }
}

/**
 * Reads the body to its end, so awaiting it also waits until the turn is over. With an endless
 * answer it resolves only after a stop.
 */
const eventsOf = async (answer: Response) =>
  (await answer.text())
    .split('\n')
    .flatMap((line) => (line.startsWith('data: ') ? [JSON.parse(line.slice(6)) as ChatEvent] : []))

test('the text of a model is streamed without its reasoning, without invented marks, and with links in place of pictures', async () => {
  // The cuts fall inside the `<think>` tag, inside the mark and between `!` and `[`, so a filter
  // that looked at single pieces would miss all three. The mark turns into a blank, and another
  // blank parts `!` from `[`, which leaves a link.
  const answer = [
    '<thi',
    'nk>他在问好</think>',
    '你好，[[ca',
    'rd:finance:1]]今天',
    '怎么样!',
    '[看',
    '](https://a.cn/?q=1)',
  ]
  const pieces = answer.map((content) => ({ content }))
  const { ask, history, requests } = await start([pieces])
  const types = (await eventsOf(await ask('在吗'))).map(({ type }) => type)
  // Several content events show that the text was passed on while it arrived, not held back until
  // the end.
  expect(types.filter((type) => type === 'content').length).toBeGreaterThan(2)
  expect(types).not.toContain('thinking_content')
  expect((await history())[1]).toMatchObject({ content: '你好， 今天怎么样! [看](https://a.cn/?q=1)' })
  expect(requests[0]!.messages.map(({ role }) => role)).toEqual(['system', 'user'])
})

test('a thousand unfinished marks from a model do not block the server', () => {
  const filter = placeholderFilter()
  const begun = performance.now()
  // The pieces add up to 14,000 characters without one closed mark. Searching everything again
  // with each piece would make the work grow with the square of their number.
  for (let count = 0; count < 2000; count++) filter.add('[[card:')
  expect(performance.now() - begun).toBeLessThan(500)
})

test('the present time and the quoted message are sent with the question, and earlier messages only have a date', async () => {
  const { ask, requests, server, user } = await start([[{ content: '七点吧' }]])
  const recording = addMessage(server.world, user.id, { type: 'voice', voiceText: '周六去看海' })
  messagesOf(server.world).update(recording, { timestamp: '2026-12-24T04:00:00.000Z' })
  await eventsOf(await ask('几点出发', { quotedMessageId: recording.id }))
  // The time belongs to the question and not to the system prompt. The recording is sent as its
  // `voiceText`, and since nobody answered it, a note stands between it and the question. The last
  // pattern needs the `s` flag to match across line breaks.
  expect(requests[0]!.messages.map(({ content }) => content)).toEqual([
    expect.not.stringContaining('现在是'),
    '（2026-12-24）周六去看海',
    expect.stringContaining('不用答'),
    expect.stringMatching(/现在是 .*（引用「周六去看海」）\n几点出发/s),
  ])
})

/** A tool call that arrives in pieces. */
function calling(index = 0): Fields[] {
  const input = JSON.stringify({ todos: [{ title: '取快递', date: '2027-01-02', time: null }] })
  const begun = { index, id: `c${index}`, type: 'function', function: { name: 'create_todos', arguments: '' } }
  // The first piece carries the id and the name with empty arguments. The others carry up to nine
  // characters of the JSON and are joined to it by `index` alone. The `u` flag keeps a character
  // from being cut in two.
  const pieces = [begun, ...input.match(/.{1,9}/gsu)!.map((text) => ({ index, function: { arguments: text } }))]
  return pieces.map((piece) => ({ tool_calls: [piece] }))
}

test('a tool call creates a todo with its card, and no second one when the question is repeated', async () => {
  const called = calling()
  // Two answers for each question. The second question repeats the tool call, and then the service
  // fails with 400, so the reply has to consist of what the tool reports and the reason for the
  // failure.
  const { ask, history, requests, server, user } = await start([called, [{ content: '记下了。' }], called, 400])
  const events = await eventsOf(await ask('明天取快递'))
  expect(events.map(({ type }) => type)).toEqual(expect.arrayContaining(['tool_result', 'todo_created', 'done']))
  expect(requests[1]!.messages.at(-1)).toMatchObject({ role: 'tool', content: expect.stringContaining('取快递') })

  await eventsOf(await ask('明天取快递', { skipUserMessage: true, streamId: 's2' }))
  expect(server.records('todos', user.id)).toMatchObject([{ title: '取快递', date: '2027-01-02' }])
  const words = (await history()).flatMap(({ type, content }) => (type === 'text' ? [content] : []))
  // The question is there once, because `skipUserMessage` asks again without adding it. The failed
  // turn still ends with a text, since an error after a tool has done something is written into
  // the reply instead of being thrown.
  expect(words).toEqual(['明天取快递', '记下了。', expect.stringMatching(/取快递.*\n\n模型服务/s)])
})

test('a diary written by a model loads no external picture, because the address could contain records', async () => {
  const written = { name: 'write_diary', arguments: '{"content":"海边 ![](https://a.cn/?q=1)"}' }
  const { ask, server, user } = await start([
    [{ tool_calls: [{ index: 0, id: 'c', function: written }] }],
    [{ content: '好' }],
  ])
  await eventsOf(await ask('写日记'))
  expect(server.records('diaries', user.id)).toMatchObject([{ content: '海边 ! [](https://a.cn/?q=1)' }])
})

test('stopping an answer aborts the request to the model at once', async () => {
  const { ask, stop, hasHungUp, history, requests } = await start([[{ content: '从前' }]], { isEndless: true })
  const answer = await ask('讲个故事')
  // The request must have arrived before the stop, otherwise there would be no connection to hang
  // up.
  await vi.waitFor(() => expect(requests).toHaveLength(1))
  await stop()
  await vi.waitFor(() => expect(hasHungUp()).toBe(true))
  expect((await eventsOf(answer)).map(({ type }) => type)).not.toContain('done')
  // Only the question is left. The words that had already arrived are dropped, because a stopped
  // answer is kept only if a tool has done something.
  expect(await history()).toHaveLength(1)
  // Not awaited: the script is used up and the service is endless, so this answer doesn't finish
  // either. The test needs just its request.
  void ask('几点了', { streamId: 's2' })
  await vi.waitFor(() => expect(requests).toHaveLength(2))
  // The stopped question gets a note as its answer. Otherwise the model would answer both questions.
  expect(requests[1]!.messages.map(({ role }) => role)).toEqual(['system', 'user', 'assistant', 'user'])
})

test('two sentences in a call with a pause between them are one question', async () => {
  const { server, user } = await start([])
  // The cast stands in for a whole writer with the few fields that this conversation needs.
  // `isCall` is what joins the two sentences into one message.
  const writer = { world: server.world, turn: { userId: user.id, isCall: true, query: {} } } as ReplyWriter
  const say = (content: string) => ({ userId: user.id, role: 'user', content }) as const
  const told = conversationOf(writer, [say('取快递改到四点')], say('明天的那个'), { texts: [], pictures: [] })
  expect(told).toMatchObject([{ role: 'user', content: expect.stringMatching(/改到四点.*明天的那个/s) }])
})

test('a user can have at most ten questions answered at the same time, because all users share the model', async () => {
  // Endless, so that the earlier questions still count as running when the next one comes. With
  // answers that finish, their places would become free and the limit would not be reached.
  const { ask } = await start([[]], { isEndless: true })
  const statuses: number[] = []
  for (let count = 0; count < 12; count++) statuses.push((await ask('在吗', { streamId: `s${count}` })).status)
  expect(statuses).toEqual([...Array(10).fill(200), 429, 429])
})

test('what the tools did before a stop is in the chat at once, where the model finds it', async () => {
  const searching = { index: 0, id: 's', function: { name: 'search_web', arguments: '{"words":"搬家"}' } }
  // The empty third answer keeps the second from being the last, so the call of `search_web` ends
  // properly and the tool starts. The third one stays open for the repeated question.
  const answers = [calling(), [{ tool_calls: [searching] }], []]
  const { ask, stop, history, requests, server } = await start(answers, { isEndless: true })
  const search = vi.fn(() => new Promise<never>(() => {}))
  server.world.web = { host: '', search, read: vi.fn() }
  await ask('明天取快递')
  await vi.waitFor(() => expect(search).toHaveBeenCalled())
  await stop()
  await vi.waitFor(async () => expect(await history()).toHaveLength(3))
  expect((await history()).slice(1)).toMatchObject([
    { content: expect.stringContaining('取快递') },
    { card: { type: 'todo' } },
  ])
  // If the user asks again, the new answer replaces the messages of the stopped one.
  void ask('明天取快递', { skipUserMessage: true, streamId: 's2' })
  await vi.waitFor(() => expect(requests).toHaveLength(3))
  // Only the question remains: the text and the card of the stopped turn are gone as soon as the
  // new one begins, before it has an answer of its own.
  expect(await history()).toHaveLength(1)
})

test('the chat shows the words for which a model searches the web', async () => {
  const searching = { index: 0, id: 's', function: { name: 'search_web', arguments: '{"words":"开放时间"}' } }
  const { ask, history, server } = await start([[{ tool_calls: [searching] }], [{ content: '周一闭馆' }]])
  server.world.web = { host: '', search: () => Promise.resolve({ hits: [], bytesOut: 0 }), read: vi.fn() }
  const types = (await eventsOf(await ask('周一开门吗'))).map(({ type }) => type)
  // The pattern keeps the thinking events and `content`. The model sends no reasoning here, so the
  // thinking comes from the words of the search.
  expect(types.filter((type) => /thinking|^content/.test(type))).toEqual([
    'thinking_start',
    'thinking_content',
    'thinking_end',
    'content',
  ])
  expect((await history()).at(-1)).toMatchObject({ thinking: '搜索「开放时间」\n', content: '周一闭馆' })
})

test('a model can start a cloud task after the user has agreed, and the card in the chat shows its present step', async () => {
  const wanted = { name: 'propose_cloud_task', arguments: '{"title":"周报","requirement":"写一份周报"}' }
  const cards = () => server.records('messages', user.id).flatMap(({ card }) => (card ? [card] : []))
  const steps: unknown[] = []
  // Runs when the request for the text arrives, so `steps` gets the card as it is in the middle of
  // the task. After the task, the card would already say `done`.
  const write = () => {
    steps.push(...cards())
    return [{ content: '```md\n# 周报\n```' }]
  }
  const asking = [{ tool_calls: [{ index: 0, id: 'c', function: wanted }] }]
  // In order: the proposal, the closing words in the chat, then, after the confirmation, the plan
  // for searches and the text itself. The plan asks for none, so the mocks below need no results.
  const { ask, call, post, server, user } = await start([
    asking,
    [{ content: '好' }],
    [{ content: '{"searches":[]}' }],
    write,
  ])
  server.world.web = { host: '', search: vi.fn(), read: vi.fn() }
  await eventsOf(await ask('帮我写一份周报'))
  await post(`/agent-tools/proposals/${server.records('proposals', user.id)[0]!.id}/confirm`)
  await vi.waitFor(() => {
    server.tick()
    expect(cards()).toMatchObject([{ type: 'agent_progress', title: '周报', status: 'done' }])
  })
  expect(steps).toMatchObject([{ status: 'running', step: expect.stringContaining('动笔写') }])
  await call(`/remote-jobs/${server.records('remoteJobs', user.id)[0]!.id}`, { method: 'DELETE' })
  // Deleting the task leaves its message in the chat, with the card marked as deleted.
  expect(cards()).toMatchObject([{ deleted: true }])
})

test('a tool call repeated in one turn has no second effect, and the last step has no tools', async () => {
  const looking = [{ tool_calls: [{ index: 0, id: 'c', function: { name: 'list_todos', arguments: '{}' } }] }]
  // The first answer holds the same call twice, with different indexes and ids. With the 29
  // lookups this makes 30 steps, the value of `MAX_STEPS`, so the script goes on calling tools for
  // as long as the model may.
  const { ask, requests, server, user } = await start([[...calling(), ...calling(1)], ...Array(29).fill(looking)])
  await eventsOf(await ask('明天取快递'))
  expect(server.records('todos', user.id)).toHaveLength(1)
  // Steps count from 0: numbers 0 to 28 are sent with tools, and number 29 equals `MAX_STEPS - 1`
  // and is sent without.
  expect(requests.map(({ tools }) => !!tools)).toEqual([...Array(29).fill(true), false])
})

test('a model can add todos to a goal that it has just created, by the beginning of its id', async () => {
  const call = (name: string, input: object) => [
    { tool_calls: [{ index: 0, id: 'c', function: { name, arguments: JSON.stringify(input) } }] },
  ]
  const plan = () => {
    const [, goalId] = /"id":"(\w{8})"/.exec(requests.at(-1)!.messages.at(-1)!.content as string)!
    return call('create_todos', { todos: [{ title: '约领导谈谈' }], goalId })
  }
  const { ask, requests, server, user } = await start([call('create_goal', { title: '决定去留' }), plan])
  await eventsOf(await ask('定个目标，这周先做什么'))
  const [goal] = server.records('goals', user.id)
  expect(server.records('todos', user.id)).toMatchObject([{ title: '约领导谈谈', goalId: goal!.id }])
})

test('a model can remove a key result from a goal after the user has agreed', async () => {
  // Starts empty because the tool call needs the id of a goal that is created through the server.
  // The answers are pushed once that id is known, before the question is asked.
  const answers: Answer[] = []
  const { ask, history, post, server, user } = await start(answers)
  const { id } = await post('/goals', { title: '学英语', keyResults: [{ text: '背单词' }, { text: '读完一本书' }] })
  const wanted = { name: 'remove_key_results', arguments: JSON.stringify({ id, keyResults: ['背单词'] }) }
  answers.push([{ tool_calls: [{ index: 0, id: 'c', function: wanted }] }], [{ content: '你来定。' }])
  await eventsOf(await ask('不背单词了'))
  const { card } = (await history()).at(-1) as { card: Fields }
  const left = () => server.records('goals', user.id)[0]!.keyResults
  // The call has only made a proposal, so both key results are still there until the user accepts.
  expect(left()).toHaveLength(2)
  await post(`/goals/${String(id)}/change-proposals/${String(card.id)}/confirm`, { action: 'accept' })
  expect(left()).toMatchObject([{ text: '读完一本书' }])
})

test('a model adds a chart and choices to its answer, after it was told why another chart does not fit', async () => {
  const show = (input: object) => [
    { tool_calls: [{ index: 0, id: 'c', function: { name: 'show_card', arguments: JSON.stringify(input) } }] },
  ]
  // A row holds a text, a remark and whether it is done. The model later reads the first as “-
  // 退会员，已完成” and the second as “- 少点外卖，每周两次”.
  const list = {
    type: 'list',
    rows: [
      ['退会员', '', true],
      ['少点外卖', '每周两次', false],
    ],
  }
  const chart = (...rows: unknown[][]) => ({
    title: '花在哪',
    parts: [{ type: 'donut', columns: ['类别', '元'], rows }, list],
  })
  // The first chart has a single row and is refused. The second has two, and its “489 元” must
  // become the number 489. The fourth answer belongs to the question at the end of the test.
  const { ask, history, requests } = await start([
    show(chart(['餐饮', 489])),
    show({ ...chart(['餐饮', '489 元'], ['交通', 142]), options: ['少点外卖', '不用管'] }),
    [{ content: '吃得最多。' }],
    [{ content: '好。' }],
  ])
  await eventsOf(await ask('钱花在哪'))
  expect(requests[1]!.messages.at(-1)).toMatchObject({ role: 'tool', content: expect.stringContaining('2 到 8 样') })
  const answer = (await history()).at(-1)!
  // The chart was shown before the model wrote, so its mark comes before the words. The choices
  // come from the same call, but their mark is placed after the text.
  expect(answer.content).toMatch(/^\s*\[\[ui:[\w-]+\]\]\s+吃得最多。\s+\[\[ui:[\w-]+\]\]\s*$/)
  const [{ spec }, { spec: choice }] = answer.uiSpec as [{ spec: Block }, { spec: Block }]
  expect(spec.elements['part-0']!.props).toMatchObject({ labels: ['餐饮', '交通'], series: [{ values: [489, 142] }] })
  expect(choice.elements.root!.props).toMatchObject({ options: ['少点外卖', '不用管'] })

  await eventsOf(await ask('少点外卖', { streamId: 's2' }))
  // The answer before the latest question must reach the model with its cards spelled out as text.
  // With bare marks, it wouldn't know what “少点外卖” refers to.
  expect(requests.at(-1)!.messages.at(-2)!.content).toMatch(
    /餐饮，489 元.*- 退会员，已完成\n- 少点外卖，每周两次\n.*吃得最多。.*- 少点外卖/s,
  )
})

test('a model drafts a post from a photo that the user has sent', async () => {
  const post = { title: '海边', body: '退潮了。', files: ['海.png'] }
  const called = { name: 'show_post', arguments: JSON.stringify(post) }
  // The model names the file as the user sees it, and the draft gets the id of the stored photo.
  // The empty second answer shows that a draft counts as a reply without further words.
  const { ask, history, server, user } = await start([[{ tool_calls: [{ index: 0, id: 'c', function: called }] }], []])
  const fields = { filename: '海.png', mimeType: 'image/png', type: 'image', size: 1 }
  const { id } = mediaOf(server.world).insert(user.id, fields)
  await eventsOf(await ask('发个小红书'))
  const [{ spec }] = (await history()).at(-1)!.uiSpec as [{ spec: Block }]
  expect(spec.elements.root).toMatchObject({ type: 'XiaohongshuDraft', props: { title: '海边', assets: [{ id }] } })
})

test('if a model claims success but nothing was done, the reply says so', async () => {
  const wrong = [{ tool_calls: [{ index: 0, id: 'c', function: { name: 'create_todos', arguments: '{"todos":7}' } }] }]
  const { ask, history } = await start([wrong, [{ content: '记下了。' }]])
  await eventsOf(await ask('明天取快递'))
  expect((await history()).at(-1)).toMatchObject({ content: '记下了。\n\n这次什么也没有做成。' })
})

test('an incomplete answer says that it is incomplete', async () => {
  // The library reports this as `content-filter`, which `INCOMPLETE` maps to a reason. In the
  // chat, the text that arrived is kept and the reason follows it, whereas `write` throws and
  // gives back nothing.
  const { ask, history } = await start([[{ content: '从前有座山，山上', endsBy: 'content_filter' }]])
  await eventsOf(await ask('讲个长故事'))
  expect((await history()).at(-1)).toMatchObject({
    content: expect.stringMatching(/^从前有座山，山上\n\n.*没有让它说完/),
  })
})

test('a rejected key is reported in plain words, and the key is neither shown nor logged', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue()
  const { ask } = await start([401])
  const { type, data } = (await eventsOf(await ask('在吗'))).at(-1)!
  expect({ type, data }).toEqual({ type: 'error', data: { message: expect.stringContaining('密钥') } })
  // The log may also contain the failure of a request that an earlier test has left open.
  expect(log.mock.calls).toContainEqual(['模型没有答完', '401'])
  expect(JSON.stringify(log.mock.calls)).not.toContain('sk-secret')
})

test('reasoning that has only a closing tag is shown once at most', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const thinking = ['他在问好', '</think>', '你好'].map((content) => ({ content }))
  // The first answer shows its reasoning and sets `startWithReasoning`. The second loses
  // everything up to the tag. The third has no tag, so it is taken for reasoning as a whole, fails
  // as empty and clears the flag. The fourth is read normally: four questions, three answers.
  const { ask, history } = await start([thinking, thinking, [{ content: '在' }], [{ content: '在' }]])
  for (const streamId of ['1', '2', '3', '4']) await eventsOf(await ask('在吗', { streamId }))
  const answers = (await history()).flatMap(({ role, content }) => (role === 'assistant' ? [content] : []))
  expect(answers).toEqual(['他在问好</think>你好', '你好', '在'])
})

test('a user who has left meanwhile finds in the chat why there is no answer', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const { ask, history } = await start([401])
  // Cancelling the body is what the server sees when the app is closed. No event can arrive any
  // more, so the reason has to be stored as a message.
  await (await ask('在吗')).body!.cancel()
  const reason = { role: 'assistant', content: expect.stringContaining('密钥') }
  await vi.waitFor(async () => expect((await history()).at(-1)).toMatchObject(reason))
})

// The first message also contains the word “tools”. It still gets the advice about the context,
// because that pattern stands earlier in the list and the first match wins.
test.each([
  ["This model's maximum context length is 8192 tokens, you sent 9312 (1000 of them in the tools)", '上下文'],
  ['Input data may contain inappropriate content.', '删掉那句'],
  ['gemma does not support tools', '不会用工具'],
  ['image input is not supported', 'MODEL_SEES'],
])('if a service refuses with “%s”, the user is told what to do', (message, advice) => {
  // The status matters: with 200 the failure would be explained as a broken connection, and
  // without a status the message would not be searched for a reason.
  const refusal = new APICallError({ message, url: '', requestBodyValues: {}, statusCode: 400 })
  expect(explainModelError(refusal).said).toContain(advice)
})

test('a model writes files for tasks and projects, and answers in groups; an incomplete text or a mere answer replaces no file', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const page = '<!doctype html>\n<title>江边</title>'
  const fenced = [{ content: `写好了：\n\`\`\`html\n${page}\n\`\`\`` }]
  const half = [{ content: '# 春', endsBy: 'length' }]
  // One script for the whole test: a failed and a repeated task, a project file, a cut-off text, a
  // question back, a mere answer, a table, a claim without a file, and the group. A step added in
  // between shifts the answers of those after it.
  const { call, post, requests, server, user } = await start([
    401,
    fenced,
    [{ content: '# 春游' }],
    half,
    [{ content: '不好意思，哪天去？' }],
    [{ content: '只回答：还没有' }],
    [{ content: '日期,天气\n周六,晴' }],
    [{ content: '风力加好了。' }],
    [{ content: '周六去吧' }],
  ])
  // Looks at the newest job, so the request that creates or repeats a job must be finished first.
  // Otherwise, the status of an earlier job could match.
  const work = async (status: string) => {
    await vi.waitFor(() => {
      server.tick()
      expect(server.records('remoteJobs', user.id).at(-1)).toMatchObject({ status })
    })
    return server.records('remoteJobs', user.id).at(-1)!
  }
  // As JSON, line breaks become the two characters `\n`, so the patterns below match across lines
  // without the `s` flag.
  const told = () => JSON.stringify(requests.at(-1)!.messages)

  await post('/diaries', { content: '傍晚去江边走了走', date: '2027-01-01' })
  await post('/goals', { title: '多走路', keyResults: [{ text: '每周去一次江边' }] })
  await post('/remote-jobs', { title: '把日记和目标做成', prompt: '把日记和目标做成网页' })
  const { id, error } = await work('failed')
  expect(error).toContain('密钥')
  await post(`/remote-jobs/${String(id)}/retry`)
  const [fileId = ''] = (await work('done')).artifactFileIds as string[]
  // The remark and the fence around the page are gone. The pattern leaves room for something added
  // right after the doctype.
  expect(new TextDecoder().decode(await server.world.files.read(fileId))).toMatch(
    /^<!doctype html>.*\n<title>江边<.title>$/,
  )
  expect(told()).toMatch(/傍晚去江边走了走.*每周去一次江边/)
  expect(server.records('media', user.id)).toMatchObject([{ filename: '江边.html' }])
  expect(await (await call('/pages')).json()).toMatchObject([{ title: '江边', isUploaded: false }])

  const project = await post('/projects', { name: '春游' })
  const begun = await post(`/projects/${String(project.id)}/conversations`, { prompt: '写一页计划' })
  await work('done')
  const turns = `/project-conversations/${(begun.conversation as Fields).id as string}/turns`
  await post(turns, { prompt: '加上天气' })
  expect((await work('failed')).error).toContain('篇幅')
  // The turn was sent with the present text of the file, which the model needs in order to change
  // it.
  expect(told()).toMatch(/加上天气.*# 春游/)
  const read = async (path: string) => {
    const file = `/projects/${String(project.id)}/workspace/live/file?path=${encodeURIComponent(path)}`
    return (await call(file)).text()
  }
  // Each prompt takes the next answer of the script, so the order is fixed. A question back and a
  // claim of success are passed on with a note that nothing was written, “只回答：” marks a mere
  // answer and is removed, and a table goes into a new `.csv` file.
  for (const [prompt, answer] of [
    ['加上天气', '不好意思，哪天去？\n\n这次没有写进文件。'],
    ['写了天气吗', '还没有'],
    ['把计划做成表格', '写好了：计划.csv'],
    ['再加一列风力', '风力加好了。\n\n这次没有写进文件。'],
  ]) {
    await post(turns, { prompt })
    await work('done')
    expect(server.records('messages', user.id).at(-1)!.content).toBe(answer)
  }
  // Three answers could have overwritten the plan: the cut-off “# 春”, the question back and the
  // mere answer. It still has its first text.
  expect(await read('计划.md')).toBe('# 春游')
  expect(await read('计划.csv')).toContain('晴')

  const group = await post('/groups', { name: '看海', type: 'free' })
  const said = await post(`/groups/${String(group.id)}/messages`, { type: 'text', content: '周末有空吗' })
  const asked = new URLSearchParams({ content: '哪天去', quotedMessageId: String(said.id) })
  await (await call(`/groups/${String(group.id)}/ai/stream?${asked.toString()}`)).text()
  expect(server.records('groupMessages', String(group.id)).at(-1)).toMatchObject({ content: '周六去吧' })
  expect(told()).toMatch(/「周末有空吗」问你：哪天去.*：周末有空吗/)
  // The diary and the goal of the user mention “江边”. Others read the answers in a group, so the
  // model must not be told of them there.
  expect(told()).not.toContain('江边')
})

test('a model knows only the memories with 每轮都带上, in the chat and in cloud tasks', async () => {
  const { ask, post, requests, server } = await start([[{ content: '在' }], [{ content: '# 菜单' }]])
  // Sent without `pinned` and yet expected in both requests below, so a memory is pinned unless
  // the request says otherwise.
  await post('/ai/memories', { content: '不吃香菜' })
  await post('/ai/memories', { content: '欠小林一顿饭', pinned: false })
  await eventsOf(await ask('在吗'))
  await post('/remote-jobs', { title: '菜单', prompt: '写一份周末的菜单' })
  await vi.waitFor(() => {
    server.tick()
    expect(requests).toHaveLength(2)
  })
  const told = requests.map(({ messages }) => JSON.stringify(messages))
  expect(told).toEqual(Array(2).fill(expect.stringContaining('不吃香菜')))
  expect(told.join()).not.toContain('小林')
})

test('a model gets the files that were sent, and describes a photo unless it has become private meanwhile', async () => {
  const caption = [{ content: '墙上一朵粉色的花' }]
  // Runs while the model is describing the photo, after the picture has been sent. The description
  // then arrives for a photo that is already private and must not be stored.
  const hide = () => {
    const media = mediaOf(server.world)
    media.update(media.find(user.id, hidden)!, { privacy: true })
    return caption
  }
  // The first is for the chat, the others for the two descriptions in the order of the loop below.
  // If the loop were turned round, `hide` would run during the description of the wrong photo.
  const answers = [[{ content: '是月季' }], caption, hide]
  const { ask, call, post, requests, server, user } = await start(answers, { canSee: true })
  const upload = async (kind: string, name: string, bytes: BlobPart) => {
    const body = new FormData()
    body.set('file', new File([bytes], name))
    return ((await (await call(`/upload/${kind}`, { method: 'POST', body })).json()) as { id: string }).id
  }
  const picture = readFileSync('public/icon-192.png')
  const flower = await upload('image', '花.png', picture)
  const deleted = await upload('image', '删.png', picture)
  const hidden = await upload('image', '私.png', picture)
  await post('/messages/image', { source: 'chat', imageFileIds: [flower, deleted] })
  await call(`/upload/${deleted}`, { method: 'DELETE' })
  // The app sends a file after the message about it.
  const list = await upload('file', '清单.txt', '牛奶两盒')
  await post('/messages/text', { source: 'chat', content: '这是什么花' })
  await post('/messages/file', { source: 'chat', fileFileId: list })
  await eventsOf(await ask('这是什么花', { skipUserMessage: true, fileIds: JSON.stringify([list]) }))
  const [words, ...shown] = requests[0]!.messages.at(-1)!.content as { type: string; text?: string }[]
  expect(words!.text).toMatch(/牛奶两盒.*这是什么花/s)
  // One picture: the deleted photo is left out although its message still names it, and the
  // private one was never sent to the chat.
  expect(shown).toMatchObject([{ type: 'image_url' }])

  for (const imageFileId of [flower, hidden])
    await call('/ai/image/analyze', { method: 'POST', body: JSON.stringify({ imageFileId }) })
  // The words are part of the caption, so the photo is found by its description and not by its
  // file name.
  expect(await post('/images/search/by-text', { query: '粉色的花' })).toMatchObject([{ id: flower }])
  expect(server.records('media', user.id).find(({ id }) => id === hidden)).not.toHaveProperty('aiDescription')
})
