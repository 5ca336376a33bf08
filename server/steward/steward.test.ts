import { addMessage } from '../messages.ts'
import { diariesOf, INSIGHT_TAG } from '../resources/diaries.ts'
import { createTestServer } from '../testServer.ts'
import { dayAfter, userClock } from '../userClock.ts'

const HOUR = 3600_000
const at = (day: string, time: string) => Date.parse(`${day}T${time}:00+08:00`)

interface Come {
  kind: string
  day: string
  time: string
  text: string
}

/** Creates the account of a user in Shanghai at this time. */
async function begin(moment: number) {
  vi.setSystemTime(moment)
  const server = createTestServer()
  const { user } = await server.signIn()
  const call = async (method: string, path: string, body?: object): Promise<unknown> => {
    const headers = { Authorization: `Bearer ${(await server.signIn()).token}` }
    return (await server.fetch(`/api${path}`, { method, headers, body: JSON.stringify(body) })).json()
  }
  const jot = (content: string) => addMessage(server.world, user.id, { source: 'daily_note', content })
  const records = () => [
    ...server
      .records<{ id: string; role: string; noticeType?: string; card?: { type: string }; content: string }>(
        'messages',
        user.id,
      )
      .filter(({ role }) => role === 'assistant')
      .map(({ id, noticeType, card, content }) => ({ id, kind: noticeType ?? card!.type, text: content })),
    ...diariesOf(server.world)
      .all(user.id)
      .filter(({ tags }) => tags.includes(INSIGHT_TAG))
      .map(({ id, content }) => ({ id, kind: 'insight', text: content })),
  ]
  /**
   * Lets the time pass until the moment `until`. The server runs once an hour, unless it is off. Returns what 小汐 has
   * sent or written by itself, with the user's local time.
   */
  async function live(until: number, isOff: (now: number) => unknown = () => false): Promise<Come[]> {
    const came: Come[] = []
    for (let now = Date.now() + HOUR; now <= until; now += HOUR) {
      vi.setSystemTime(now)
      if (await isOff(now)) continue
      const before = new Set(records().map(({ id }) => id))
      const book = server.records<{ id: string }>('duties', user.id)[0]
      server.tick()
      // Simulates that the server was killed after the routines had run, but before it had saved that they are done. It
      // must not send their messages again.
      if (book && now % (5 * HOUR) === 0) {
        server.world.records.table('duties').insert(user.id, { ...book })
        server.tick()
      }
      const { day, time } = userClock(server.world, user.id)
      for (const { id, ...record } of records()) if (!before.has(id)) came.push({ ...record, day: day(), time: time() })
    }
    return came
  }
  await call('PATCH', '/users/me/assistant-settings/timezone', { timeZone: 'Asia/Shanghai' })
  return { call, jot, live }
}

beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'] }))
afterEach(() => void vi.useRealTimers())

/** All days of a period, except for the missing ones. */
function days(from: string, to: string, ...missing: string[]): string[] {
  const all: string[] = []
  for (let day = `2026-${from}`; day <= `2026-${to}`; day = dayAfter(day, 1)) all.push(day.slice(5))
  return all.filter((day) => !missing.includes(day))
}

test('in a month each message comes once on its day, and no text comes on two days in a row', async () => {
  const { call, jot, live } = await begin(at('2026-03-02', '10:00'))
  const reminder = { reminderEnabled: true, reminderTime: '09:00' }
  await call('POST', '/goals', { title: '学会游泳', targetDate: '2026-03-15', ...reminder })
  await call('POST', '/goals', { title: '读完一本书' })
  const came = await live(at('2026-04-06', '12:00'), async (now) => {
    if (now === at('2026-03-21', '12:00'))
      await call('PATCH', '/users/me/assistant-settings/timezone', { timeZone: 'America/Los_Angeles' })
    if (now === at('2026-03-18', '09:00'))
      await call('POST', '/goals', { title: '交论文', targetDate: '2026-03-20', ...reminder })
    const shanghai = new Date(now + 8 * HOUR)
    const [day, hour] = [shanghai.toISOString().slice(5, 10), shanghai.getUTCHours()]
    if (hour === 15 && !['03-05', '03-06'].includes(day)) jot(`${day} 在江边走了走`)
    // The server is off for a night, for a longer night, and on a Monday morning.
    return hour < ({ '03-10': 8, '03-12': 11, '03-16': 13 }[day] ?? 0)
  })

  const byKind: Record<string, Come[]> = {}
  for (const each of came) (byKind[each.kind] ??= []).push(each)
  expect(
    Object.fromEntries(Object.entries(byKind).map(([kind, all]) => [kind, all.map(({ day }) => day.slice(5))])),
  ).toEqual({
    diary: days('03-03', '04-05', '03-06', '03-07'),
    morning_greeting: days('03-03', '04-05', '03-12', '03-16'),
    daily_digest: days('03-03', '04-05', '03-12', '03-16'),
    goal_reminder: [...days('03-03', '03-15'), '03-19', '03-20'],
    goal_deadline: ['03-12'],
    goal_stagnation: ['03-16'],
    insight: ['03-09', '03-23', '03-30'],
    evening_review: days('03-03', '04-05'),
  })
  const isRepeated = ({ text, day }: Come, before?: Come) => text === before?.text && day === dayAfter(before.day, 1)
  expect(
    Object.values(byKind).flatMap((all) => all.filter((each, at) => each.text && isRepeated(each, all[at - 1]))),
  ).toEqual([])

  // A new notification replaces the older one of the same kind. Two goals have a reminder, so there are two of these,
  // and one notification of each of the six other kinds.
  expect(await call('GET', '/tracking/notifications')).toMatchObject({ unreadCount: 8 })
})

const USUAL = {
  diary: '03:00',
  morning_greeting: '06:00',
  daily_digest: '06:00',
  insight: '09:00',
  goal_deadline: '10:00',
  goal_stagnation: '10:00 10:00',
  evening_review: '18:00',
}
const no = undefined

test.each<[settings: object, monday: Partial<Record<keyof typeof USUAL, string>>, firstDay?: object]>([
  [{}, {}],
  [
    { enableProactivePush: false },
    { morning_greeting: no, daily_digest: no, goal_deadline: no, goal_stagnation: no, evening_review: no },
  ],
  [{ enableMorningGreeting: false }, { morning_greeting: no, daily_digest: no }],
  [
    { enableDailyDigest: false, enableEveningReview: false },
    { daily_digest: no, evening_review: no },
  ],
  [
    { enableAutoDiary: false, enableStarInsight: false },
    { diary: no, insight: no },
  ],
  [{ remoteJobPermissions: { privacy: { diaries: false } } }, { insight: no }],
  [{ eveningReviewTime: '', morningGreetingTime: '25:00' }, {}],
  // The account is created at 10:00. If the user sets the review to a later time, the first one comes on the same day.
  [{ eveningReviewTime: '12:00' }, { evening_review: '12:00' }, { evening_review: '12:00' }],
  [{ eveningReviewTime: '09:00' }, { evening_review: '09:00' }],
  // The daily limit leaves out messages about goals without progress, but never the one about the end of a goal.
  [{ maxProactivePerDay: 2 }, { goal_stagnation: '10:00' }],
  [{ maxProactivePerDay: 1 }, { goal_stagnation: no }],
  [
    { quietHoursStart: '08:00', quietHoursEnd: '12:00' },
    { goal_deadline: '12:00', goal_stagnation: '12:00 12:00' },
  ],
])('what 小汐 sends by itself with the settings %o', async (settings, monday, firstDay = {}) => {
  const { call, jot, live } = await begin(at('2026-03-02', '10:00'))
  await call('PATCH', '/users/me/assistant-settings', settings)
  for (const targetDate of ['2026-03-19', null, null]) await call('POST', '/goals', { title: '学会游泳', targetDate })
  const told = (came: Come[]) => {
    const times: Record<string, string> = {}
    for (const { kind, time } of came) times[kind] = [times[kind], time].filter(Boolean).join(' ')
    return times
  }
  expect(told(await live(at('2026-03-02', '23:00')))).toEqual(firstDay)
  await live(at('2026-03-15', '23:00'))
  jot('在江边走了走')
  expect(told(await live(at('2026-03-16', '23:00')))).toEqual({ ...USUAL, ...monday })
})

test('the morning briefing names timed tasks, and the evening review suggests no todo whose time is over', async () => {
  const { call, live } = await begin(at('2026-03-02', '20:00'))
  await call('POST', '/schedule-tasks', { title: '吃降压药', requirement: '提醒我吃降压药', time: '12:00' })
  await call('POST', '/todos', { title: '家长会', date: '2026-03-03', time: '10:00' })
  await call('POST', '/todos', { title: '买菜', date: '2026-03-03' })
  const came = await live(at('2026-03-03', '23:00'))
  const told = (kind: string) => came.find((each) => each.kind === kind && each.day === '2026-03-03')?.text
  expect(told('morning_greeting')).toContain('- 10:00 「家长会」\n- 12:00 「吃降压药」\n- 「买菜」')
  expect(told('evening_review')).toMatch(/明天只做一件事：[^「]*「买菜」/)
})

/** The last four weeks before Monday, the 30th of March: all days that are one of these weekdays. 0 is Sunday. */
const daysOn = (...weekdays: number[]) =>
  days('03-02', '03-29')
    .map((day) => `2026-${day}`)
    .filter((day) => weekdays.includes(new Date(day).getUTCDay()))

async function enterTodos(settings: object, todos: [title: string, dates: string[], time?: string][]) {
  const { call, live } = await begin(at('2026-03-29', '20:00'))
  await call('PATCH', '/users/me/assistant-settings', settings)
  for (const [title, dates, time] of todos)
    for (const date of dates) await call('POST', '/todos', { title, date, time, clientId: title + date })
  const suggestions = () =>
    call('GET', '/tracking/suggestions') as Promise<{ id: string; suggestion: { title: string } }[]>
  return { call, live, suggestions }
}

test.each([
  [{}, 2],
  [{ proactivityLevel: 'quiet' }, 1],
  [{ proactivityLevel: 'active' }, 4],
  [{ proactivityLevel: 'active', enableProactivePush: false }, 0],
])('with the settings %o, %i suggestions come on a day, and none comes again', async (settings, count) => {
  const titles = ['倒垃圾', '交周报', '浇花', '背单词', '量血压']
  const { call, live, suggestions } = await enterTodos(
    settings,
    titles.map((title) => [title, daysOn(3)]),
  )
  await live(at('2026-03-30', '12:00'))
  const first = await suggestions()
  expect(first).toHaveLength(count)
  await live(at('2026-03-31', '12:00'))
  expect(await suggestions()).toEqual(first)
  for (const { id } of first) await call('POST', `/tracking/suggestions/${id}/dismiss`)
  await live(at('2026-04-01', '12:00'))
  const all = [...first, ...(await suggestions())].map(({ suggestion }) => suggestion.title)
  expect(all).toEqual(titles.slice(0, 2 * count))
})

test('a todo with a clear rhythm is suggested as a timed task, unless there is already a task or habit for it', async () => {
  const { call, live, suggestions } = await enterTodos({ proactivityLevel: 'active' }, [
    ['倒垃圾', daysOn(3).slice(1)],
    ['写日报', daysOn(1, 2, 3, 4, 5), '18:00'],
    ['量血压', daysOn(0, 1, 2, 3, 4, 5, 6), '07:30'],
    ['买菜', [...daysOn(6), ...daysOn(2).slice(2)]],
    ['理发', daysOn(5).slice(2)],
    ['早上跑步', daysOn(1)],
  ])
  await call('POST', '/habits', { name: '跑步' })
  await live(at('2026-03-30', '12:00'))
  expect(await suggestions()).toMatchObject([
    { reason: '最近四周有 3 天的待办里都有「倒垃圾」', suggestion: { scheduleText: '每周三 09:00' } },
    { suggestion: { title: '写日报', scheduleText: '每周一、二、三、四、五 18:00' } },
    { suggestion: { title: '量血压', scheduleText: '每天 07:30' } },
  ])
  await call('POST', '/schedule-tasks', { title: '血压', requirement: '提醒我量血压', time: '07:00' })
  const [garbage, report, ...others] = await suggestions()
  expect(others).toEqual([])
  const task = { title: '写日报', requirement: '提醒我写日报', scheduleText: '每周一、二、三、四、五 18:00' }
  expect(await call('POST', `/tracking/suggestions/${report!.id}/confirm`)).toMatchObject(task)
  expect(await suggestions()).toEqual([garbage])
})
