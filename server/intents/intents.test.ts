/*
 * Plays whole conversations against a test server and compares the stored records, or the text of
 * the replies, with what is expected. Each test calls `start` for a server and a signed-in user of
 * its own, sends messages one after another with `say`, and reads the outcome with `records`.
 * Simple conversations are rows of the tables below, which one parameterised test runs; those that
 * need prepared records, a moved clock or a look at the reply have tests of their own. The clock
 * stands at 10:00 on 12 March 2026 unless a test moves it, and the expected dates depend on that.
 */
import type { ChatEvent } from '../assistant/ReplyWriter.ts'
import { addScheduledTask } from '../cloudtasks/scheduled/tasks.ts'
import { mediaOf } from '../media.ts'
import { addMessage } from '../messages.ts'
import { newTodo, todosOf } from '../resources/todos.ts'
import { assistantSettingsOf } from '../settings/assistantSettings.ts'
import { createTestServer } from '../testServer.ts'
import { EXAMPLE_REQUESTS } from './handlers/help.ts'

/** A Thursday morning. */
const NOW = new Date(2026, 2, 12, 10, 0)
// Only `Date` is replaced. Real timers go on running, so the server can stream its answers, while
// the time of day doesn't advance by itself between two messages.
beforeEach(() => vi.useFakeTimers({ now: NOW, toFake: ['Date'] }))
// Gives the real `Date` back, so a time set with `setSystemTime` doesn't reach the next test.
afterEach(() => vi.useRealTimers())

/**
 * Signs a new user in on a new server and returns the helpers bound to both. `device` lives in
 * this closure and collects the actions of all messages sent through the same `say`, so a second
 * call of `start` begins with an empty list.
 */
async function start() {
  const server = createTestServer()
  const { token, user } = await server.signIn()
  /** What the app was asked to do on the device. */
  const device: object[] = []
  // Lets a row name 'device' as if it were a table. Those actions are gathered from the reply
  // events, whereas other names are looked up in the server's records for this user.
  const records = (table: string) => (table === 'device' ? device : server.records(table, user.id))
  /** Sends a message, and returns the events and the text of the reply. */
  const say = async (content: string, query = {}) => {
    // URLSearchParams encodes Chinese characters and line breaks, which some messages contain.
    // `query` is spread last, for extra parameters such as `skipUserMessage`; a `content` in it
    // would replace the message.
    const address = `/api/ai/chat/stream?${new URLSearchParams({ content, ...query }).toString()}`
    // The token is what makes each message belong to the user whose records are checked later.
    const answer = await server.fetch(address, { headers: { Authorization: `Bearer ${token}` } })
    // `text()` resolves once the stream has ended, so the next message isn't sent while this one
    // is still being answered. Lines without the `data: ` prefix, such as the blank ones between
    // events, are dropped.
    const lines = (await answer.text()).split('\n').filter((line) => line.startsWith('data: '))
    // The prefix `data: ` has six characters, so `slice(6)` leaves the JSON.
    const events = lines.map((line) => JSON.parse(line.slice(6)) as ChatEvent)
    // The reply arrives in pieces. They are joined in their order without a separator, which lets
    // tests compare whole sentences. Returning `[]` or `[data]` from flatMap filters the events
    // and unwraps them in one step.
    const text = events.flatMap(({ type, data }) => (type === 'content' ? [data] : [])).join('')
    // The cast isn't checked at run time. If the shape of `tool_result` events changes,
    // ToolOutcome has to change with it.
    const outcomes = events.flatMap(({ type, data }) => (type === 'tool_result' ? [data as ToolOutcome] : []))
    // Results without `data` are left out. The fields of `data` are placed beside the tool name,
    // so an entry looks like { name: 'control_app_focus', action: 'start', minutes: 90 }.
    device.push(...outcomes.flatMap(({ name, result }) => (result.data ? [{ name, ...result.data }] : [])))
    return { events, text }
  }
  // `server` and `user` are returned too, because some tests insert records directly or change a
  // stored message, which can't be done through the chat.
  return { server, user, say, records }
}

/**
 * The part of a `tool_result` event that `say` reads. `data` is optional, as not every tool
 * returns some.
 */
interface ToolOutcome {
  name: string
  result: { data?: object }
}

/** The user's messages, a table, and the records that it contains afterwards. */
type Row = [said: string | string[], table: string, stands: object[]]

/**
 * These must agree with NOW. 12 March 2026 is a Thursday, so TOMORROW is also what 周五 means in the
 * rows, 周六 is 2026-03-14 and 下周一 is 2026-03-16. Moving NOW means recalculating the dates written
 * out in the rows as well.
 */
const [TODAY, TOMORROW] = ['2026-03-12', '2026-03-13']
const TODOS: Row[] = [
  ['明天下午三点提醒我取快递', 'todos', [{ title: '取快递', date: TOMORROW, time: '15:00' }]],
  ['提醒我背单词', 'todos', [{ title: '背单词', date: TODAY }]],
  ['提醒我还书', 'todos', [{ title: '还书' }]],
  ['提醒我带伞的是同事', 'todos', []],
  ['早会 9点', 'todos', [{ title: '早会', date: TOMORROW, time: '09:00' }]],
  ['加个待办：明天三点取快递', 'todos', [{ title: '取快递', date: TOMORROW, time: '15:00' }]],
  ['下周一上午九点半例会，帮我记一下', 'todos', [{ title: '例会', date: '2026-03-16', time: '09:30' }]],
  ['明早8点叫我起床 啊不对 8点半', 'todos', [{ title: '起床', date: TOMORROW, time: '08:30' }]],
  [['明早六点半叫我', '算了，七点'], 'todos', [{ title: '起床', time: '07:00' }]],
  ['3 月 20 号下午 5 点提醒我体检', 'todos', [{ title: '体检', date: '2026-03-20', time: '17:00' }]],
  ['明天 3 点开会，提前 10 分钟提醒我', 'todos', [{ time: '15:00' }, { title: '15:00 开会', time: '14:50' }]],
  ['提醒我买 3 个苹果', 'todos', [{ title: '买 3 个苹果' }]],
  ['提醒我喂配方奶 120 毫升', 'todos', [{ title: '喂配方奶 120 毫升' }]],
  ['2026-03-20 提醒我体检', 'todos', [{ title: '体检', date: '2026-03-20' }]],
  ['2026-03-20 15:00 开会', 'todos', [{ title: '开会', date: '2026-03-20', time: '15:00' }]],
  ['待办：\n1. 买牛奶、鸡蛋\n2. 体检', 'todos', [{ title: '买牛奶、鸡蛋' }, { title: '体检' }]],
  ['明天要做：洗车、三点开会', 'todos', [{ date: TOMORROW }, { title: '开会', date: TOMORROW, time: '15:00' }]],
  [
    '提醒我明天买菜，后天交房租',
    'todos',
    [
      { title: '买菜', date: TOMORROW },
      { title: '交房租', date: '2026-03-14' },
    ],
  ],
  [
    '周六上午九点半带果果打疫苗，提前一天提醒我',
    'todos',
    [
      { date: '2026-03-14', time: '09:30' },
      { title: '3月14日带果果打疫苗', date: TOMORROW },
    ],
  ],
  [
    ['周五上午十点周会', '周六下午四点去琴行，提前15分钟叫我'],
    'todos',
    [{ time: '10:00' }, { time: '16:00' }, { title: '16:00 去琴行', date: '2026-03-14', time: '15:45' }],
  ],
  ['周六爬山，前一天晚上八点叫我', 'todos', [{ date: '2026-03-14' }, { date: TOMORROW, time: '20:00' }]],
  ['二十号交房租，十八号提醒我', 'todos', [{ date: '2026-03-20' }, { title: '3月20日交房租', date: '2026-03-18' }]],
  ['周六和周日晚上七点健身', 'todos', [{ date: '2026-03-14' }, { date: '2026-03-15', time: '19:00' }]],
  [
    '今晚八点和十点提醒我吃药',
    'todos',
    [
      { title: '吃药', time: '20:00' },
      { title: '吃药', time: '22:00' },
    ],
  ],
  [['明早八点提醒我吃药', '今晚十点提醒我吃药', '药吃了'], 'todos', [{ completed: false }, { completed: true }]],
  [['todo：修登录页的bug', 'bug修完了'], 'todos', [{ title: '修登录页的bug', completed: true }]],
  ['明天三点和四点之间打电话给客户', 'todos', [{ time: '15:00', endTime: '16:00' }]],
  [['明天下午两点看牙', '不对，看牙是明天下午两点'], 'todos', [{ title: '看牙', time: '14:00' }]],
  [['明天九点到十点开会', '推迟一小时'], 'todos', [{ time: '10:00', endTime: '11:00' }]],
  [['后天下午两点体检', '放进待办'], 'todos', [{ title: '体检', date: '2026-03-14', time: '14:00' }]],
  [['后天开会', '明天四点开会'], 'todos', [{ date: '2026-03-14' }, { date: TOMORROW, time: '16:00' }]],
  ['晚上跑步半小时', 'todos', [{ title: '跑步半小时', date: TODAY }]],
  [['下周五家长会，帮我记一下', '家长会是下午两点半'], 'todos', [{ date: '2026-03-20', time: '14:30' }]],
  [['提醒我吃药', '晚上八点吧'], 'todos', [{ title: '吃药', date: TODAY, time: '20:00' }]],
  [['明天三点提醒我取快递', '把快递改到四点'], 'todos', [{ date: TOMORROW, time: '16:00' }]],
  [['明天三点提醒我取快递', '打车28', '改到四点'], 'todos', [{ date: TOMORROW, time: '16:00' }]],
  [
    ['明天三点提醒我看牙', '提前一小时吧'],
    'todos',
    [
      { title: '看牙', time: '15:00' },
      { title: '15:00 看牙', time: '14:00' },
    ],
  ],
  [['明天三点提醒我看牙', '提前两个小时'], 'todos', [{}, { title: '15:00 看牙', time: '13:00' }]],
  [['明天三点提醒我看牙', '提前十分钟提醒我'], 'todos', [{}, { title: '15:00 看牙', time: '14:50' }]],
  [
    ['下周五晚上七点家长会', '家长会改到下周四晚上了', '家长会提前一小时提醒我'],
    'todos',
    [
      { date: '2026-03-19', time: '19:00' },
      { date: '2026-03-19', time: '18:00' },
    ],
  ],
  [['明天三点提醒我取快递', '推迟到后天'], 'todos', [{ date: '2026-03-14', time: '15:00' }]],
  [['明天三点提醒我开会', '谢谢', '标题改成周会'], 'todos', [{ title: '周会' }]],
  [['明天三点提醒我开会', '开会的地方是三号厅'], 'todos', [{ title: '开会' }]],
  [['提醒我取快递', '取快递做完了'], 'todos', [{ completed: true }]],
  [['今晚八点提醒我吃药', '药没吃'], 'todos', [{ completed: false }]],
  [['今晚八点提醒我吃药', '药吃了吗'], 'todos', [{ completed: false }]],
  [['今晚八点提醒我吃药', '诶，药吃了吗'], 'todos', [{ completed: false }]],
  [['明天三点看牙，提前一小时提醒我', '看牙做完了'], 'todos', [{ completed: true }, { completed: true }]],
  [['提醒我打扫房间', '喝水打卡', '对'], 'todos', [{ completed: false }]],
  [['提醒我买菜', '饭做好了'], 'todos', [{ completed: false }]],
  [['提醒我取快递', '拿到了'], 'todos', [{ completed: true }]],
  [['明天三点开会', '课改到四点'], 'todos', [{ title: '开会', time: '15:00' }]],
  [['明天三点周会', '早会改到四点'], 'todos', [{ title: '周会', time: '15:00' }]],
  [['提醒我写第一章', '提醒我写第二章', '第二章写完了'], 'todos', [{ completed: false }, { completed: true }]],
  [['提醒我买菜', '提醒我取快递', '买好了'], 'todos', [{ completed: true }, { completed: false }]],
  [['提醒我取快递', '提醒我买菜', '取了'], 'todos', [{ completed: true }, { completed: false }]],
  [['提醒我取快递', '提醒我买菜', '菜买了，快递也取了'], 'todos', [{ completed: true }, { completed: true }]],
  [['提醒我买菜', '我准备好了'], 'todos', [{ completed: false }]],
  [['提醒我取快递', '快递还没到'], 'todos', [{ completed: false }]],
  [['提醒我写报告', '报告写不完了'], 'todos', [{ completed: false }]],
  [['提醒我洗碗', '碗洗好了，地还没拖'], 'todos', [{ completed: true }]],
  [['提醒我洗碗', '碗洗了，锅没洗'], 'todos', [{ completed: true }]],
  [['提醒我写论文', '论文写了，还没写完'], 'todos', [{ completed: false }]],
  [['提醒我写论文', '做了一半', '论文快写完了'], 'todos', [{ completed: false }]],
  [['提醒我写论文', '论文写了，还差结尾'], 'todos', [{ completed: false }]],
  [['提醒我取快递', '快递取了两个，还差一个'], 'todos', [{ completed: false }]],
  [['提醒我取快递', '快递取好了'], 'todos', [{ completed: true }]],
  [['提醒我吃药', '药现在吃了'], 'todos', [{ completed: true }]],
  [['提醒我写作业', '作业很快就写完了'], 'todos', [{ completed: true }]],
  [['今晚八点提醒我吃药', '别提醒了，我已经吃了'], 'todos', [{ completed: true }]],
  [['提醒我取快递', '提醒我交水费', '快递不用提醒了，我拿到了'], 'todos', [{ completed: true }, { completed: false }]],
  [['提醒我八点交学费', '交学费办好了', '没有，学费还没交'], 'todos', [{ completed: false }]],
  ['帮我记一下周日去洗牙', 'todos', [{ date: '2026-03-15' }]],
  [['提醒我买牛奶、鸡蛋', '鸡蛋买了'], 'todos', [{ title: '买牛奶', completed: false }]],
  ['要买 牛奶 鸡蛋 还有抽纸', 'todos', [{ title: '买牛奶、鸡蛋、抽纸' }]],
  [
    ['提醒我买药', '提醒我去药店买药', '待办：土豆、西红柿', '土豆、西红柿和去药店买药都做完了'],
    'todos',
    [{ completed: false }, { completed: true }, { completed: true }, { completed: true }],
  ],
  [['提醒我买牛奶、鸡蛋', '牛奶不要了'], 'todos', [{ title: '买鸡蛋' }]],
  [['提醒我买牛奶、鸡蛋', '牛奶买了', '做完了'], 'todos', [{ completed: true }]],
  [['提醒我交水费', '把交水费设成重要'], 'todos', [{ title: '交水费' }]],
  [['提醒我交水费', '给交水费加个备注，带上卡'], 'todos', [{ title: '交水费' }]],
  [['提醒我交水费', '把交水费改一下', '周五'], 'todos', [{ title: '交水费', date: TOMORROW }]],
  [['提醒我交水费', '把交水费改一下', '周五去银行'], 'todos', [{ title: '交水费', date: TODAY }, { title: '去银行' }]],
  [['提醒我交水费', '交水费改名叫交电费', '改回去'], 'todos', [{ title: '交电费' }]],
  [['明天三点面试', '面试改成线上'], 'todos', [{ title: '面试' }]],
  [['明天三点面试', '面试改成线上', '改名'], 'todos', [{ title: '线上' }]],
  [['明天取快递', '取快递改成寄快递'], 'todos', [{ title: '寄快递' }]],
  ['明天把项目方案改一下', 'todos', [{ title: '把项目方案改一下', date: TOMORROW }]],
  [['明天十点看牙', '把看牙移到打卡里'], 'todos', [{ title: '看牙' }]],
  [['明天十点看牙', '把看牙变成每周一次'], 'todos', [{ date: TOMORROW }]],
  [['明天十点看牙', '还是算了吧'], 'todos', [{ completed: false }]],
  [['晚上八点提醒我给孩子洗澡', '今天不洗了'], 'todos', [{ completed: false }]],
  [['提醒我交水费', '记住我妈生日是五月三号', '不对，是五月四号'], 'todos', [{ date: TODAY }]],
  [['提醒我买菜', '买菜完成了', '把买菜恢复'], 'todos', [{ title: '买菜', completed: false }]],
  // The todo still exists, because a deletion waits for the user's consent.
  [['提醒我取快递', '删掉取快递这个待办'], 'todos', [{ title: '取快递' }]],
]

/**
 * Builds the expectation of one pending proposal with exactly one operation. With the default
 * payload `{}` the content of the operation isn't compared, only its type. Rows that expect
 * several operations or another status write the object out.
 */
const operation = (type: string, payload = {}) => [{ status: 'pending', operations: [{ type, payload }] }]
/**
 * Repeated reminders and deletions wait as proposals until the user agrees, so these rows look at
 * `proposals`. Two times in one message give one proposal with two operations: 每天早晚八点 becomes
 * 08:00 and 20:00. Changing a pending proposal rejects it and adds a new one: 08:00 delayed by
 * half an hour gives a rejected entry followed by one with 08:30. In `daysOfWeek`, 0 is Sunday and
 * 4 is Thursday. Rows that expect `[]` make sure that a vague 不用了 or an unrelated message proposes
 * nothing.
 */
const RECURRING: Row[] = [
  [
    '每周日晚上八点提醒我回顾这一周',
    'proposals',
    operation('create_schedule_task', { title: '回顾这一周', frequency: 'weekly', daysOfWeek: [0], time: '20:00' }),
  ],
  [
    '每月 1 号上午十点提醒我交房租',
    'proposals',
    operation('create_schedule_task', { frequency: 'monthly', dayOfMonth: 1, time: '10:00' }),
  ],
  [
    '每天早上七点和晚上八点提醒我吃药',
    'proposals',
    [{ operations: [{ payload: { time: '07:00' } }, { payload: { time: '20:00' } }] }],
  ],
  [['提醒我每天喝水', '十点'], 'proposals', operation('create_schedule_task', { frequency: 'daily', time: '10:00' })],
  [['提醒我取快递', '删掉取快递这个待办'], 'proposals', operation('delete_todo')],
  [['提醒我取快递', '删除取快递'], 'proposals', operation('delete_todo')],
  [['提醒我取快递', '取消'], 'proposals', operation('delete_todo')],
  [['明天三点提醒我取快递', '明天不取快递了'], 'proposals', operation('delete_todo')],
  [['我想养成每天跑步的习惯', '今晚不跑步了'], 'proposals', []],
  [
    '每天早晚八点提醒我吃药',
    'proposals',
    [{ operations: [{ payload: { time: '08:00' } }, { payload: { time: '20:00' } }] }],
  ],
  [['提醒我取快递', '谢谢', '不用了'], 'proposals', []],
  [['提醒我取快递', '记一下：桂花开了', '删掉刚才记的'], 'proposals', []],
  [['提醒我取快递', '删掉取快递', '不删了'], 'proposals', [{ status: 'rejected' }]],
  [
    ['明天九点开例会', '后天三点面试', '例会取消，面试照旧'],
    'proposals',
    [{ operations: [{ summary: expect.stringContaining('例会') }] }],
  ],
  [['每周一八点提醒我倒垃圾', '确认'], 'todos', []],
  ['确认', 'todos', []],
  [['每天八点提醒我吃药', '明天不用提醒我吃药了'], 'proposals', [{ status: 'pending' }]],
  [
    ['每天早上七点和晚上八点提醒我吃药', '请把晚上八点的吃药提醒取消，早上的保留。'],
    'proposals',
    [{ status: 'rejected' }, { operations: [{ payload: { time: '07:00' } }] }],
  ],
  [
    ['每天早上八点提醒我吃药', '吃药推迟半小时'],
    'proposals',
    [{ status: 'rejected' }, { operations: [{ payload: { time: '08:30' } }] }],
  ],
  [
    ['每周三晚上八点提醒我倒垃圾', '倒垃圾改到周四吧'],
    'proposals',
    [{ status: 'rejected' }, { operations: [{ payload: { daysOfWeek: [4], time: '20:00' } }] }],
  ],
  [['明天三点提醒我开会', '记一下：桂花开了', '这条随记删了吧'], 'proposals', []],
  [['晚上七点吃火锅', '删掉周会'], 'proposals', []],
  [['打车23.5', '打车那笔删了吧'], 'proposals', operation('delete_finance_record')],
]

/**
 * Goals, habits and check-ins. Three months from 12 March give the target date 2026-06-12, and 六月底
 * gives 2026-06-30. A check-in carries the day it counts for, so making up for yesterday is stored
 * under 2026-03-11. Words like 打卡 alone aren't enough: 取消喝水打卡, 看看喝水打卡 and 暂停喝水打卡 must not check
 * anything in. Several goal rows expect the goal just as it was, because the request doesn't fit
 * it or still needs an answer.
 */
const GOALS_AND_HABITS: Row[] = [
  ['定个目标：三个月读完 12 本书', 'goals', [{ title: '读完 12 本书', targetDate: '2026-06-12' }]],
  ['我想养成每周跑步三次的习惯', 'habits', [{ name: '跑步', frequencyType: 'weekly', weeklyTarget: 3 }]],
  [['我想养成每周跑步三次的习惯', '把跑步改成每天'], 'habits', [{ name: '跑步', frequencyType: 'daily' }]],
  [['我想养成每天喝水的习惯', '今天喝水了，打卡'], 'habitCheckIns', [{ date: TODAY }]],
  [['我想养成每天喝水的习惯', '昨天忘记打卡了，补一下喝水'], 'habitCheckIns', [{ date: '2026-03-11' }]],
  [['我想养成每天喝水的习惯', '改到晚上八点'], 'habits', [{ name: '喝水', reminderTime: '20:00' }]],
  [
    ['定个目标：三个月读完 12 本书', '读书目标改一下', '室友今天把我的酸奶喝了，后来又给我买了两瓶，哈哈'],
    'goals',
    [{ targetDate: '2026-06-12' }],
  ],
  [['提醒我喝水', '我想养成每天喝水的习惯', '喝水打卡'], 'habitCheckIns', [{ date: TODAY }]],
  [['我想养成每天喝水的习惯', '取消喝水打卡'], 'habitCheckIns', []],
  [['我想养成每天喝水的习惯', '看看喝水打卡'], 'habitCheckIns', []],
  [['我想养成每天喝水的习惯', '暂停喝水打卡'], 'habitCheckIns', []],
  [['我想养成戒烟的习惯', '今天没抽烟', '打卡'], 'habitCheckIns', [{ date: TODAY }]],
  [['我想养成早睡的习惯', '早睡昨天没做到'], 'habitCheckIns', []],
  [['我想养成每天喝水的习惯', '喝水打卡', '打卡取消'], 'proposals', []],
  [['我想养成每天喝水的习惯', '把这个习惯删了'], 'proposals', operation('delete_habit')],
  [['我想养成每天喝水的习惯', '换成绿色的主题', '这个主题改名叫春天'], 'habits', [{ name: '喝水' }]],
  [['我想养成每天喝水的习惯', '喝水一周三次就行'], 'habits', [{ name: '喝水', weeklyTarget: 3 }]],
  [['定个目标：三个月读完 12 本书', '改到六月底'], 'goals', [{ title: '读完 12 本书', targetDate: '2026-06-30' }]],
  [['定个目标：三个月读完十本书', '把读完十本书这个目标删了'], 'goals', [{ title: '读完十本书' }]],
  [['定个目标：三个月读完十本书', '关键结果改成每周读两本'], 'goals', [{ title: '读完十本书' }]],
  [['定个目标：三个月读完十本书', '午饭 26', '把这笔改成收入'], 'goals', [{ title: '读完十本书' }]],
  [['定个目标：年底前考过驾照', '驾照目标推到明年'], 'goals', [{ title: '考过驾照' }]],
]

/**
 * A form whose amount and purpose are still blank. The row that uses it sends the missing values,
 * 26 午饭, as a second message and expects one complete expense.
 */
const DRAFT = '帮我记一笔支出，请先确认分类。\n金额：\n用途：\n日期：今天'
/**
 * The same form filled in. One row removes the date line with `replace` and then expects TODAY, so
 * the last line here has to stay exactly as it is spelled there; otherwise nothing would be
 * removed.
 */
const FILLED = '帮我记一笔支出，请先确认分类。\n金额：26\n用途：午饭\n日期：3月5日'
/**
 * Expenses, income and their corrections. One message can give several records: 排骨四十五，青菜八块 gives
 * 45 and 8. It can also give records in two tables, which is why 午饭 26，后天交房租 3200 has two rows. A
 * correction must change the right record and add none: 昨天晚饭改成39.5 changes yesterday's 41 and
 * leaves today's 32 alone. But a sentence that says more about a dinner and gives another price is
 * a new expense, so 45 and 54 both remain.
 */
const MONEY: Row[] = [
  ['午饭 26', 'financeRecords', [{ type: 'expense', amount: 26, category: '餐饮', description: '午饭' }]],
  [
    ['买菜 45 块', '早点 6 块', '午饭 26 块', '午饭 28 块'],
    'financeRecords',
    [{ amount: 45 }, { amount: 6 }, { amount: 26 }, { amount: 28 }],
  ],
  [['午饭 18', '午饭那笔记错了', '28 块'], 'financeRecords', [{ amount: 28, description: '午饭' }]],
  ['2026-03-08 午饭 26', 'financeRecords', [{ amount: 26, description: '午饭', date: '2026-03-08' }]],
  ['1月1号午饭花了 30', 'financeRecords', [{ amount: 30, date: '2026-01-01' }]],
  ['话费100，3号充的', 'todos', []],
  ['午饭 30，提醒我明天还给阿强的', 'financeRecords', [{ amount: 30 }]],
  ['午饭 26，后天交房租 3200', 'todos', [{ title: '交房租 3200', date: '2026-03-14' }]],
  ['午饭 26，后天交房租 3200', 'financeRecords', [{ amount: 26 }]],
  ['15号交房租 3200', 'todos', [{ title: '交房租 3200', date: '2026-03-15' }]],
  [['电影票 90', '电影票是 85'], 'financeRecords', [{ amount: 85 }]],
  ['8号午饭26', 'financeRecords', [{ amount: 26, description: '午饭', date: '2026-03-08' }]],
  ['发工资 12000', 'financeRecords', [{ type: 'income', amount: 12_000 }]],
  ['排骨四十五，青菜八块，请记上。', 'financeRecords', [{ amount: 45 }, { amount: 8, description: '青菜' }]],
  [FILLED, 'financeRecords', [{ amount: 26, description: '午饭', date: '2026-03-05' }]],
  [FILLED.replace('\n日期：3月5日', ''), 'financeRecords', [{ amount: 26, description: '午饭', date: TODAY }]],
  [[DRAFT, '26 午饭'], 'financeRecords', [{ amount: 26, description: '午饭' }]],
  [['打车28', '不是 28，是 38'], 'financeRecords', [{ amount: 38 }]],
  [['打车28', '刚才那笔记错了', '38'], 'financeRecords', [{ amount: 38 }]],
  [['昨天晚饭 41', '午饭 32', '昨天晚饭改成39.5'], 'financeRecords', [{ amount: 39.5 }, { amount: 32 }]],
  [['提醒我买猫粮', '猫粮买好了，花了138'], 'financeRecords', [{ amount: 138, description: '猫粮' }]],
  [['午饭 30', '晚饭 50', '晚饭改成55'], 'financeRecords', [{ amount: 30 }, { amount: 55 }]],
  [['昨天晚饭 41', '晚饭 45', '打车 20', '晚饭是 54'], 'financeRecords', [{ amount: 41 }, { amount: 54 }, {}]],
  [['晚饭 45', '晚饭是和老王一起吃的，花了 54'], 'financeRecords', [{ amount: 45 }, { amount: 54 }]],
  [['昨天晚饭 41', '晚饭 45', '晚饭改成54'], 'financeRecords', [{ amount: 41 }, { amount: 54 }]],
  [['打车 20', '打车 35', '打车 20 那笔改成 28'], 'financeRecords', [{ amount: 28 }, { amount: 35 }]],
  [['午饭 20', '打车 35', '20 那笔改成 28'], 'financeRecords', [{ amount: 28 }, { amount: 35 }]],
  [['打车 20', '打车 35', '打车 20 那笔是昨天的'], 'financeRecords', [{ date: '2026-03-11' }, { date: TODAY }]],
  [['理发 28', '打车 20', '打车记错了，28'], 'financeRecords', [{ amount: 28 }, { amount: 28 }]],
  [['午饭 45', '晚饭改成 54'], 'financeRecords', [{ amount: 45 }]],
  ['打车花了45，不对是54', 'financeRecords', [{ amount: 54 }]],
  [['晚饭 45', '晚饭 30', '晚饭 54 不是 45'], 'financeRecords', [{ amount: 54 }, { amount: 30 }]],
  [['打车 28', '打车那笔记错了', '午饭 30'], 'financeRecords', [{ amount: 28 }, { amount: 30 }]],
  [['晚饭 45', '晚饭减掉 10 块'], 'financeRecords', [{ amount: 45 }]],
  [['晚饭 45', '再加 5 块', '50'], 'financeRecords', [{ amount: 50 }]],
  [['奶茶 12', '把奶茶 12 删了'], 'financeRecords', [{ amount: 12 }]],
  [['奶茶 18', '奶茶 18 改 20'], 'financeRecords', [{ amount: 20 }]],
  ['退休金 4210 不是4200', 'financeRecords', [{ amount: 4210 }]],
  [['退休金 4200', '退休金 4210 不是4200'], 'financeRecords', [{ amount: 4210 }]],
  [['打车28', '打车那笔是昨天的'], 'financeRecords', [{ amount: 28, date: '2026-03-11' }]],
]

const NOTES: Row[] = [
  ['车停在 B2，柱子 17', 'financeRecords', []],
  ['记住我对花生过敏', 'memories', [{ content: '我对花生过敏' }]],
  [['每天晚上九点提醒我吃药', '算了'], 'proposals', [{ status: 'rejected', isOvertaken: true }]],
  [['记住', '算了'], 'memories', []],
  ['忘掉我对花生过敏', 'memories', []],
  ['把家人群改名叫一家人', 'assistantSettings', []],
  ['我老公不叫大伟，叫阿伟', 'assistantSettings', []],
  ['帮我连上飞书，密码是 a1b2c3', 'memories', []],
  ['登录一下微信，密码 a1b2c3', 'memories', []],
  ['红烧肉 冰糖放二十克 小火四十五分钟', 'messages', [{}, { source: 'daily_note' }, {}]],
  ['记一下 楼下的桂花开了', 'messages', [{}, { source: 'daily_note', content: '楼下的桂花开了' }, {}]],
  ['记一下，作业写完了', 'messages', [{}, { source: 'daily_note', content: '作业写完了' }, {}]],
  ['记下来了吗', 'messages', [{}, {}]],
  ['记下来，外公讲了当兵的事', 'messages', [{}, { source: 'daily_note', content: '外公讲了当兵的事' }, {}]],
  [
    '帮我打个电话给老王，记一下他的号码是13812345678',
    'memories',
    [{ content: expect.stringContaining('13812345678') }],
  ],
  [['把刚才这套流程存成我的技能', '先列大纲，再写初稿', '写文章时'], 'userSkills', [{ name: '先列大纲' }]],
  ['写日记：和同学吃火锅，花了80', 'diaries', [{ content: '和同学吃火锅，花了80' }]],
  [['今天有什么安排', '写日记', '和同学吃火锅'], 'diaries', [{ content: '和同学吃火锅' }]],
  [
    '昨天的日记帮我补一篇：和同学吃火锅',
    'diaries',
    [{ content: '和同学吃火锅', date: expect.stringMatching('2026-03-11') }],
  ],
  [['写日记：和同学吃火锅', '给我看看今天的日记'], 'diaries', [{ content: '和同学吃火锅' }]],
  [['写日记：今天去了公园', '日记改一下，公园改成海边'], 'diaries', [{ content: '今天去了公园' }]],
  [['写日记', '每天都这么忙，累'], 'diaries', [{ content: '每天都这么忙，累' }]],
  ['看了这篇日记，你觉得我怎么样？', 'diaries', []],
  ['根据这篇日记，明天可以做一件什么小事？', 'diaries', []],
  [['写日记', '明天三点提醒我开会'], 'todos', [{ title: '开会', time: '15:00' }]],
  [['换个称呼', '午饭 26'], 'financeRecords', [{ amount: 26, description: '午饭' }]],
  [['把这周的日记写成一页周报', '帮我做一个春游清单'], 'habits', []],
  [['风把帽子吹跑了', '把这个写进日记吧'], 'diaries', [{ content: '风把帽子吹跑了' }]],
]

/**
 * Builds the expected entry of a focus timer action. Fields that aren't passed in `more` aren't
 * compared, so focus('start') accepts any number of minutes.
 */
const focus = (action: string, more = {}) => ({ name: 'control_app_focus', action, ...more })
/**
 * Actions on the device, and settings of the app. In the first row, four messages leave three
 * entries: 放点雨声 adds none, but it makes the sound the latest thing started, so the second 暂停
 * pauses the audio and not the timer. 专注一个半小时 is 90 minutes. 撤销换肤 takes back one step: after green
 * and then light, the palette is 'forest' again.
 */
const ON_DEVICE: Row[] = [
  [
    ['专注一个半小时', '暂停', '放点雨声', '暂停'],
    'device',
    [focus('start', { minutes: 90 }), focus('pause'), { name: 'control_app_audio', action: 'pause' }],
  ],
  [['专注 20 分钟', '暂停专注', '继续专注'], 'device', [focus('start'), focus('pause'), focus('resume')]],
  [['专注 20 分钟', '音乐暂停一下'], 'device', [focus('start'), { name: 'control_app_audio', action: 'pause' }]],
  [['番茄钟暂停', '继续专注'], 'device', [focus('pause'), focus('resume')]],
  ['取消番茄钟', 'device', [focus('stop')]],
  [['提醒我取快递', '开始专注「取快递」'], 'device', [{ name: 'start_app_todo_focus' }]],
  [['说慢一点', '语速恢复正常'], 'device', [{ speechRate: -20 }, { speechRate: 0 }]],
  ['把记忆放到第三个', 'navLayout', [{ layout: { primary: ['assistant', 'goals', 'memory', 'star', 'custom'] } }]],
  [['换成绿色的主题', '换成浅色', '撤销换肤'], 'appearance', [{ theme: { palette: 'forest' } }]],
  [['换成深色', '关闭深色模式'], 'appearance', [{ theme: { palette: 'light' } }]],
]

/** Stories and questions that contain the words of a request, but ask for nothing. */
const NO_REQUESTS: Row[] = [
  '我昨天三点才睡',
  '提醒我一下，你是谁来着',
  '谢谢你提醒我开会',
  '老板提醒我交报告了',
  '你怎么没提醒我开会',
  '妈妈每天提醒我早点睡',
  '你好，我是老郑，今年63岁，刚退休。',
  '三年定期，年利率1.9%，5000元到期利息是多少？',
  '以前在厂里上班，一个月工资才三十六块钱，吃顿馆子花了两块都心疼。',
  '刚同事说她花了三千块买了个包，我惊了',
].flatMap((said) => ['todos', 'proposals', 'habits', 'financeRecords'].map((table): Row => [said, table, []]))

// Runs each row as a test of its own, titled with its messages and its table. A row checks one
// table, so a conversation that affects two of them needs two rows.
test.each([...TODOS, ...RECURRING, ...GOALS_AND_HABITS, ...MONEY, ...NOTES, ...ON_DEVICE, ...NO_REQUESTS])(
  '%s → %s',
  async (said, table, stands) => {
    // A new server for every row keeps rows independent of each other and of their order.
    const { say, records } = await start()
    // `flat` turns both a single message and a list into a list. The messages are sent strictly in
    // turn, because a later one may refer to the answer to an earlier one.
    for (const words of [said].flat()) await say(words)
    // toMatchObject compares only the fields that a row names, but the number and order of the
    // records must match. So `{}` stands for a record whose content doesn't matter, and `[]`
    // requires that there is none.
    expect(records(table)).toMatchObject(stands)
  },
)

test('an edited request changes the record that it has created', async () => {
  const { server, user, say, records } = await start()
  await say('明天三点提醒我取快递')
  // The first entry is the user's request; the reply comes after it.
  const [message] = records('messages')
  server.world.records.table('messages').update(message as never, { content: '明天四点提醒我取快递' })
  // `skipUserMessage` marks the request as one that is already stored. The value is a string
  // because it travels in the query.
  await say('明天四点提醒我取快递', { skipUserMessage: 'true' })
  expect(records('todos')).toMatchObject([{ title: '取快递', time: '16:00' }])
  expect(todosOf(server.world).all(user.id)).toHaveLength(1)
})

// 洗头 50 answers the question that 记一笔 raises. Sent again, it must be read in the same way and
// confirm 50 元 once more, without booking a second expense.
test('an answer that is sent again still belongs to its question', async () => {
  const { say, records } = await start()
  await say('记一笔')
  await say('洗头 50')
  await say('洗头 50', { skipUserMessage: 'true' })
  expect(records('financeRecords')).toHaveLength(1)
  expect(records('messages').at(-1)).toMatchObject({ content: expect.stringContaining('50 元') })
})

// The last row guards against a false match: 叫上 starts like 叫我 but asks to bring someone along, so
// the name given before has to stay.
test.each([
  [['我叫林小雨，叫我小雨就行'], '小雨'],
  [['我姓沈', '沈老师'], '沈老师'],
  [['我是王老师', '叫上阿杰'], '王老师'],
])('%j → 小汐 knows that the user is called %s', async (said, name) => {
  const { say } = await start()
  for (const words of said) await say(words)
  // Asks in the chat instead of reading a setting, so it covers both remembering the name and
  // using it in an answer.
  expect((await say('我叫什么名字')).text).toContain(name)
})

test('questions about plans are answered from the records', async () => {
  const { server, user, say } = await start()
  for (const [title, date, time] of [
    ['交报告', '2026-03-12', '16:00'],
    ['牙医', '2026-03-10', null],
    ['看展', '2026-03-13', null],
  ] as const)
    todosOf(server.world).insert(user.id, newTodo({ title, date, time }, null))
  // `[^]*` also spans line breaks, so the pattern checks the order: today's appointment comes
  // before the overdue 牙医.
  expect((await say('今天有什么安排')).text).toMatch(/16:00 「交报告」[^]*「牙医」/)
  // 明天呢 names no subject. It is understood as a repetition of the question before it, so it has to
  // follow directly.
  expect((await say('明天呢')).text).toContain('看展')
  expect((await say('看展是哪天')).text).toBe('明天，「看展」。')
  await say('交报告提前一小时提醒我')
  expect((await say('交报告是几点')).text).toBe('今天 16:00，「交报告」。')
  expect((await say('待办都有啥')).text).toMatch(/「牙医」[^]*「交报告」[^]*「看展」/)
  // Inserted directly, because a request in the chat would only create a proposal that waits for
  // consent.
  addScheduledTask(server.world, user.id, { title: '吃药', time: '08:00' })
  expect((await say('我有哪些定时任务')).text).toContain('「吃药」，每天 08:00')
  expect((await say('今天周几')).text).toBe('今天是3月12日（周四）。')
  // The answer repeats the user's own words for the day, 下周一, and adds the date: the Monday after
  // Thursday the 12th is the 16th.
  expect((await say('下周一是几号')).text).toBe('下周一是3月16日（周一）。')
  // 牙医 was planned for 10 March but is ticked off today. The next question expects it under today,
  // so the day of completion counts and not the planned one.
  await say('牙医看完了')
  expect((await say('今天完成了哪些事')).text).toBe('今天勾掉的有 1 件事：\n\n- 「牙医」')
})

test('a reminder that is moved to where it already is gets a confirmation, not a question', async () => {
  const { say } = await start()
  await say('明天三点提醒我取快递')
  expect((await say('把取快递改到明天')).text).toContain('改到明天 15:00')
})

test.each([
  ['下午五点提醒我买菜', [{ time: null }, { title: '买菜', date: TODAY, time: '17:00' }]],
  ['把买菜改到下午五点', [{ title: '买菜', date: TODAY, time: '17:00' }]],
  ['买菜推迟一天', [{ title: '买菜', date: TOMORROW, time: null }]],
])('if a todo is overdue, %s counts from today, not from the past day', async (said, stands) => {
  const { server, user, say, records } = await start()
  // The chat can't create this record, since plansIn drops plans for a past day. It has to be
  // inserted.
  todosOf(server.world).insert(user.id, newTodo({ title: '买菜', date: '2026-03-10', time: null }, null))
  await say(said)
  expect(records('todos')).toMatchObject(stands)
})

// Half an hour after 11:00 would be 11:30, which is over at 12:00. So the delay is added to the
// current time, which gives 12:30.
test('a reminder that came an hour ago and is delayed by half an hour comes half an hour from now', async () => {
  const { say, records } = await start()
  await say('十一点提醒我吃药')
  vi.setSystemTime(new Date(2026, 2, 12, 12, 0))
  await say('推迟半小时')
  expect(records('todos')).toMatchObject([{ date: TODAY, time: '12:30' }])
})

test.each([
  [['中午提醒我吃药'], TOMORROW, '12:00'],
  [['晚上十点提醒我吃药', '改到早上八点'], TOMORROW, '08:00'],
  [['下午两点半提醒我吃药', '提前一小时'], TODAY, '13:30'],
])('%j at 14:00 → a reminder on %s at %s', async (said, date, time) => {
  // Set before `start`, so that the sign-in and all messages happen at 14:00 and not at the 10:00
  // from beforeEach.
  vi.setSystemTime(new Date(2026, 2, 12, 14, 0))
  const { say, records } = await start()
  for (const words of said) await say(words)
  expect(records('todos')).toMatchObject([{ title: '吃药', date, time }])
})

test('a todo of today does not get a time that is already over: the reminder is for tomorrow', async () => {
  vi.setSystemTime(new Date(2026, 2, 12, 18, 0))
  const { say, records } = await start()
  await say('提醒我买菜')
  await say('下午五点提醒我买菜')
  expect(records('todos')).toMatchObject([
    { date: TODAY, time: null },
    { title: '买菜', date: TOMORROW, time: '17:00' },
  ])
})

test('小汐 names the end date of a new goal and, when asked, the days left', async () => {
  const { say } = await start()
  // The anchors cover the whole reply, and `[^。]*` can't cross a full stop, so the title and the
  // end date must stand in one single sentence.
  expect((await say('定个目标：三个月读完 12 本书')).text).toMatch(
    /^目标定好了：「读完 12 本书」，[^。]*6月12日[^。]*。$/,
  )
  // From 12 March to 12 June are 92 days. The expected 93 counts today as well as the last day.
  expect((await say('读书目标进展怎么样了')).text).toContain('还剩 93 天')
})

test('a jotting is saved with a source of its own, not as a chat message, and the diary is written from it', async () => {
  const { server, say, records } = await start()
  server.world.pace = 0
  await say('记一下：楼下的桂花开了')
  expect(records('messages')).toMatchObject([{}, { source: 'daily_note', content: '楼下的桂花开了' }, {}])
  expect((await say('今天的随记有哪些')).text).toContain('楼下的桂花开了')
  await say('帮我整理今天的日记')
  // The diary may be stored after the reply has ended, so the check is repeated until it passes.
  // The entry ends with a full stop that the jotting doesn't have.
  await vi.waitFor(() => expect(records('diaries')).toMatchObject([{ content: '楼下的桂花开了。' }]))
})

// Both wordings must pick the jotting of the 12th and leave out the one written on the 13th.
test.each(['把昨天的随记整理成日记', '帮我整理昨天的日记'])(
  '%s turns the jottings of that day into its diary',
  async (words) => {
    const { server, say, records } = await start()
    server.world.pace = 0
    await say('记一下：楼下的桂花开了')
    // Moves on to the next day, so the first jotting now belongs to 昨天 and the second one to 今天.
    vi.setSystemTime(new Date(2026, 2, 13, 10, 0))
    await say('记一下：今天下雨了')
    await say(words)
    await vi.waitFor(() => expect(records('diaries')).toMatchObject([{ content: '楼下的桂花开了。' }]))
  },
)

test('a missed appointment is listed once, without its reminder', async () => {
  const { say } = await start()
  await say('下午四点去琴行，提前15分钟叫我')
  vi.setSystemTime(new Date(2026, 2, 13, 10, 0))
  expect((await say('今天有什么安排')).text).toContain('之前留下的：「去琴行」。')
})

test('a question about a past day is answered from the diary, not from the plans', async () => {
  const { say } = await start()
  await say('昨天的日记帮我补一篇：去爬山，看到了云海')
  expect((await say('昨天我都干嘛了')).text).toContain('云海')
})

// In the first row 小汐 has asked for the time of the daily reminder, and 晚上八点 must still answer
// that question although another message came in between.
test.each([
  ['每天提醒我吃药', '晚上八点', 'proposals', { operations: [{ payload: { title: '吃药', time: '20:00' } }] }],
  // 小汐 hasn't asked anything here, so 改到晚上八点 refers to the reminder, and moves its todo.
  ['今天好累', '改到晚上八点', 'todos', { title: '取快递', time: '20:00' }],
])('%s, then a reminder comes, then %s', async (asked, answer, table, stands) => {
  const { server, user, say, records } = await start()
  todosOf(server.world).insert(user.id, newTodo({ title: '取快递', date: TODAY, time: '10:00' }, null))
  await say(asked)
  const reminder = { content: '到时间了：「取快递」', noticeType: 'todo_reminder' }
  addMessage(server.world, user.id, { role: 'assistant', ...reminder })
  await say(answer)
  expect(records(table)).toMatchObject([stands])
})

test('看看这张晚霞 with a photo is not taken for a question about plans, but a clear request is carried out', async () => {
  const { server, user, say, records } = await start()
  const photo = { filename: '晚霞.jpg', size: 4, mimeType: 'image/jpeg', type: 'image' } as const
  const { id } = mediaOf(server.world).insert(user.id, photo)
  // Query values are strings, so the flag is written as 'true' and the list of file ids as JSON.
  const withPhoto = { hasImage: 'true', imageFileIds: JSON.stringify([id]) }
  expect((await say('看看这张晚霞', withPhoto)).text).toContain('还不懂')
  await say('午饭 26', withPhoto)
  expect(records('financeRecords')).toMatchObject([{ amount: 26 }])
})

test('a choice still works after other messages', async () => {
  const { say, records } = await start()
  await say('今天交房租')
  await say('午饭 26')
  await say('放进待办')
  await say('放进待办')
  expect(records('todos')).toMatchObject([{ title: '交房租', date: TODAY }])
})

test('expenses are added up, and "上个月呢" repeats the question for another period', async () => {
  const { say } = await start()
  await say('昨天打车花了 32 块')
  await say('午饭 26')
  // 32 for the taxi and 26 for lunch make 58. Yesterday's expense counts, because it falls in the
  // same month.
  expect((await say('这个月花了多少')).text).toMatch(/58 元[^]*交通 32 元/)
  expect((await say('昨天呢')).text).toContain('32 元')
  expect((await say('吃饭花了多少')).text).toContain('26 元')
  // The question before this one was about food, so its category carries over to the new period:
  // the answer speaks of 餐饮, not of expenses in general.
  expect((await say('上个月呢')).text).toContain('没有记过「餐饮」')
})

test('小汐 introduces itself with the name that the user has given it', async () => {
  const { server, user, say } = await start()
  // Changes the setting directly, since the chat only refers to the settings when it is asked for
  // a new name, as the next test shows.
  assistantSettingsOf(server.world).change(user.id, { name: '小满' })
  expect((await say('你叫什么名字')).text).toContain('我是小满')
})

test('a new name for 小汐 becomes neither the name of the user nor that of a todo', async () => {
  const { say, records } = await start()
  await say('明天三点取快递')
  for (const words of ['以后你就叫团团吧', '把你名字改成大白', '以后我叫你阿星'])
    expect((await say(words)).text).toContain('管家设置')
  expect([records('todos'), records('assistantSettings')]).toMatchObject([[{ title: '取快递' }], []])
})

// All ten messages belong to one conversation, in which 嗯 and 睡不着 come up four times each, so
// their answers have to vary.
test('no answer is repeated word for word', async () => {
  const { say } = await start()
  const said: string[] = []
  for (const words of [
    '嗯',
    '睡不着',
    '楼下新开了家面馆',
    '嗯',
    '睡不着',
    '嗯',
    '门口在修路',
    '睡不着',
    '嗯',
    '睡不着',
  ])
    said.push((await say(words)).text)
  // A Set keeps equal strings once, so its size is ten only if no two replies are the same.
  expect(new Set(said).size).toBe(said.length)
})

// These prompts are full of words such as 待办, 打卡 and 习惯. The examples that the help handler offers
// are imported, so an example added there is covered here as well.
test.each([
  '请帮我回顾最近的定时任务执行记录，整理失败或待我确认的事项。',
  '请看看我的逾期待办，帮我分出今天要做、可以顺延和可以取消的事项，先给我一份排期建议。',
  '请结合我最近一周的打卡记录，找出容易漏掉的时段，帮我把习惯调整到更容易坚持的版本。',
  '我想养成一个小习惯。请帮我定一个容易坚持的触发时机和最低完成标准，定好后直接帮我建成打卡卡片，不用再问我。习惯是：',
  ...EXAMPLE_REQUESTS,
])('an example prompt of the app creates no record: %s', async (idea) => {
  const { say, records } = await start()
  await say(idea)
  // Three tables are compared at once, so a failure shows which kind of record has been created by
  // mistake.
  expect([records('todos'), records('habits'), records('financeRecords')]).toEqual([[], [], []])
})
