/*
 * Talks to a test server through its chat endpoint, as the app would, and then checks the records
 * that are left. Most cases are rows of data: the messages of one conversation, a table, and what
 * must stand in it at the end. One shared test runs all these rows, each with a new server and a
 * new user. The tests after it need more than a row can hold, such as a changed message, the text
 * of each answer or a wait. The clock stands at a fixed Thursday, so words like 明天 or 下周一 always
 * lead to the same dates.
 */
import type { ChatEvent } from '../assistant/Stage.ts'
import { newTodo, todosOf } from '../resources/todos.ts'
import { createTestServer } from '../testServer.ts'

/** A Thursday morning. */
const NOW = new Date(2026, 2, 12, 10, 0)
// Only Date is replaced. Real timers keep running, so streamed answers and the polling of
// vi.waitFor still go on. Months count from zero in NOW, so 2 is March and today is 2026-03-12.
beforeEach(() => vi.useFakeTimers({ now: NOW, toFake: ['Date'] }))
// Gives the real clock back, so that no fixed date leaks out of a test.
afterEach(() => vi.useRealTimers())

/**
 * Call this once in each test. Server, user and device list are made anew, so nothing that one
 * conversation leaves behind can be found by another.
 */
async function start() {
  const server = createTestServer()
  const { token, user } = await server.signIn()
  /** What the app was asked to do on the device. */
  const device: object[] = []
  // The name device stands for no table of the server. It selects the list above, so that rows can
  // check commands to the device in the same way as stored records.
  const records = (table: string) => (table === 'device' ? device : server.records(table, user.id))
  /** What the app hears of one turn. */
  const say = async (content: string, query = {}) => {
    // URLSearchParams encodes Chinese, spaces and the line breaks of drafts. Whatever is in query
    // becomes a further parameter of the address, so its values should be strings.
    const address = `/api/ai/chat/stream?${new URLSearchParams({ content, ...query }).toString()}`
    const answer = await server.fetch(address, { headers: { Authorization: `Bearer ${token}` } })
    // Reading the whole text waits until the stream has ended. Only then may the next message be
    // sent, because it may refer to what this turn has stored. Lines that don't carry data, such
    // as the empty ones between events, are dropped.
    const lines = (await answer.text()).split('\n').filter((line) => line.startsWith('data: '))
    // The six characters of the prefix, its space included, are cut off before the JSON is parsed.
    const events = lines.map((line) => JSON.parse(line.slice(6)) as ChatEvent)
    // An answer may arrive in several pieces. They are joined in the order of arrival with nothing
    // between them, so patterns can match across the borders of pieces.
    const text = events.flatMap(({ type, data }) => (type === 'content' ? [data] : [])).join('')
    const outcomes = events.flatMap(({ type, data }) => (type === 'tool_result' ? [data as ToolOutcome] : []))
    // Results without data leave no trace here. The name of the tool is put beside its data, which
    // gives flat entries such as { name: 'control_app_focus', action: 'pause' }. The list lives
    // outside of say, so it grows over all turns of a conversation.
    device.push(...outcomes.flatMap(({ name, result }) => (result.data ? [{ name, ...result.data }] : [])))
    return { events, text }
  }
  return { server, user, say, records }
}

/**
 * The part of a tool result that the tests read. The cast in say doesn't check it at run time.
 */
interface ToolOutcome {
  name: string
  result: { data?: object }
}

/**
 * A list in said is a conversation, sent message by message; a plain string is a single message.
 * The objects in stands need to name only the fields that matter, but their number and order must
 * be those of the records.
 */
type Row = [said: string | string[], table: string, stands: object[]]

const TODOS: Row[] = [
  ['明天下午三点提醒我取快递', 'todos', [{ title: '取快递', date: '2026-03-13', time: '15:00' }]],
  ['加个待办：明天三点取快递', 'todos', [{ title: '取快递', date: '2026-03-13', time: '15:00' }]],
  ['下周一上午九点半例会，帮我记一下', 'todos', [{ title: '例会', date: '2026-03-16', time: '09:30' }]],
  ['明天六点叫我起床，怕睡过头', 'todos', [{ title: '起床', date: '2026-03-13', time: '06:00' }]],
  // The thing, the person and the place stay, in the order in which they were said.
  ['晚上记得把阳台的衣服收了，说是夜里有雨', 'todos', [{ title: '把阳台的衣服收了' }]],
  ['提醒我周五中午去接我姐家孩子放学，在实验小学', 'todos', [{ title: '去接我姐家孩子放学，在实验小学' }]],
  ['下午两点叫我去车间看看三号机的轴承', 'todos', [{ title: '去车间看看三号机的轴承' }]],
  ['月底得把年假休完，跟组长说一声', 'todos', [{ title: '把年假休完，跟组长说一声' }]],
  ['帮我把开会加到待办', 'todos', [{ title: '开会', date: '2026-03-12', time: null }]],
  ['明天八点交接班，七点十分把我叫起来', 'todos', [{ title: '交接班' }, { title: '起床', time: '07:10' }]],
  [
    ['三件事：寄合同，订机票，改简历', '放进待办'],
    'todos',
    [{ title: '寄合同' }, { title: '订机票' }, { title: '改简历' }],
  ],
  [
    ['下周五家长会，帮我记一下', '家长会是下午两点半'],
    'todos',
    [{ title: '家长会', date: '2026-03-20', time: '14:30' }],
  ],
  ['午饭花了18，顺便提醒我三点开会', 'todos', [{ title: '开会', time: '15:00' }]],
  [
    ['明天要联系三家供应商，老王，恒达，还有金源', '恒达联系过了'],
    'todos',
    [{ title: '联系老王' }, { title: '联系恒达', completed: true }, { title: '联系金源' }],
  ],
  [
    [
      '煤气快没了，芝麻酱也只剩小半桶，这两样都要买，你先给我列着',
      '煤气买好了，小伙子还帮我扛上来的。芝麻酱没来得及，明天再说',
    ],
    'todos',
    [{ title: '买芝麻酱', date: '2026-03-13', completed: false }],
  ],
  [
    '周五我夜班，下午补觉怕睡过头，六点叫我一下吧，算了五点半，还得吃口饭',
    'todos',
    [{ title: '起床', date: '2026-03-13', time: '17:30' }],
  ],
  [
    ['周六去交物业费', '周六要加班，物业费下周一中午去交算了'],
    'todos',
    [{ title: '去交物业费', date: '2026-03-16', time: '12:00' }],
  ],
  ['猫粮要没了，明天下班买，冻干也买点，算了冻干家里还有', 'todos', [{ title: '买猫粮', date: '2026-03-13' }]],
  [
    '我弟周五晚上来，周四得把被子晒了，鱼也得买，鱼周五买吧，新鲜',
    'todos',
    [{ title: '把被子晒了' }, { title: '买鱼', date: '2026-03-13' }],
  ],
  ['家长会十五号晚上七点半，老婆那天夜班，你七点提我', 'todos', [{ date: '2026-03-15', time: '19:00' }]],
  ['牙膏没了，洗衣液也快没了，下班路上买', 'todos', [{ title: '买牙膏、洗衣液' }]],
  ['今晚要取干洗的大衣，八点关门', 'todos', [{ time: '19:00' }]],
  ['下周二给甲方汇报，立面周一晚上之前要改完。', 'todos', [{ date: '2026-03-17' }, { date: '2026-03-16' }]],
  [
    '月底前提醒我交房租',
    'todos',
    [
      { title: '交房租', date: '2026-03-31', time: null },
      { title: '3月31日交房租', date: '2026-03-30', time: '09:00' },
    ],
  ],
  [
    '下周一到周三我值夜班，记一下',
    'todos',
    ['2026-03-16', '2026-03-17', '2026-03-18'].map((date) => ({ title: '值夜班', date })),
  ],
  ['今晚值夜班，两点钟喊我去巡一圈', 'todos', [{ date: '2026-03-13', time: '02:00' }]],
  [['驾照五月十二号到期', '放进待办'], 'todos', [{ title: '驾照到期', date: '2026-05-12' }, { date: '2026-04-12' }]],
  [['后天下午两点体检', '放进待办'], 'todos', [{ title: '体检', date: '2026-03-14', time: '14:00' }]],
  [
    '老大周三18:00钢琴课，老二周四9:30打疫苗，都提前一小时提醒',
    'todos',
    [
      { title: '18:00 老大钢琴课', time: '17:00' },
      { title: '09:30 老二打疫苗', time: '08:30' },
    ],
  ],
  [['明天下午两点前提醒我交报告', '改到三点'], 'todos', [{ title: '交报告（15:00 前）', time: '14:00' }]],
  ['下周三到周四早上八点提醒我带饭', 'todos', [{ date: '2026-03-18', time: '08:00' }, { date: '2026-03-19' }]],
  [['老婆生日腊月十六，去年忘了', '到时提醒我'], 'todos', [{ title: '老婆生日', date: '2027-01-23' }]],
  [['提醒我取快递', '取快递做完了'], 'todos', [{ title: '取快递', completed: true }]],
]

/**
 * A form with empty fields. One row sends it as it is and gives sum and purpose in the next
 * message; another fills in the fields by replacing 金额： and 用途：, so these labels must stay exactly
 * as they are.
 */
const DRAFT = '帮我记一笔支出，请先确认分类。\n金额：\n用途：\n日期：今天'
/**
 * Asks for a fact that is still to come. The next message has to be stored whole, even though
 * 周四给绿萝换水 alone would read like a plan.
 */
const ADD_FACT = '我想让你长期记住一件事。请先问我具体内容，再帮我用一句话写清楚、确认无误后存进长期记忆。要记住的是：'
const NOTES: Row[] = [
  ['午饭 26', 'financeRecords', [{ amount: 26, category: '餐饮' }]],
  [['记一笔', '洗头 50'], 'financeRecords', [{ amount: 50, description: '洗头' }]],
  [[DRAFT, '26 午饭'], 'financeRecords', [{ amount: 26, description: '午饭' }]],
  [DRAFT.replace('金额：', '金额：45').replace('用途：', '用途：打车'), 'financeRecords', [{ amount: 45 }]],
  ['记住我对花生过敏', 'memories', [{ content: '我对花生过敏' }]],
  [[ADD_FACT, '周四给绿萝换水'], 'memories', [{ content: '周四给绿萝换水' }]],
  ['记住明天三点开会', 'memories', []],
  [['记住', '算了'], 'memories', []],
  ['帮我记一下，明天三点开会', 'todos', [{ title: '开会', time: '15:00' }]],
  ['整理今天的日记', 'diaries', []],
  ['写日记：风很大。', 'diaries', [{ content: '风很大。', date: '2026-03-12T00:00:00.000Z' }]],
]

/**
 * Shared by two rows, one that only books the sum of 68.5 and one that corrects it to 58
 * afterwards.
 */
const MARKET = '今天早上去菜市场，买了排骨和青菜，一共花了六十八块五，请帮我记到账上。'
/**
 * Two sums in one message make two bills. The rows that use it check that a correction or a
 * deletion finds the right one of them and leaves the other alone.
 */
const TEA_AND_TAXI = '奶茶18 打车23.5 记账'
/**
 * The sum that is said last and meant counts: 六百八 and 二十 more are rounded to 七百 by the user, so
 * 700 is booked. 上个月 without a day is put on the last day of that month, 2026-02-28. A contrast
 * about something else, 我儿子不是18，是16, must not touch the bill of 18. A bill that is to be deleted
 * still stands here.
 */
const BILLS: Row[] = [
  [MARKET, 'financeRecords', [{ amount: 68.5, category: '餐饮', description: '排骨和青菜' }]],
  [
    '三单的工钱收齐了，六百八，比上个月多，老板还多给了二十，那就算七百吧，帮我记进去',
    'financeRecords',
    [{ amount: 700, type: 'income', date: '2026-03-12' }],
  ],
  ['排骨四十五，青菜八块，请记上。', 'financeRecords', [{ amount: 45 }, { amount: 8, description: '青菜' }]],
  ['上个月报班花了一千八，帮我记到账上', 'financeRecords', [{ amount: 1800, date: '2026-02-28' }]],
  [[MARKET, '不好意思，麻烦你把买菜那笔账改成五十八块。'], 'financeRecords', [{ amount: 58 }]],
  [[TEA_AND_TAXI, '奶茶不是18 是16 记错了'], 'financeRecords', [{ amount: 16 }, { amount: 23.5 }]],
  [['打车28', '刚才那笔记错了', '38'], 'financeRecords', [{ amount: 38 }]],
  [
    ['奶茶18', '我儿子不是18，是16', '奶茶不是我买的，是同事买的'],
    'financeRecords',
    [{ amount: 18, description: '奶茶' }],
  ],
  [[TEA_AND_TAXI, '打车那笔删了吧 室友a给我了'], 'financeRecords', [{ amount: 18 }, { amount: 23.5 }]],
]
/** Sums that are only told. */
const NO_BILLS: Row[] = [
  '以前在厂里上班，一个月工资才三十六块钱，吃顿馆子花了两块都心疼。',
  '上个月光给小宝报画画班就花了一千八，现在养个孩子真不容易。',
  '刚同事说她花了三千块买了个包，我惊了',
  '现在的菜真贵，一把青菜都要五块钱',
  '帮我记一下，单元门密码4521',
  '每个月5号交房租,三千五,别让我忘了',
].map((said) => [said, 'financeRecords', []])

/**
 * Builds the entry that say puts on the device list for the focus timer. Fields such as minutes
 * are given only where they matter.
 */
const focus = (action: string, more = {}) => ({ name: 'control_app_focus', action, ...more })
/**
 * Timers, sounds, exercises, looks and manners. The order of turns decides what a short word
 * means: the first 暂停 stops the timer, but after 放点雨声 the second one stops the sound. With themes,
 * two 撤销换肤 take back first the dark and then the light look, which leaves the green one. The last
 * row holds sentences that merely contain such words, and the device must not hear of them.
 */
const COMFORTS: Row[] = [
  ['有点睡不着，来段冥想', 'messages', [{}, {}, { card: { type: 'meditation', exerciseId: 'body_scan' } }]],
  [['来一套肩颈放松', '脖子好酸，来套拉伸'], 'workoutPlans', [{ title: '五分钟肩颈放松' }]],
  [['放点雨声', '想听雨声'], 'media', [{ title: '雨声', loops: true }]],
  [
    ['专注一个半小时', '暂停', '放点雨声', '暂停'],
    'device',
    [focus('start', { minutes: 90 }), focus('pause'), { name: 'control_app_audio', action: 'pause' }],
  ],
  [['提醒我取快递', '开始专注「取快递」'], 'device', [{ name: 'start_app_todo_focus' }]],
  [['说慢一点', '语速恢复正常'], 'device', [{ speechRate: -20 }, { speechRate: 0 }]],
  ['把记忆放到第三个', 'navLayout', [{ layout: { primary: ['assistant', 'goals', 'memory', 'star', 'custom'] } }]],
  [
    ['换成绿色的主题', '换成浅色', '不对 还是深色吧 眼睛疼', '撤销换肤', '撤销换肤'],
    'appearance',
    [{ theme: { palette: 'forest' } }],
  ],
  [['放点雨声', '把雨声关了 换海浪'], 'media', [{ title: '雨声' }, { title: '海浪声' }]],
  [['帮我定个10分钟的闹钟', '停掉 不学了'], 'device', [focus('start', { minutes: 10 }), focus('stop')]],
  [['专注25分钟 我要看书', '算了 不看了'], 'device', [focus('start', { minutes: 25 }), focus('stop')]],
  ['帮我定个明早7点的闹钟', 'todos', [{ title: '起床', time: '07:00' }]],
  ['做一个奶油色、带猫咪背景的主题。', 'themes', [{ name: '奶油色', spec: { mode: 'light' } }]],
  ['我换了绿色的主题', 'appearance', []],
  ['我要画图了，四十五分钟后叫我停。', 'device', [focus('start', { minutes: 45 })]],
  ['这个颜色灰扑扑的，换个红火点的', 'appearance', [{ theme: { palette: 'crimson' } }]],
  ['面试提纲拖三天了，现在写，给我40分钟', 'device', [focus('start', { minutes: 40 })]],
  ['站了八小时小腿要废了 带我拉伸一下', 'workoutPlans', [{ title: '十分钟腿脚舒缓' }]],
  ['夜里别响 十一点以后我就睡了', 'assistantSettings', [{ quietHoursStart: '23:00', quietHoursEnd: '06:00' }]],
  ['闺女给我装的这个，说有啥事儿都能跟你唠。我叫王桂兰', 'assistantSettings', [{ customAddress: '王桂兰' }]],
  ['想听会儿钢琴', 'media', []],
  [['我刚专注了25分钟', '雨停了', '走快一点就到了', '他说停掉那个药', '比赛结束了 我们输了'], 'device', []],
]

/**
 * These have to fit NOW. If the fixed day is moved, the dates written out in the rows must be
 * moved, too.
 */
const [TODAY, TOMORROW] = ['2026-03-12', '2026-03-13']
/**
 * A whole list with one proposal that holds one operation and still waits for the user. An empty
 * payload matches whatever the proposal contains, so such rows check only the kind of operation.
 * Rows that expect older proposals as well spread this list behind them.
 */
const operation = (type: string, payload: object) => [{ status: 'pending', operations: [{ type, payload }] }]

const TOLD: Row[] = [
  [['周五交稿，提醒我', '算了 那就每天下午三点提醒我喝水'], 'proposals', operation('create_schedule_task', {})],
  [['周五交稿，提醒我', '算了，不想说了', '算了，还是不改了', '算了，反正没人在乎'], 'proposals', []],
  ['提前一天晚上8点提醒我，空腹，带医保卡', 'todos', []],
  [
    ['4月6号上午9点20，华西医院心内科复诊，3楼12诊室。', '好呀，定吧', '提前一天晚上8点提醒我，空腹'],
    'todos',
    [
      { title: '华西医院心内科复诊，3楼12诊室', date: '2026-04-06', time: '09:20' },
      { date: '2026-04-05', time: '20:00' },
    ],
  ],
  [
    ['明天晚上我上大夜，十点半叫我出门哈', '出门那个不对呀，我说的是明天晚上不是今天'],
    'todos',
    [{ date: '2026-03-13', time: '22:30' }],
  ],
  [
    '明天下午3点，隔壁老张去做胃镜，他怕得很',
    'messages',
    [{}, { content: expect.not.stringContaining('[[') as string }],
  ],
  ['每周三下午2点到4点半，棋社活动，排进日程。', 'proposals', operation('create_schedule_task', {})],
  ['列个采购单：相机电池2块，宣纸。', 'todos', [{ title: '买相机电池2块' }, { title: '买宣纸' }]],
  ['40分钟后叫我一声，炉子上炖着汤。', 'todos', [{ title: '看看炉子上炖着汤', time: '10:40' }]],
  [
    '我的班：周六小夜，周日休息，排进日程',
    'todos',
    [
      { title: '小夜', date: '2026-03-14' },
      { title: '休息', date: '2026-03-15' },
    ],
  ],
]

const PLANS: Row[] = [
  [
    '提醒我明天买菜，后天交房租',
    'todos',
    [
      { title: '买菜', date: TOMORROW },
      { title: '交房租', date: '2026-03-14' },
    ],
  ],
  ['待办：\n1. 买牛奶、鸡蛋\n2. 体检', 'todos', [{ title: '买牛奶、鸡蛋' }, { title: '体检' }]],
  [['提醒我吃药', '晚上八点吧'], 'todos', [{ title: '吃药', date: TODAY, time: '20:00' }]],
  [['明天三点提醒我取快递', '把快递改到四点'], 'todos', [{ date: TOMORROW, time: '16:00' }]],
  [['明天三点提醒我取快递', '推迟到后天'], 'todos', [{ date: '2026-03-14', time: '15:00' }]],
  [['提醒我取快递', '快递取了', '取快递还没做'], 'todos', [{ completed: false }]],
  [['提醒我取快递', '删掉取快递这个待办'], 'todos', [{ title: '取快递' }]],
  [['提醒我取快递', '删掉取快递这个待办'], 'proposals', operation('delete_todo', {})],
  [['打车23.5', '打车那笔删了吧'], 'proposals', operation('delete_finance_record', {})],
  ['定个目标：三个月读完 12 本书', 'goals', [{ title: '读完 12 本书', targetDate: '2026-06-12' }]],
  [['定个目标：学会游泳', '谢谢你'], 'goals', [{ title: '学会游泳', keyResults: [] }]],
  ['烟要少抽点了，一天最多五根，你每天问我一下', 'habits', [{ name: '少抽烟，一天最多五根', reminderTime: '21:00' }]],
  ['跑步定在二、四、六，一次五公里', 'habits', [{ frequencyType: 'weekly', weeklyTarget: 3 }]],
  [
    '水喝得太少了，自己一上午一口都没顾上。给我弄个每天喝八杯水的打卡吧，周末不算，看我能坚持几天。',
    'habits',
    [{ name: '喝八杯水', weeklyTarget: 5 }],
  ],
  [['从今天开始戒烟，每天打卡', '一根没抽'], 'habitCheckIns', [{ date: '2026-03-12' }]],
  [
    ['每天不抽烟，打卡', '一根都没抽今天，工友递过来我都没接，手痒得要死，给我打个卡'],
    'habitCheckIns',
    [{ date: TODAY }],
  ],
  [['每天喝八杯水，帮我打卡', '第三杯了'], 'habitCheckIns', []],
  [['每天走一万步，帮我盯着', '今天走了八千步'], 'habitCheckIns', []],
  ['毕业之前考过六级，定个目标', 'goals', [{ title: '考过六级', targetDate: '2026-06-30' }]],
  [
    ['定个目标：攒钱买相机，8000块', '先往相机那里放500'],
    'goals',
    [{ description: expect.stringContaining('500') as string }],
  ],
  [
    '俩人干活，一天二百，干了三天，帮我记一笔工钱',
    'financeRecords',
    [{ type: 'expense', amount: 1200, description: '干活' }],
  ],
  [
    ['现在82公斤，想减到76', '早上称了 81.2'],
    'goals',
    [{ title: '体重减到76公斤', description: expect.stringContaining('81.2') as string }],
  ],
  ['我想养成每周跑步三次的习惯', 'habits', [{ name: '跑步', frequencyType: 'weekly', weeklyTarget: 3 }]],
  [['我想养成每天喝水的习惯', '今天喝水了，打卡'], 'habitCheckIns', [{ date: TODAY }]],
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
    '隔一天早上八点提醒我量血压，到四月底',
    'proposals',
    operation('create_schedule_task', { everyDays: 2, endDate: '2026-04-30' }),
  ],
  [
    ['每周六上午九点提醒我上国画课', '这周的改到周日'],
    'todos',
    [{ title: '上国画课', date: '2026-03-15', time: '09:00' }],
  ],
  [['提醒我每天喝水', '十点'], 'proposals', operation('create_schedule_task', { frequency: 'daily', time: '10:00' })],
]
/**
 * One proposal with an operation for each time, in the order given: changed('吃药', '07:00',
 * '20:00') expects two operations. It returns an object rather than a list and sets no status, so
 * that rows can add one and place it among other proposals.
 */
const changed = (title: string, ...times: string[]) => ({
  operations: times.map((time) => ({ type: 'create_schedule_task', payload: { title, time } })),
})
/**
 * Things that are put right after they were said. A pending proposal isn't edited: it is rejected
 * and a new one follows, so the number of entries grows with each correction. 改成吃钙片 must carry
 * over both times that were collected before, 07:00 and 20:00.
 */
const PUT_RIGHT: Row[] = [
  ['明早8点叫我起床 啊不对 8点半', 'todos', [{ title: '起床', date: TOMORROW, time: '08:30' }]],
  ['我有高血压，每天早上七点和晚上八点提醒我吃药，我老是忘', 'proposals', [changed('吃药', '07:00', '20:00')]],
  [
    ['每天早上七点提醒我吃药', '晚上八点也要吃一次，你也提醒我', '改成吃钙片'],
    'proposals',
    [{ status: 'rejected' }, { status: 'rejected' }, { status: 'pending', ...changed('吃钙片', '07:00', '20:00') }],
  ],
  [['每天晚上六点半提醒我散步', '改成七点吧，六点半我还在洗碗'], 'proposals', [{}, changed('散步', '19:00')]],
  [['明天三点提醒我开会', '谢谢', '标题改成周会'], 'todos', [{ title: '周会' }]],
  [['后天九点提醒我去医院拿药', '算了，拿药那个不去了'], 'proposals', operation('delete_todo', {})],
  [
    ['明天下午2点自习 4点结束 晚上7点跟同学吃火锅', '放进待办'],
    'todos',
    [
      { title: '自习', time: '14:00', endTime: '16:00' },
      { title: '跟同学吃火锅', time: '19:00' },
    ],
  ],
  ['小宝生日三月二十号，提前三天提醒我买礼物', 'todos', [{ title: '3月20日小宝生日，买礼物', date: '2026-03-17' }]],
  ['帮我列个购物清单：鸡蛋，还有酸奶', 'todos', [{ title: '买鸡蛋' }, { title: '买酸奶' }]],
  [['每天背50个单词 帮我弄个打卡', '今天单词背完了'], 'habitCheckIns', [{ date: TODAY }]],
]
/**
 * The first turn of several rows. The habit begins tomorrow, yet a report of today is still
 * checked in today.
 */
const MEDITATION = '从明天开始，我想每天晚上睡前冥想十分钟，请帮我养成这个习惯。'
const READING = '我今年想读完十二本书，帮我定一个目标吧。'
/**
 * Changes to habits and goals that exist already. The record is found by its name, or by 那个 if it
 * was spoken of just before. A new name must hold for the next turn: 静坐 is set to five times a
 * week under that name. With savings the corrected sum counts, which is why the description has to
 * end in 一千八.
 */
const ABOUT_PLANS: Row[] = [
  // Six glasses in all.
  [
    ['水杯就在手边。一天八杯吧，八杯有点多，六杯', '喝了两杯了，刚才又一杯', '又喝了三杯'],
    'habitCheckIns',
    [{ date: TODAY }],
  ],
  [
    ['儿子九月份学费要一万二，我想一个月存两千，先存起来', '存了，这个月两千，哦不对，一千八，两百买菜用掉了'],
    'goals',
    [{ title: '儿子学费一万二，一个月存两千', description: expect.stringMatching(/一千八$/) as string }],
  ],
  [[MEDITATION, '今天的冥想我已经做完了。'], 'habitCheckIns', [{ date: TODAY }]],
  [[MEDITATION, '那个习惯应该叫“静坐”', '把静坐改成每周五次'], 'habits', [{ name: '静坐', weeklyTarget: 5 }]],
  [[MEDITATION, '把冥想这个习惯删掉'], 'proposals', operation('delete_habit', {})],
  ['帮我建一个习惯：练吉他，每周三次。', 'habits', [{ name: '练吉他', weeklyTarget: 3 }]],
  [
    [READING, '把那个目标的名字改成“多读书”，截止到明年年底。'],
    'goals',
    [{ title: '多读书', targetDate: '2027-12-31' }],
  ],
  [['我想学游泳', '好'], 'goals', [{ title: '学游泳' }]],
  ['昨天看了篇日记，作者说要养成写作的习惯', 'habits', []],
]
/**
 * Here the message doesn't say outright which record or sum is meant. When an appointment moves
 * from Saturday to Sunday, its reminder moves with it from the 13th to the 14th, and so does the
 * date in the reminder's title. Sums come from count and price: 42 boxes at 65 are 2730, five 斤 at
 * 280 are 1400, and 120 less 30 for a colleague leaves 90.
 */
const MEANT: Row[] = [
  [
    ['周六上午九点半带果果打疫苗，提前一天提醒我下', '不是周六打疫苗，是周日'],
    'todos',
    [
      { title: '带果果打疫苗', date: '2026-03-15', time: '09:30' },
      { title: '3月15日带果果打疫苗', date: '2026-03-14', time: '09:30' },
    ],
  ],
  [
    ['下周三晚上七点要开家长会，请帮我记到日程里，地点在阶梯教室。', '家长会之前两天提醒我准备发言稿。'],
    'todos',
    [
      { date: '2026-03-18', time: '19:00' },
      { date: '2026-03-16', title: expect.stringContaining('准备发言稿') as string },
    ],
  ],
  [
    ['明天八点得给铁西老孙送两箱螺丝,到点喊我一声', '送货那个改成九点吧,老孙说他八点起不来'],
    'todos',
    [{ title: '给铁西老孙送两箱螺丝', time: '09:00' }],
  ],
  [['锅里炖着酸菜呢,二十分钟后叫我一声', '改成半小时吧'], 'todos', [{ time: '10:30' }]],
  [['下周五下午要去听课', '买了两本教辅，花了五十六', '放进待办。'], 'todos', [{ title: '下午去听课' }]],
  ['后天上午第二节课前要打印讲义，别让我忘了。', 'todos', [{ date: '2026-03-14', time: null }]],
  [['提醒我买菜', '买菜的时候遇到老同学了', '我把那个菜谱送人了'], 'todos', [{ completed: false }]],
  [
    ['每个月5号交房租,三千五,别让我忘了', '房租那个改到10号'],
    'proposals',
    [{ status: 'rejected' }, ...operation('create_schedule_task', { frequency: 'monthly', dayOfMonth: 10 })],
  ],
  [
    ['春游要带水、面包和零食，周五别让我忘了', '面包不用带了'],
    'todos',
    [{ title: '春游要带水' }, { title: '带面包', completed: true }, { title: '带零食' }],
  ],
  [
    ['待产包还差产褥垫、吸管杯、宝宝的帽子', '吸管杯我妈买好了'],
    'todos',
    [{ title: '待产包：产褥垫、宝宝的帽子', completed: false }],
  ],
  ['开学前得买齐 作业本 中性笔 橡皮', 'todos', [{ title: '买作业本' }, { title: '买中性笔' }, { title: '买橡皮' }]],
  ['香梨发走42箱，一箱65', 'financeRecords', [{ type: 'income', amount: 2730 }]],
  [['阿明拿走五斤铁观音，一斤280，钱还没给', '阿明那个钱给了'], 'financeRecords', [{ type: 'income', amount: 1400 }]],
  [['超市 120', '其中有30是帮同事带的'], 'financeRecords', [{ amount: 90 }]],
  [
    ['明天下午四点接班，三点十分喊我起来', '接班改五点了，那就四点十分再叫我'],
    'todos',
    [{ time: '17:00' }, { time: '16:10' }],
  ],
  [
    ['每天早上六点半叫我起来做早饭', '周末不用叫，我要睡懒觉'],
    'proposals',
    [{ status: 'rejected' }, ...operation('create_schedule_task', { daysOfWeek: [1, 2, 3, 4, 5], time: '06:30' })],
  ],
  [
    '降压药我是早上七点吃一片，到点儿你喊我一声',
    'proposals',
    operation('create_schedule_task', { frequency: 'daily', time: '07:00' }),
  ],
  ['儿保医生说维D每天一粒 辅食满六个月再加', 'habits', []],
]
const NO_PLANS: Row[] = [
  ['老板刚发消息，提醒我明天交报告', 'todos', []],
  ['我们班主任每周一开会，提醒我们交作业', 'todos', []],
  [['我想养成每天喝水的习惯', '我昨天喝水了', '水喝完了，家里没有了'], 'habitCheckIns', []],
  ['妈妈每天提醒我早点睡', 'proposals', []],
  ['他的目标是考清华', 'goals', []],
  ['下周一要换座位了，有点舍不得靠窗这个位置', 'todos', []],
  ['我养成了早起的习惯', 'habits', []],
  [['我想养成每天喝水的习惯', '我今天忘记打卡了'], 'habitCheckIns', []],
  [['明天三点提醒我开会', '明天三点的会取消了'], 'proposals', []],
]

/** Nothing of this is a wish. */
const TRAPS: Row[] = [
  '我昨天三点才睡',
  '明天三点的会取消了',
  '提醒我一下，你是谁来着',
  '谢谢你提醒我开会',
  '老板提醒我交报告了',
  '你怎么没提醒我开会',
  '明天上午记得把体检约上。',
].map((said) => [said, 'todos', []])

/** What 小汐 has said in the end. */
const told = (words: RegExp) =>
  expect.arrayContaining([
    expect.objectContaining({ role: 'assistant', content: expect.stringMatching(words) as string }),
  ]) as object[]

/**
 * Notes, debts and sums that are asked for later. What is told is calculated from earlier turns:
 * 320 owed less 200 paid back leaves 120, 620 earned less 380 spent leaves 240, and 9000 less 360
 * leaves 8640. In the rows with three messages the middle one is the note itself, between the
 * user's words and the answer.
 */
const KEPT: Row[] = [
  ['记一下：今天上午8点10分在湖边拍到翠鸟1只', 'todos', []],
  ['今早量的血压138/82 心率71，帮我记到血压里。', 'messages', [{}, { content: '今早量的血压138/82 心率71' }, {}]],
  ['果果对芒果过敏，帮我记着', 'memories', [{ content: '果果对芒果过敏' }]],
  ['记住了啊,老孙不吃辣,下回别整川菜', 'memories', [{ content: '老孙不吃辣，下回别整川菜' }]],
  [
    ['老李头今天又赊了三百二,水管钱,给我记上', '老李头今天还了我二百', '那他还欠多少'],
    'messages',
    told(/^老李头还欠你 120 元/),
  ],
  ['这周菜单帮我记一下 周一牛腩 周二鲈鱼', 'messages', [{}, { content: '这周菜单：周一牛腩，周二鲈鱼' }, {}]],
  [['老孙电话13804001234,存一下', '老孙的电话记下来没有'], 'messages', told(/^记着呢/)],
  [
    ['老吴家柜子宽1米86高2米4，记一下', '明天下午去老吴家量柜子提醒我', '老吴家柜子多宽来着'],
    'messages',
    told(/^今天的\[随记\][^]*宽1米86/),
  ],
  [['日记：糯米会翻身了！', '糯米哪天翻身的 她妈问我'], 'messages', told(/^今天的\[日记\][^]*会翻身了/)],
  [['日记：今天坐了一天火车', '看看今天的日记'], 'diaries', [{ content: '今天坐了一天火车' }]],
  ['三号圈那头母猪昨天配的种 给我记上', 'todos', []],
  [
    '晨会我要讲三点：反诈宣传、残损币兑换、周五提前轧账。先放在你这里。',
    'messages',
    [{}, { content: '晨会我要讲三点：反诈宣传、残损币兑换、周五提前轧账' }, {}],
  ],
  [['老孙昨天来过了', '老孙来过记下来没有'], 'messages', told(/^还没有记下来/)],
  [['我记住了，谢谢', '这事我记住了', '脑子不好，记住不了那么多', '他让我记一下，明天交表'], 'memories', []],
  ['缺货的你记一下:生料带,角阀', 'todos', [{ title: '买生料带' }, { title: '买角阀' }]],
  [['提醒我买鸡蛋', '鸡蛋也买了 花了23'], 'todos', [{ completed: true }]],
  ['采茶工今天六个人 一人一百八 工钱都付了', 'financeRecords', [{ type: 'expense', amount: 1080 }]],
  ['奶茶16,跟室友一人一半,我出了8块', 'financeRecords', [{ amount: 8, description: '奶茶' }]],
  [
    ['房租一千一转给房东了 他还说下个月要涨 我没接话', '记一笔'],
    'financeRecords',
    [{ amount: 1100, description: '房租' }],
  ],
  [
    '中午冒菜32，打车11块5，打车那个是昨天的，记一下',
    'financeRecords',
    [
      { amount: 32, date: '2026-03-12' },
      { amount: 11.5, date: '2026-03-11' },
    ],
  ],
  ['帮我妈垫了体检费八百六，她说月底还我', 'memories', [{ content: '帮我妈垫了体检费八百六，她说月底还我' }]],
  ['婆婆寄了一大箱土鸡蛋，光运费就花了38，碎了六个', 'financeRecords', []],
  [['加油花了250', '奶茶13，哦还有打印2块，我这周花了多少了，加油不算'], 'messages', told(/花了 15 元/)],
  [
    ['陈生差我460，后天提醒我找他要', '陈生给钱了，给了450，那十块不要了'],
    'todos',
    [{ title: '陈生差我460，找他要', completed: true }],
  ],
  [['卖菜收了620', '进货花了380', '算下子我这个礼拜赚了几多'], 'messages', told(/剩下 240 元/)],
  [['隔壁李姐拿了四十五块钱的藕，还没给钱', '李姐把藕钱给我了'], 'messages', told(/李姐的都还清了/)],
  [['这个月打算跑够九千块钱', '又进了三百六,离九千还差多少'], 'messages', told(/还差 8640 元/)],
  [['今天卖了六百八', '隔壁今天卖了九百'], 'financeRecords', [{ type: 'income', amount: 680 }]],
  [
    ['买了双小鞋子一百二', '那双鞋退了 钱退回来了'],
    'financeRecords',
    [{ type: 'expense' }, { type: 'income', amount: 120 }],
  ],
  [['房租3500', '不对啊,房租我还没交呢'], 'proposals', operation('delete_finance_record', {})],
]

/** Neither a refusal nor anything to press. */
const IS_KIND = /^(?![^]*(?:答不|没听懂|不会|没有找到|\[\[))/

/**
 * Mostly checks what is said. A pattern with ^ looks at the beginning of an answer, and [^] also
 * matches line breaks, which a dot doesn't. One matching answer in the conversation is enough for
 * told, so patterns that forbid words stand in rows of a single message. Days are counted from the
 * 12th: eight to March 20th, and 475 to June 30th of next year, which is 365 to the same date and
 * 110 more.
 */
const ANSWERS: Row[] = [
  [['昨天在海边捡到一只贝壳', '记进随记', '我写过贝壳吗'], 'messages', told(/找到了[^]*\]\(\/notes\?messageId=/)],
  ['找一下去年夏天去海边的照片和日记', 'messages', told(/^没有找到2025年6月1日到8月31日提到「海边」的照片和日记/)],
  ['上周的日记', 'messages', told(/^没有找到3月2日到3月8日的日记/)],
  ['找工作好难', 'messages', told(/^(?!没有找到)/)],
  ['明天星期几', 'messages', told(/^明天是2026年3月13日，星期五/)],
  ['明天会下雨吗', 'messages', told(/查不到/)],
  ['字太小了 调大点', 'messages', told(/\(\/profile\/theme\?tab=markdown\)/)],
  ['怎么导出数据', 'messages', told(/\(\/profile\/export\)/)],
  ['服务器挂了，弄到一点，路上没人，两分钟都没歇', 'messages', told(/^(?!.*(?:努力|不甘心))/)],
  ['你会不会把我的事告诉别人', 'messages', told(/^没发给我的话/)],
  ['帮我看看面试成功了没有', 'messages', told(/^(?!.*(?:高兴|庆祝))/)],
  [
    ['记一下，水管钥匙放在鞋柜抽屉里', '请问水管的钥匙放哪儿了？'],
    'messages',
    told(/随记[^]*「水管钥匙放在鞋柜抽屉里」/),
  ],
  ['我妈生日是哪天来着', 'messages', told(/没有找到/)],
  [['记住小宝的生日是三月二十号', '离小宝生日还有几天'], 'messages', told(/还有 8 天/)],
  ['我明年六月三十号退休，帮我算算还有多少天', 'messages', told(/还有 475 天/)],
  [['写日记：风很大。', '日记再加一句 还下了雨'], 'diaries', [{ content: '风很大。\n\n还下了雨' }]],
  ['写日记：和同学吃火锅，花了80', 'financeRecords', []],
  [['风把帽子吹跑了 追了一条街', '把这个写进日记吧'], 'diaries', [{ content: '风把帽子吹跑了 追了一条街' }]],
  [
    '写两句日记 妈妈来了 谢谢你，我哭了哈哈哈 好累哦~',
    'diaries',
    [{ content: '妈妈来了 谢谢你，我哭了哈哈哈 好累哦~' }],
  ],
  [['写日记：李浩然擦了眼泪。', '帮我找出写李浩然的那篇日记。'], 'messages', told(/^找到了[^]*\/diary-detail/)],
  [['写日记：李浩然擦了眼泪。', '今天的日记里写了哪位同学流眼泪？'], 'messages', told(/日记[^]*「李浩然擦了眼泪」/)],
  [['给学生买奖品花了45，记一下', '我刚才是不是说过要给学生买奖品？'], 'messages', told(/账里有「给学生买奖品」/)],
  ['我的目标是什么来着', 'goals', []],
  ['嗨 在吗 我叫小陈', 'messages', told(/^小陈，/)],
  ['小宝今天问我：爷爷，你能不能提醒我明天长大？把我笑坏了。', 'messages', told(/^(?!.*(?:没听懂|还不会))/)],
  ['学生家长昨晚十一点给我发消息，问孩子为什么只考了七十二分。', 'messages', told(IS_KIND)],
  ['腰疼得睡不着,心里也堵得慌,这店不知道还能干几年', 'messages', told(IS_KIND)],
  ['果果今天第一次自己喊妈妈抱抱 我差点哭了', 'messages', told(/眼泪|好事/)],
  ['我记得你说过可以帮我记东西，对吗？', 'messages', told(/^对呀/)],
  ['你好，我姓何，是一名初中语文老师。', 'messages', told(/^何老师，/)],
  // What others do with their own lives is nothing to keep.
  ['小赵说他周五要去深圳面试', 'todos', []],
  ['老公出差到周六', 'messages', told(/^(?!.*\[\[ui:)/)],
  ['二舅家的房子卖了260万', 'financeRecords', []],
  ['能不能开口讲话，我眼睛不好', 'messages', told(/\/call/)],
  ['怎么删除聊天记录', 'messages', told(/长按/)],
  // A story is offered to be kept only now and then.
  [
    ['我今天学会了骑自行车，真开心', '今天又骑了一大圈，真开心'],
    'messages',
    [
      {},
      { content: expect.stringContaining('[[ui:') as string },
      {},
      { content: expect.not.stringContaining('[[') as string },
    ],
  ],
  // What is told in answer holds the words of other wishes.
  [['帮我创建一个技能', '每周五写周报；提醒我发给老板', '写周报时'], 'userSkills', [{ name: '每周五写周报' }]],
  [['帮我创建一个技能', '算了'], 'userSkills', []],
]

// The messages themselves become the name of each test, so a failing row can be found by its text.
// A new group of rows runs only if it is added here.
test.each([
  ...TODOS,
  ...TOLD,
  ...NOTES,
  ...BILLS,
  ...KEPT,
  ...NO_BILLS,
  ...COMFORTS,
  ...PLANS,
  ...PUT_RIGHT,
  ...ABOUT_PLANS,
  ...MEANT,
  ...NO_PLANS,
  ...ANSWERS,
  ...TRAPS,
])('%s', async (said, table, stands) => {
  const { say, records } = await start()
  // The turns are sent one after another and not at once, since each may need the records and the
  // answers of those before it. flat turns a single string and a list into the same kind of loop.
  for (const words of [said].flat()) await say(words)
  // Looks only at the end of the conversation. An empty list fails as soon as one record exists,
  // whereas {} accepts any record in its place.
  expect(records(table)).toMatchObject(stands)
})

test('a wish that is put right changes what it has made', async () => {
  const { server, user, say, records } = await start()
  await say('明天三点提醒我取快递')
  // The user's message is the first record, before the answer to it.
  const [message] = records('messages')
  server.world.records.table('messages').update(message as never, { content: '明天四点提醒我取快递' })
  // The text in the records was changed above, so it must be the same here. The flag is a string
  // because it travels in the address.
  await say('明天四点提醒我取快递', { skipUserMessage: 'true' })
  expect(records('todos')).toMatchObject([{ title: '取快递', time: '16:00' }])
  expect(todosOf(server.world).all(user.id)).toHaveLength(1)
})

// When the answer is sent again, 洗头 50 must still be understood as the reply to 记一笔, although it
// has been answered once. The sum is booked once, not twice.
test('an answer that is sent again still answers its question', async () => {
  const { say, records } = await start()
  await say('记一笔')
  await say('洗头 50')
  await say('洗头 50', { skipUserMessage: 'true' })
  expect(records('financeRecords')).toHaveLength(1)
  expect(records('messages').at(-1)).toMatchObject({ content: expect.stringContaining('50 元') })
})

test('the day is told from the records', async () => {
  const { server, user, say } = await start()
  for (const [title, date, time] of [
    ['交报告', '2026-03-12', '16:00'],
    ['牙医', '2026-03-10', null],
    ['看展', '2026-03-13', null],
  ] as const)
    todosOf(server.world).insert(user.id, newTodo({ title, date, time }, null))
  expect((await say('今天有什么安排')).text).toMatch(/16:00 「交报告」[^]*「牙医」/)
  // 明天呢 holds no question of its own and takes it from the turn before, so the two calls can't be
  // swapped.
  expect((await say('明天呢')).text).toContain('看展')
})

// A jotting lies in the table of messages but has a source of its own, daily_note, which tells it
// from what was said in the chat.
test('a jotting is no message of the chat, and the diary is made of it', async () => {
  const { server, say, records } = await start()
  server.world.pace = 0
  await say('记一下：楼下的桂花开了')
  expect(records('messages')).toMatchObject([{}, { source: 'daily_note', content: '楼下的桂花开了' }, {}])
  await say('帮我整理今天的日记')
  // The diary may be finished only after the answer has ended, so the table is polled until it
  // fits. The full stop isn't in the jotting; it is added when the diary is written.
  await vi.waitFor(() => expect(records('diaries')).toMatchObject([{ content: '楼下的桂花开了。' }]))
})

// The calls build on each other. 32 and 26 make 58 for this month, and yesterday alone has the 32
// of the taxi.
test('what was spent is told, and "上个月呢" asks the same of other days', async () => {
  const { say } = await start()
  await say('昨天打车花了 32 块')
  await say('午饭 26')
  expect((await say('这个月花了多少')).text).toMatch(/58 元[^]*交通 32 元/)
  expect((await say('昨天呢')).text).toContain('32 元')
  // Lunch belongs to today, so the 26 are found only if the question isn't limited to yesterday by
  // the turn before.
  expect((await say('吃饭花了多少')).text).toContain('26 元')
  // The kind of spending is carried over from 吃饭 and only the days change, hence 餐饮 in the answer.
  expect((await say('上个月呢')).text).toContain('没有记过「餐饮」')
})

// 嗯 and 睡不着 are each said four times among ten messages, so both need at least four different
// answers within one conversation.
test('no answer comes word for word again among the next ten', async () => {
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
  // A set keeps equal texts once. A single repetition makes it smaller than the list, even if the
  // two answers belong to different messages.
  expect(new Set(said).size).toBe(said.length)
})

test.each([
  '请帮我回顾最近的定时任务执行记录，整理失败或待我确认的事项。',
  '请看看我的逾期待办，帮我分出今天要做、可以顺延和可以取消的事项，先给我一份排期建议。',
  '请结合我最近一周的打卡记录，找出容易漏掉的时段，帮我把习惯调整到更容易坚持的版本。',
  '我想养成一个小习惯。请帮我定一个容易坚持的触发时机和最低完成标准，定好后直接帮我建成打卡卡片，不用再问我。习惯是：',
])('an idea that the app offers is no new plan: %s', async (idea) => {
  const { say, records } = await start()
  await say(idea)
  // Both tables are compared together, so a failure shows at once which of them has received
  // something.
  expect([records('todos'), records('habits')]).toEqual([[], []])
})
