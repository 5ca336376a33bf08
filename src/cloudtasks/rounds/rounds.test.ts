/*
 * Checks the texts, step selection, traffic figures and placement of rounds with small hand-made
 * records. The tables hold an input and its expected result in each row. The last test builds one
 * conversation and follows five rounds through it, which find their places by different rules.
 */
import type { ChatMessage } from '@/chat/engine/types'
import type { JobActivityItem, JobEgress, RemoteJob } from '@/services/RemoteJobsApi'
import { egressFigures } from './egressFigures'
import { buildActivityFeeds } from './placeRounds'
import { parseStepNumber, roundHeadline, selectKeyActivityItems, toolCategoryOf } from './roundTexts'

/**
 * A finished round without messageId, startedAt or completedAt, so each test names just the fields
 * it depends on.
 */
const job = (fields: Partial<RemoteJob>): RemoteJob => ({
  id: 'r',
  title: '',
  status: 'done',
  createdAt: '2026-03-12T05:00:00Z',
  ...fields,
})

// The rows cover a blank name, mixed case and names in which only the beginning decides.
test.each([
  [' ', 'other'],
  ['Read_File', 'read'],
  ['web_search', 'web'],
  ['search_web', 'search'],
  ['patch', 'edit'],
  ['runner', 'command'],
  ['writer', 'create'],
])('the tool %j belongs to the category %s', (tool, category) => expect(toolCategoryOf(tool)).toBe(category))

// The stats mix numbers, a numeric string and unusable values. The last four rows yield no
// summary, so there the status decides the headline.
test.each<[string, Partial<RemoteJob>, object]>([
  ['已创建 2 个文件，执行 1 条命令，对用户提问', {}, { ask: 1, command: 1, create: '2' }],
  ['对用户提问 3 次', {}, { ask: 3 }],
  ['本轮执行已完成', {}, { read: -4, web: 'x' }],
  ['正在执行任务', { status: 'running', currentStep: '第 3 步 · 正在编写代码' }, {}],
  ['等待你确认', { status: 'paused', error: '等待确认超时' }, {}],
  ['本轮执行已暂停', { status: 'paused', error: '别的' }, {}],
])('%s', (headline, fields, stats) => expect(roundHeadline(job(fields), { stats })).toBe(headline))

test('step numbers start at 1', () => {
  expect(['第 3 步 · 写', '第0步', '写'].map(parseStepNumber)).toEqual([3, null, null])
})

test.each<[string, string[], string[], number]>([
  ['thoughts and the running step', ['think', 'read', 'read', 'bash running'], ['think', 'bash running'], 2],
  ['the last step, if none is important', ['read', 'read', 'grep'], ['grep'], 2],
  ['failed steps', ['read error'], ['read error'], 0],
  ['none, if there are no steps', [], [], 0],
])('the steps shown first: %s', (_, names, shown, hidden) => {
  const items = names.map((text): JobActivityItem => {
    // "bash running" becomes tool and status; a single word such as "read" leaves the status
    // undefined.
    const [tool, status] = text.split(' ')
    return { kind: tool === 'think' ? 'think' : 'tool', tool, status, text }
  })
  const key = selectKeyActivityItems(items)
  expect([key.items.map(({ text }) => text), key.hidden]).toEqual([shown, hidden])
})

const MB = 1024 * 1024
// Each row lists only the figures it is about, since toMatchObject ignores the others. In the
// second one, `blocked` gives the tone 'bad' although 1 B is far below the limit.
test.each<[JobEgress, string, object]>([
  [
    { requests: 3, bytesOut: 170 * MB, hardLimitBytes: 200 * MB },
    '访问 0 个域名 · 出网 170.0 MB / 200 MB',
    { warning: '接近断网上限', tone: 'care', percent: 85 },
  ],
  [
    { requests: 1, bytesOut: 1, hardLimitBytes: 2048 * MB, blocked: true },
    '访问 0 个域名 · 出网 1 B / 2 GB',
    { warning: '已超限断开公网', tone: 'bad' },
  ],
  [
    { requests: 1, bytesOut: 60 * MB, softLimitBytes: 100 * MB },
    '访问 0 个域名 · 出网 60.0 MB',
    { warning: undefined, tone: 'care' },
  ],
  [{ requests: 1, hardLimitBytes: 1536 * MB }, '访问 0 个域名 · 出网 0 B / 1536 MB', { percent: 0 }],
])('%j', (egress, text, rest) => expect(egressFigures(egress)).toMatchObject({ text, ...rest }))

test('a round that has sent nothing has no traffic bar', () =>
  expect(egressFigures({ requests: 0, domains: [] })).toBeUndefined())

test('a round is shown between its request and the reply, and a running one at the end', () => {
  const at = (minute: number) => `2026-03-12T05:0${minute}:00Z`
  const said = (role: ChatMessage['role'], minute: number) =>
    ({ id: `${role}${minute}`, role, type: 'text', timestamp: at(minute) }) as ChatMessage
  const messages = [said('user', 0), said('assistant', 2), said('user', 3), said('assistant', 5)]
  // "first" goes by its position to the first request, "named" by its messageId to just before the
  // last reply. "lost" has an unknown id and no third request, so its start at minute 4 puts it
  // before the reply of minute 5. No message follows the start of "late", and "running" is active,
  // so both go to the tail.
  const rounds = [
    job({ id: 'first', startedAt: at(1), completedAt: at(2) }),
    job({ id: 'named', messageId: 'assistant5' }),
    job({ id: 'lost', messageId: 'gone', startedAt: at(4) }),
    job({ id: 'late', startedAt: at(9) }),
    job({ id: 'running', status: 'running' }),
  ]
  const { before, after, tail } = buildActivityFeeds(rounds, messages)
  const ids = (feed: typeof after) =>
    Object.fromEntries(Object.entries(feed).map(([id, jobs]) => [id, jobs!.map((each) => each.id)]))
  expect([before, ids(after), tail.map(({ id }) => id)]).toEqual([
    {},
    { user0: ['first'], user3: ['named', 'lost'] },
    ['late', 'running'],
  ])
  // Without messages there is nothing to attach to, so all five rounds land in the tail.
  expect(buildActivityFeeds(rounds, []).tail).toHaveLength(5)

  // The first two messages aren't loaded, so the round "first" between them isn't shown either.
  const cut = buildActivityFeeds(rounds, messages.slice(2), { isCut: true })
  // "first" ended at minute 2, before the first loaded message at minute 3. The others have no end
  // time and are kept.
  expect([ids(cut.before), ids(cut.after)]).toEqual([{}, { user3: ['named', 'lost'] }])
})
