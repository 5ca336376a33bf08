/** 每周日晚上八点提醒我回顾这一周 · 每天早上七点叫我起床 · 每月 1 号提醒我交房租 */
import { canCarryOut } from '../cloudtasks/scheduled/carryOut.ts'
import { scheduledTasksOf } from '../cloudtasks/scheduled/tasks.ts'
import { proposeSchedule, stopSchedule, tellSchedules } from '../tools/scheduleTools.ts'
import { dayAfter } from '../userClock.ts'
import { EDGES, PART_OF_DAY, POLITE, REMIND } from './phrases.ts'
import { readRepeat } from './readRepeat.ts'
import { readWhen } from './readWhen.ts'
import { isAction } from './splitTasks.ts'
import { does, says, type Hearing, type Reply, type Wish } from './Wish.ts'

const HOUR = '每次几点？'
const MORNING = '没说几点，先放在早上九点。想改的话，说个时间就行。'
const DAY = '每周星期几、几点？'
const REVIEW = '每周星期几、几点提醒你回顾？想让我问你什么，也可以一起说。'

const REMINDER = new RegExp(
  `^${POLITE}(?:${PART_OF_DAY}|睡前)?${POLITE}(?:准时|按时|定时)?${REMIND}[：:，,\\s]*(?:要|得|记得)?([^]+)$`,
)
const REMINDER_LAST = new RegExp(`^([^]*?[^，,。\\s])${POLITE}${REMIND}[吧。!！~]*$`)
/** 帮我总结今天的待办 */
const REPORT = new RegExp(
  `^${POLITE}(?:${PART_OF_DAY})?${POLITE}((?:总结|整理|回顾|复盘|汇报|告诉我?|汇总|列出|看看|说说|报)[^]+)$`,
)
const NEAR = /[今明昨]天|[这本上下]一?周(?![一二三四五六日天末])/g
/** What is told, asked, or done by somebody else. */
const NO_WISH = /[?？]|吗|了$|了[，。]|老板|老师|妈妈(?:提醒|叫)|爸爸(?:提醒|叫)|闹钟|总是|都会|都要|谢谢/

function schedule({ text, clock, today }: Hearing): Reply | undefined {
  const repeat = readRepeat(text)
  if (!repeat || NO_WISH.test(text)) return undefined
  const { rest: other, ...how } = repeat
  // "总结今天的待办" means the day of each run, and "八点" the morning: it isn't the next eight o'clock that counts.
  const near = other.match(NEAR) ?? []
  const { time, about, rest } = readWhen(other.replace(NEAR, '＊'), clock, dayAfter(today, 1))
  const words = rest.replace(/＊/g, () => near.shift() ?? '').replace(EDGES, '')
  const [, before = ''] = REMINDER_LAST.exec(words) ?? []
  const thing = (REMINDER.exec(words)?.[1] ?? (isAction(before) ? before : '')).replace(EDGES, '')
  const report = thing ? undefined : REPORT.exec(words)?.[1]?.replace(EDGES, '')
  const title = thing || report
  if (!title || title.length > 100) return undefined
  const requirement = thing ? `提醒我${thing}` : title
  if (!canCarryOut(requirement)) return says('这件事我还不会按时做。到点提醒你做什么，我能做到。')
  const at = time ?? about
  if (at) return does(proposeSchedule, { ...how, title, requirement, time: at })
  if (how.frequency !== 'monthly') return says(HOUR)
  return { ...does(proposeSchedule, { ...how, title, requirement, time: '09:00' }), said: MORNING }
}

/** The sentence is completed by the answer. */
const complete =
  (join: (earlier: string, answer: string) => string) =>
  (hearing: Hearing): Reply | undefined =>
    hearing.text.length <= 60 ? schedule({ ...hearing, text: join(hearing.earlier[0] ?? '', hearing.text) }) : undefined

const STOP =
  /^(?:小汐|请|帮我|把|以后)*(?:取消|停掉|停用|关掉|停止|不用|不要|别)(?:再)?(?=.*(?:每|定时|工作日|天天))(.+?)(?:掉|了|吧|停了|关了)*[。!！~]*$/

function stop({ world, userId }: Hearing, [, words = '']: readonly string[]): Reply | undefined {
  const wanted = readRepeat(words)?.rest ?? words
  const found = scheduledTasksOf(world)
    .all(userId)
    .find(({ enabled, title }) => enabled && wanted.includes(title))
  return found && does(stopSchedule, { id: found.id })
}

export const scheduleWishes: readonly Wish[] = [
  {
    heard: /^(?:好的?|可以|确认|同意|行|没问题|嗯+|对)[吧呀啊的，,。!！~]*$/,
    lead: ({ question }) =>
      question.includes('你点了确认') ? says('点一下上面卡片里的“确认执行”就好，这一步得你自己来。') : undefined,
  },
  { heard: /每周收到一次回顾提醒/, lead: () => says(REVIEW) },
  {
    after: REVIEW,
    lead({ text, ...hearing }) {
      const [when = '', ...question] = text.split(/[，,。\n]+/)
      const asked = question.join('，').replace(/^(?:问我?|想问|问题是)[：:]?/, '')
      const day = when.replace(/^每?(?=周|星期|礼拜)/, '每')
      return schedule({ ...hearing, text: `${day}提醒我回顾这一周${asked && `：${asked}`}` }) ?? says(REVIEW)
    },
  },
  {
    heard: /定时任务.*(?:执行|回顾|检查|怎么样|情况)|(?:有(?:哪些|什么)|看看|我的)(?:我的)?定时(?:任务|提醒)/,
    lead: () => does(tellSchedules, {}),
  },
  { heard: STOP, lead: stop },
  {
    heard:
      /每(?:隔|小时|半小时|[\d一两二三四五六七八九十]+个?(?:小时|分钟|天|周)).*(?:提醒|叫)我|(?:提醒|叫)我.*每(?:隔|小时|半小时|[\d一两二三四五六七八九十]+个?(?:小时|分钟|天|周))/,
    lead: ({ text }) =>
      NO_WISH.test(text) ? undefined : says('隔几小时、隔几天的提醒我还不会。可以定成每天、每周或每月的一个时间。'),
  },
  {
    heard: /^(?!.*[?？吗了]).*每个?(?:周|星期|礼拜)(?![一二三四五六日天末\d]).*(?:提醒|叫)我(?!.*次)/,
    lead: () => says(DAY),
  },
  {
    after: DAY,
    lead: complete((earlier, answer) =>
      earlier.replace(/每个?(?:周|星期|礼拜)/, answer.replace(/^每?(?=周|星期|礼拜)/, '每')),
    ),
  },
  { heard: /每|工作日|天天|逢/, lead: schedule },
  { after: HOUR, lead: complete((earlier, answer) => `${earlier}，${answer}`) },
  {
    after: MORNING,
    lead: complete((earlier, answer) =>
      /[点:：]/.test(answer) ? `${earlier}，${answer.replace(/^改?[成到为]/, '')}` : '',
    ),
  },
]
