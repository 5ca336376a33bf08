import type { GroupSummary } from '@/services/GroupsApi'
import type { RemoteJob } from '@/services/RemoteJobsApi'
import type { AssistantBriefing } from '@/services/TrackingApi'
import { toGroupItems } from './groupItems'
import { buildPushItems } from './pushItems'
import { toTaskItems } from './taskItems'
import { toPlainPreview } from './toPlainPreview'

const NOW = new Date(2026, 2, 12, 12)
const at = (hour: number, day = 12) => new Date(2026, 2, day, hour).toISOString()

beforeEach(() => {
  vi.useFakeTimers({ now: NOW })
})
afterEach(() => vi.useRealTimers())

test.each([
  ['**早安**[日报](https://a.b)', '早安日报'],
  ['**早安** [日报](https://a.b)', '早安 日报'],
  ['## 标题\n> 引用\n\n- 一\n2. 二\n---\n尾', '标题 引用 一 二 尾'],
  ['看![图](a.png)这段```js\nlet a\n```和`code`，~~删~~<br/>完 1 < 2', '看 这段 和code，删 完 1 < 2'],
  ['完成「\\[工作\\] 周报\\_3\\_终稿」', '完成「[工作] 周报_3_终稿」'],
  ['字'.repeat(60), `${'字'.repeat(42)}…`],
  ['🌊'.repeat(43), `${'🌊'.repeat(42)}…`],
  [undefined, ''],
])('%j reads as %j', (markdown, plain) => expect(toPlainPreview(markdown)).toBe(plain))

test('the three tasks that changed last, each with its preview', () => {
  const job = (id: string, hour: number, fields: Partial<RemoteJob>): RemoteJob => ({
    id,
    title: id,
    status: 'running',
    createdAt: at(0),
    updatedAt: at(hour),
    ...fields,
  })
  const ended = { completedAt: at(9), lastSeenAt: at(8) }
  const rows = (...jobs: RemoteJob[]) =>
    toTaskItems(jobs).map(({ id, preview, needsAction, unviewed }) => [id, preview, needsAction, unviewed])
  expect(
    rows(
      job('old', 1, {}),
      job('a', 3, { currentStep: '**第 2 步**' }),
      job('b', 5, { status: 'failed', error: '磁盘满了', ...ended }),
      job('c', 5, { status: 'done', ...ended }),
    ),
  ).toEqual([
    ['c', '跑完了，点进查看结果与产物', false, true],
    ['b', '磁盘满了', false, true],
    ['a', '第 2 步', true, false],
  ])
  expect(
    rows(
      job('a', 3, { status: 'paused' }),
      job('b', 2, { status: 'failed', ...ended }),
      job('c', 1, { status: 'done', completedAt: at(7), lastSeenAt: at(8) }),
    ),
  ).toEqual([
    ['a', '待确认继续，点进查看进度', true, false],
    ['b', '任务执行失败，点进查看详情', false, true],
    ['c', '已完成，点进查看详情', false, false],
  ])
})

test('groups with the most unread messages come first, then those with the latest activity', () => {
  const group = (id: string, unreadCount: number, hour: number): GroupSummary => ({
    id,
    name: id,
    unreadCount,
    memberCount: 4,
    lastMessageAt: '',
    createdAt: at(hour),
  })
  const items = toGroupItems([group('quiet', 0, 1), group('most', 5, 1), group('some', 2, 1), group('lively', 0, 3)])
  expect(items.map(({ id }) => id)).toEqual(['most', 'some', 'lively'])
  expect(items[2]).toMatchObject({
    preview: '4 位成员，打个招呼吧',
    activeAt: at(3),
    path: '/group-chat?groupId=lively',
  })
})

describe('messages from the assistant', () => {
  const notice = (id: string, noticeType: string) => ({ key: `notice:${id}`, kind: 'notice', id, noticeType })
  const briefing = (id: string, type: string, hour: number, card = {}): AssistantBriefing => ({
    id,
    type,
    content: '',
    sentAt: at(hour),
    ...card,
  })
  const today = '2026-03-12'
  const ofDigest = { cardType: 'daily_digest', cardEntityId: 'd' }
  const briefings = [
    briefing('m1', 'morning_greeting', 7, ofDigest),
    briefing('m2', 'morning_greeting', 8),
    briefing('e', 'evening_review', 9),
  ]
  const titles = (sources: Omit<Parameters<typeof buildPushItems>[0], 'today'>) =>
    buildPushItems({ ...sources, today }).map(({ title }) => title)

  test('unread notices come first, and replace the regular row of the same kind', () => {
    const four = ['async_task', 'habit_reminder', 'new_kind', 'mood_support'].map((type) => notice(type, type))
    expect(titles({ notifications: four, briefings })).toEqual(['云任务完成', '打卡提醒', '系统通知'])
    expect(titles({ notifications: [notice('n', 'daily_digest')], briefings })).toEqual([
      '每日精选',
      '早报',
      '晚间复盘',
    ])
    expect(
      buildPushItems({ notifications: [{ ...notice('s', ''), kind: 'suggestion' }], briefings, today })[0],
    ).toMatchObject({
      title: '待确认的建议',
      path: '/',
      unreadKey: 'notice:s',
    })
  })

  test('the daily digest has a row on any day, and opens the message that announced it', () => {
    const pick = (date: string, from = briefings) =>
      buildPushItems({ notifications: [], briefings: from, today, digest: { id: 'd', date, status: 'ready' } }).find(
        ({ kind }) => kind === 'digest',
      )
    expect(buildPushItems({ notifications: [], briefings: [], today })).toMatchObject([
      { id: 'daily-digest', time: '今天', path: '/daily-digest' },
    ])
    expect(pick('2026-03-07')).toMatchObject({ time: '3月7日', path: '/?messageId=m1' })
    expect(pick('2026-03-12', [])).toMatchObject({ time: '今天', path: '/daily-digest' })
  })
})
