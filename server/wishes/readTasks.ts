/** What a sentence wants to be done, and when: 明天下午三点提醒我取快递 · 买菜、交房租，帮我记一下 */
import { createTodo, createTodos } from '../tools/todoTools.ts'
import { dayAfter } from '../userClock.ts'
import { DAY, EDGES, HOUR, NUMBER, PART_OF_DAY, PART_OF_HOUR, POLITE, REMIND, withoutReasons } from './phrases.ts'
import { asSettled } from './putRight.ts'
import { besideEvent, hourAfter, inSameHalf, readWhen, type When } from './readWhen.ts'
import { isAction, splitTasks, VERBS } from './splitTasks.ts'
import { OWN_MOMENT, usualHour } from './usualHour.ts'
import { does, type Hearing, type Reply } from './Wish.ts'

/** "提醒我一下，你是谁来着" asks for nothing to be kept, and what is over or called off neither. */
const NO_TASK =
  /^每|^一个$|^一[声下次]$|^一遍|几[点号]|^(?:提醒|叫|喊)我$|^[那就]?[记写加放](?:一下|上|下来)?吧?$|每个?[月周]|[?？]|来着|小时候|以前|当年|那[时年次]|上次|去年|[吗呢]$|你是|是谁|(?:取消|完成|做完|结束|改期|推迟|忘|过)了/
/** Ends with a letter: runs of blanks and commas would be tried in all their parts. */
const TITLE = '([^]*?[^，,。\\s])'
const NOTE = '(?:(?:记|写)(?:一下|下来|下|着点?|上)|安排上)'
export const TODO = '(?:我的)?(?:待办(?:事项|清单|列表)?|日程表?|日历|行程)(?:里|中|上)*'

interface Form {
  words: RegExp
  /** "帮我记一下" may mean a jotting, or a bill. */
  isVague?: true
}

const FORMS: readonly Form[] = [
  {
    words: new RegExp(
      `^${POLITE}(?:${PART_OF_DAY})?((?:下了?班|放学|下课|到家|回家|到公司|(?:吃[完过]?)?[早午晚]?饭|睡觉?|出门|起床|起来|睡醒|醒来|午[休睡](?:起来|醒来?)?)(?:[之以]?[前后]|的?时候?)?|[^，,。]{1,5}(?:之?[前后]|完.?|的时候))?${POLITE}${REMIND}[：:，,\\s]*(?:要|得|记得)?([^]+)$`,
    ),
  },
  { words: new RegExp(`^${TITLE}[，,。\\s]${POLITE}${REMIND}[。!！~\\s]*$`) },
  {
    words: new RegExp(
      `^${POLITE}(?:加|建|添|添加|新建|新增|创建|记|写|列|放|安排)(?:上|[到进入在]|[一两三四五六几\\d]*[个条件])?(?:新的?)?${TODO}[：:，,\\s]*([^]+)$`,
    ),
  },
  { words: /^(?:新)?待办(?:事项)?[：:，,\s]+([^]+)$/ },
  { words: new RegExp(`^${TODO}再?[加添记](?:上|[一两二三四五几\\d]?[个条件])?[：:，,\\s]*([^]+)$`) },
  // 再加一个，周日洗车
  { words: new RegExp(`^${POLITE}加(?:上|一?[个件条])[，,：:\\s]+([^]+)$`) },
  { words: new RegExp(`^${TITLE}[，,。\\s]${POLITE}(?:加|记|放|写|列|安?排)(?:到|进|入|在)?${TODO}[吧。!！]*$`) },
  { words: /^(?:千万)?(?:别忘了?|不要忘了?|不要忘记|记得)(?!我)(?:要|提醒我)?([^]+)$/ },
  {
    words: new RegExp(
      `^${POLITE}记(?:一下|下|着)?(?:这|(?=[个件])|[\\d一二两三四五六七八九十几]+)(?:件事|个事儿?|件|条)[：:，,\\s]*([^]+)$`,
    ),
  },
  { words: new RegExp(`^${POLITE}记着点?[，,：:\\s]*([^]+)$`), isVague: true },
  // 记上，1月6号9点20，心内科
  { words: new RegExp(`^${POLITE}(?:记上|安排上|排上|[排放加记写]进${TODO})[，,：:\\s]+([^]+)$`), isVague: true },
  { words: new RegExp(`^${TITLE}${POLITE}(?:${NOTE}|${REMIND})[吧。!！~\\s]*$`), isVague: true },
]

export const WHEN = '几点提醒你？'

interface Task extends When {
  title: string
}

export interface Told {
  title: string
  date?: string
  time?: string
  endTime?: string
}

export const titleOf = (words: string) =>
  words
    .replace(EDGES, '')
    // 周日看房，你先给我记上
    .replace(/(?<=.{2})[，,][你您](?:就|先|再)*$/, '')
    .replace(/^(?:一|待|等)会儿?(?=.{2})|^我?(?:想|寻思|琢磨)着(?=.{2})/, '')
    .replace(/^(?:千万|一定)?(?:要)?(?:(?:别|不要)忘[了记]?|记得)(?=.{2})/, '')
    .replace(new RegExp(`^(?:我|就)?(?:要|得|想(?![办想念到起])|打算|准备(?=[去${VERBS}]))+(?=.{2})`), '')
    .replace(new RegExp(`^(${PART_OF_DAY})我?(?:要|记?得)(?=[去开带${VERBS}])`), '$1')
    // 下午有个快递要取
    .replace(new RegExp(`^(${PART_OF_DAY})?有一?个(.{1,6}?)要([${VERBS}])$`), '$1$3$2')
    .replace(/(?<=着.{0,8})呢$/, '')
    .replace(/(?<=.{2})[这那][件个]?事儿?(?:[得要]办)?$/, '')
    .replace(/(?<=.{2})(?:[吧哦哈啦啊呀]|就行|就好|就可以)$/, '')
    .replace(EDGES, '')
    .replace(new RegExp(`^${REMIND}(?=.{2})`), '')
    .replace(new RegExp(`^约了(?=[${VERBS}剪拔补理烫染按做体])`), '')
    .replace(/^约了(?=.)/, '和')
    .replace(/^个\s*(?=.{2})/, '')
    .replace(
      /^[^，,]{1,4}(?:让我|说要?)(?=.{2})|^我?(?:有(?:一?[个节场])?(?![氧机关空线])|是)(?=.{2})|(?<=.{2})(?:定|安排|改约?|(?<!预)约)?(?:[在是]|(?<!报|迟)到)$/g,
      '',
    )
    // 面还要煮 · 快递要取
    .replace(new RegExp(`^((?![别不]).{1,4}?)(?:还要?|再|要)+([煮炖蒸烤泡焖煲${VERBS}])$`), '$2$1')
    .replace(/^在(?=把)/, '')
    // 六点就得叫我
    .replace(/(?<=.{2})[，,]就得?$/, '')
    // 十点一刻的会
    .replace(/^的(?=.)/, '')
    .replace(/^会$/, '开会')
    .replace(/(?:大概|大约|差不多)(?=到.)/, '')
    // 我的班：周六小夜，周日休息
    .replace(/^[^：:，,]{0,6}(?:班|安排|计划|行程)[：:]\s*/, '')
    .replace(/^有?一?个?会$/, '开会')
    // 把例会记上
    .replace(new RegExp(`^把(?=[^${VERBS}关]{2,10}$)`), '')
    .replace(/^[“"「]([^”"」]+)[”"」]$/, '$1')
    // 把报告交了
    .replace(
      new RegExp(
        `^把([^把来从到给在进]{1,12}?)((?!去)[${VERBS}关]|收拾|打扫|整理|处理|清理)(?:[了掉好完]|[上出过回][去来])?$`,
      ),
      '$2$1',
    )

/** 记到日程里，地点在阶梯教室: the place belongs to the thing. */
const PLACE = '(?:地[点址]|位置|就?在)[^，,。]{2,}'
const PLACE_LAST = new RegExp(
  `([，,。\\s]${POLITE}(?:(?:加|记|放|写|列|安?排)(?:到|进|入|在)?${TODO}|${NOTE}|${REMIND}))[吧。!！]*[，,。]+(${PLACE})[。!！]*$`,
)

/** 把洗车、买猫粮加到待办 */
const INTO_LIST = new RegExp(
  `^${POLITE}把([^]+?)(?:加|记|放|写|列|安?排)(?:到|进|入|在)?(?:(${DAY}|今天)的?)?${TODO}[吧。!！]*([，,]${PLACE})?[。!！]*$`,
)

/** 明天要降温，提醒我穿秋裤: the day stands in what is told first, but no hour of it is that of the reminder. */
const TOLD_FIRST = new RegExp(
  `^([^]+[，,。！!；;])((?:${PART_OF_HOUR}|${HOUR}|大?[今明后]天)*(?:别忘了?|记得)?${POLITE}(?:(?:提醒|通知)(?:一下|一声)?我(?!一下|一声)[^，,。\\s]|[叫喊]我[起带出${VERBS}])[^]*)$`,
)
const SPAN_FIRST = new RegExp(
  `^[^，,]*?(${NUMBER}个?(?:分钟|小时|钟头))[，,](?:到时候?|好了|到点了?|完了)[，,]?(?=[提叫喊催][醒]?我(?!一?[下声]|[吧。!！]|$))`,
)
/** 还有四十分钟面就发好了，到时候叫我 · 中药还要再熬二十分钟，叫我 */
const SPAN_LEFT = new RegExp(
  `^(.{0,8}?)(?:过|再有|还有|还要|还得|再|要)+([煮炖蒸烤熬泡焖煲充等洗]?)((?:半|${NUMBER})个?(?:分钟|半?小时|钟头))([^，,]{0,8}?)了?[，,](?:到时候?|好了|到点了?|完了)?[，,]?${REMIND}[吧。!！]*$`,
)
/** What is on the stove is all that tells why one is called. */
const WHY_ONLY = new RegExp(
  `^([^，,]*(?:分钟|小时|钟头)[之以]?后?(?:${REMIND}))[吧。!！，,]+((?:我|家里)?[^，,我]{1,8}着[^，,]{1,8})[呢。!！]*$`,
)
const isReason = ({ title, day, time }: Task, asked: Task) =>
  /停[水电气]/.test(title) || (!time && (day === asked.day || /^我?[都不]?在/.test(title)))
/** 晚上十点提醒我把明天的饭盒准备好 · 把明天要穿的工装烘干 */
export const OF_NEXT_DAY =
  /((?:^|今天|今)晚上?[^，,]*(?:提醒|[叫喊催])我[^，,]{0,6}?)[明后]天(?:的|(?=要[^，,]{1,4}的))/
const ASKED_LAST = new RegExp(`(?:${REMIND}|记得|别忘了?)[^，,。吧啊呀哦哈了]{2}`)
const BY_OTHERS = /[他她人师板]说|告诉|消息|电话|微信|短信|如果|要是|[他她]|昨天/

/** What is to be done, and when; nothing where it isn't asked for. */
export function tasksOf(hearing: Hearing): Told[] | undefined {
  const { clock, today } = hearing
  const listed = asSettled(hearing.text)
    .replace(/(?<=忘了?|提醒我|我一?下|记上|安排上)[啊呀吧呢]+[。!！~]*$/, '')
    .replace(INTO_LIST, (_, things: string, day = '', place = '') => `待办：${day}${things}${place}`)
    .replace(PLACE_LAST, '，$2$1')
    .replace(/(?:另|还有)?一[个件]是/g, '')
    .replace(OF_NEXT_DAY, '$1')
    .replace(/(?:叫|喊|弄)醒我|把我(?:叫|喊|弄|摇)(?:起来|起床|醒)|[叫喊]我起来/, '叫我起床')
    .replace(/(?<=周[一-龥])休(?=[，,。]|$)/g, '休息')
    .replace(SPAN_LEFT, (_, what: string, verb: string, span: string, then: string) =>
      then.includes('要')
        ? `${span}后提醒我${what}${then}`
        : `${span}后提醒我看看${what}${then.replace('就', '') || (verb && `${verb}好`)}没有`,
    )
    // 40分钟后叫我一声，炉子上炖着汤
    .replace(WHY_ONLY, '$1看看$2')
    // 后天六点叫我起床，要去机场接团
    .replace(/(叫我起床)[，,]我?(?:还?要|得)[^，,。]+/, '$1')
    // 明早八点半叫我一声，要去邮局寄书
    .replace(/[叫喊]我一[声下][，,]我?(?:还?要|得)(?=[一-龥]{2})/, '提醒我')
    .replace(
      /^((?!.*(?:提醒|待办|[叫喊]我)).*)[，,\s]+(?:千万|可)?(?:别|不要|我?怕(?:我|自己)?)忘[了记]*$/,
      '$1，提醒我',
    )
    .replace(/(?:别|不要)让我忘[了记]*(?=[^了记，,。吧!！\s])/, '提醒我')
    .replace(/(?:别|不要)忘[了记]?(?=(?:提醒|通知|叫|喊)我)/, '')
    // 洗衣机还有 45 分钟，到时候喊我晾衣服
    .replace(SPAN_FIRST, '$1后')
    // 去健身房，约了教练
    .replace(/(?<=[，,])约了(?=[^，,。]{1,6}(?:[，,。]|$))/, '和')
    // 面还要煮 8 分钟，到时候喊我
    .replace(/(分钟|小时|钟头)(?=[，,](?:到时候?|好了|到点|完了))/, '$1后')
    // 安排一下明天的事，上午写方案，下午开会
    .replace(
      new RegExp(
        `^${POLITE}(?:(?:安排|计划|规划)(?:一?下)?|[排列]一?[下个])(${DAY}|今天|下?周末)?(?:(?:要[干做办])?的(?:事情?|日程|安排)?)?[，,：:]`,
      ),
      '待办：$1',
    )
    // 9:00 开会 10:30 面试
    .replace(/(?<=[一-龥]{2})[ \t]+(?=\d{1,2}(?:[:：]\d|点))/g, '，')
    .replace(new RegExp(`[约订定]好?了(?=${DAY}|${PART_OF_HOUR})`), '')
    .replace(new RegExp(`(^|待办：)我想?(?=[跟和]|${DAY}|${PART_OF_HOUR}|[这本]?周末|今天)`), '$1')
    .replace(/我?(?:要|得|想)?(?:做|办|处理)?的(?:事情?|东西)(?:有|是)?[：:]/, '')
  // 下周二要交作业了
  const wanted = withoutReasons(listed).replace(/(要[^了的，,]{2,20})了(?=[，,。!！]|$)/, '$1')
  const [, told = '', asked = wanted] = TOLD_FIRST.exec(wanted) ?? []
  // 老板刚发消息，提醒我明天交报告
  if (told && BY_OTHERS.test(told)) return undefined
  const strip = (part: string) => readWhen(part, clock).rest.replace(EDGES, '')
  // 明天买菜，后天八点提醒我交房租
  const isTask = (words: string) => isRequest(words) || (isAction(strip(words)) && !!readWhen(asked, clock).day)
  const isToldFirst = !!told && !isTask(told)
  const usual = isToldFirst ? readWhen(told, clock).day : undefined
  // 牛奶没了，提醒我买
  const [, gone = ''] =
    /^(.{1,16}?)(?:(?:快要?|都|又)?(?:没|用完|喝完|吃完|到)了|出来|做好|能取)/.exec(strip(told)) ?? []
  const request = gone && /[买取交拿领]$/.test(asked) ? `${asked}${gone}` : asked
  const parts = splitTasks(isToldFirst ? request : wanted, strip)
  const tasks: Task[] = []
  let isNextWeek = false
  for (const part of parts) {
    const last = tasks.at(-1)
    const before = last?.day ?? (usual && usual > today ? usual : undefined)
    const { day: named = before, ...when } = readWhen(part, clock, before)
    // 周三开会，周四出差，周五回来, said on a Thursday
    // 下周三开家长会，周二晚上八点提醒我打印签到表
    isNextWeek ||= !!last?.day && ((named === today && last.day > today) || /下个?(?:周|星期|礼拜)/.test(wanted))
    const since = isNextWeek ? last?.day : tasks.length ? undefined : usual
    const day = named && since ? besideEvent(named, part, since, isRequest(part)) : named
    // 六点半做饭，七点接孩子: the second comes after the first.
    if (when.time && last?.time && day === last.day) when.time = hourAfter(when.time, part, last.time)
    // 明晚上大夜，十点半叫我出门
    if (when.time && usual && /晚上?|夜/.test(told)) when.time = inSameHalf(when.time, part, '20:00')
    tasks.push({ ...when, day, title: when.rest.replace(EDGES, '') })
  }
  // 我记性差，下午三点吃药，喊我一下
  const [first, ...others] = tasks
  if (!/[、\n；;]|待办/.test(wanted) && !first!.day && !isTask(first!.title) && others.some(({ day }) => day))
    tasks.shift()
  // 明天降温，记得给花搬进屋 · 周一到周三我在外地，周四提醒我交电费: what is told before is only why.
  if (tasks.length > 1 && ASKED_LAST.test(parts.at(-1)!) && !/、|待办/.test(wanted))
    while (tasks.length > 1 && isReason(tasks[0]!, tasks.at(-1)!) && !isTask(tasks[0]!.title)) tasks.shift()
  // Its first or its last words ask for it.
  const [asking, form] =
    [tasks[0]!, tasks.at(-1)!]
      .map((task) => [task, FORMS.find(({ words }) => words.test(task.title))] as const)
      .find(([, found]) => found) ?? []
  if (!asking || !form) return undefined
  asking.title = form.words.exec(asking.title)!.slice(1).join('')
  for (const [at, task] of tasks.entries()) {
    // 今晚八点半提醒我吃药，明天早上也提醒一次
    const isSame = at > 0 && /^(?:也|再|还|都|要|，)*(?:提醒|[叫喊])(?:我)?(?:一[次下声遍])?$/.test(task.title)
    task.title = isSame ? tasks[at - 1]!.title : titleOf(task.title)
  }
  const isPlan = ({ title, day, time, about }: Task) =>
    !/了|花|元|块/.test(title) && (isAction(title) || about || (day && (day > today || time)))
  if (form.isVague && !tasks.every(isPlan)) return undefined
  if (
    tasks.some(({ title, day = today }) => title.length < 2 || title.length > 100 || NO_TASK.test(title) || day < today)
  )
    return undefined
  const isReminder = new RegExp(REMIND).test(wanted)
  const isOver = (at: string, day = today) => clock.at(day, at) <= Date.now()
  // 爸的火车下午到，提醒我去接他
  const whom = isToldFirst && /[他她它]/.test(asked) ? `${strip(told)}，` : ''
  return tasks.map((task) => {
    const kept = withHour(task, isReminder && !isOver(task.about ?? '23:59', task.day))
    return { ...kept, title: `${whom}${kept.title}` }
  })
}

const isRequest = (told: string) => /提醒|待办|记(?![性忆])/.test(told)

/** 睡觉前提醒我关窗: an hour that is everybody's own, but not far from the usual one. */
function atOwnHour(task: Told, { text, clock, today }: Hearing): Told {
  const time =
    task.time || !new RegExp(REMIND).test(text) ? undefined : usualHour(OWN_MOMENT.exec(task.title)?.[0] ?? '')
  if (!time) return task
  const date = task.date ?? (clock.at(today, time) > Date.now() ? today : dayAfter(today, 1))
  return { title: task.title.replace(OWN_MOMENT, ''), date, time }
}

export function readTasks(hearing: Hearing): Reply | undefined {
  const told = tasksOf(hearing)
  if (!told) return undefined
  if (told.length > 1) return does(createTodos, { todos: told.map((task) => atOwnHour(task, hearing)) })
  const only = atOwnHour(told[0]!, hearing)
  return { ...does(createTodo, only), said: new RegExp(REMIND).test(hearing.text) && !only.time ? WHEN : undefined }
}

/** "晚上提醒我" is answered with an hour, which can be put right. */
function withHour({ title, day, time, endTime, about }: Task, isReminder: boolean): Told {
  if (!isReminder || !about) return { title, date: day, time, endTime }
  return { title: titleOf(title.replace(new RegExp(PART_OF_DAY), '')) || title, date: day, time: about }
}
