/** 不喷了，都冻死了 · 他说上午没空，下午来 · 换到五楼了: said of what 小汐 has just spoken of, without its name. */
import type { Todo } from '../resources/todos.ts'
import { quoted } from '../steward/wording.ts'
import { isReminder, remindersOf } from '../tools/remindBefore.ts'
import { repeatedOf, stopSchedule } from '../tools/scheduleTools.ts'
import { deleteTodo, moveTodos, renameTodo } from '../tools/todoChanges.ts'
import { completeTodo, tellDay } from '../tools/todoTools.ts'
import { clausesOf } from './byGist/readPlan.ts'
import { findTodos } from './findTodos.ts'
import { piecesOf } from './likeliest.ts'
import { HOUR, NUMBER, PART_OF_HOUR } from './phrases.ts'
import { hourBeside } from './readHours.ts'
import { readMinutes } from './readMinutes.ts'
import { inSameWeek, readWhen } from './readWhen.ts'
import { OTHER_DAYS, tellFixed } from './scheduleWishes.ts'
import { asks, does, type Hearing, type Reply, type Wish } from './Wish.ts'

/** The one that the latest answer names. */
export function justNamed({ question, todos, world }: Hearing): Todo | undefined {
  if (/删掉/.test(question)) return undefined
  const named = todos().filter((each) => !isReminder(each) && question.includes(quoted(each.title)))
  // 三点接侄子，两点半叫我出发: the alarm goes with it.
  const alarms = named.length > 1 ? named.flatMap((each) => remindersOf(world, each).map(({ id }) => id)) : []
  const [todo, ...others] = named.filter(({ id }) => !alarms.includes(id))
  return others.length ? undefined : todo
}

const againNamed = ({ world, userId, question }: Hearing) =>
  repeatedOf(world, userId).find(({ title }) => question.includes(quoted(title)))

const sharesLetter = (title: string, words: string) => piecesOf(words).some((piece) => title.includes(piece))

/** 又约不上人，算了不打了 */
function giveUp(hearing: Hearing, [, verb = '']: readonly string[]): Reply | undefined {
  const [todo, again] = [justNamed(hearing), againNamed(hearing)]
  // The verb has to fit the title. 不打了 gives 打, which 打球 contains, while a general verb such as 去
  // or 弄 fits whatever title was named.
  const isMeant = ({ title }: { title: string }) =>
    /^(?:[去来用要弄搞做]|用[提叫喊].*)$/.test(verb) || Array.from(verb).some((letter) => title.includes(letter))
  if (again && isMeant(again)) return does(stopSchedule, { id: again.id })
  // 后面几天不用叫了, of what stands on each day
  const { title = '' } = todo ?? hearing.todos().find((each) => hearing.question.includes(quoted(each.title))) ?? {}
  const ids = hearing.todos().flatMap((each) => (each.title === title ? each.id : []))
  return title && isMeant({ title }) && (todo || ids.length > 2) ? does(deleteTodo, { ids }) : undefined
}

/**
 * Has no anchor of its own. It serves twice, to recognise the message in `justSaidWishes` and to
 * cut the speaker off in `moveAsTold`, so a new word here affects both.
 */
const OTHERS =
  '(?:[他她]们?|人家|对方|师傅|医生|大夫|护士|老师|客户|老板|领导|房东|物业|社区|店[里家]|快递员?|医院|学校|[老小][一-龥]|[一-龥]{1,2}(?:总|哥|姐|叔|姨|经理|主任))'

/** 他说上午没空，下午来 · 医生让五点去拿 */
function moveAsTold(hearing: Hearing): Reply | undefined {
  const { text, clock, today } = hearing
  const todo = justNamed(hearing)
  // Only the last clause tells the new time, and the greedy match cuts it after the last 说, 让, 叫
  // or 改到: 医生让五点去拿 leaves 五点去拿.
  const last =
    clausesOf(text)
      .at(-1)
      ?.replace(/^.*(?:[说让叫]|[改换推挪](?:到|成)?)/, '') ?? ''
  const { day, time, about, rest } = readWhen(last, clock, todo?.date)
  // A question, or words with 提醒 or 叫我, are no move even if they name a time.
  if (!todo || (!day && !time && !about) || /[?？]|提醒|[叫喊催]我/.test(text)) return undefined
  // 班主任让带两张照片，下周一 is something new.
  const said = text.replace(new RegExp(`^${OTHERS}[^，,]{0,4}(?:说|让|叫|讲|通知)`), '')
  // In 班主任让带两张照片，下周一 the speaker is cut off first, then 带 speaks for a new task unless the words
  // share a piece with the title.
  const isNew = /[带交买写做准备开]/.test(said) && !sharesLetter(todo.title, said)
  // What is left beside the time may be filler such as 来 or 吧, or nothing at all. Other words have
  // to share a piece with the title, or the message is about something else.
  const isBare = /^(?:再|才|到|来|去|也|都|没问题|行|可以|有空|方便|吧|了|[上下]午|[早晚]上)*$/.test(rest)
  if (isNew || (!sharesLetter(todo.title, rest) && !isBare)) return undefined
  const at = time ? hourBeside(time, last, todo.time) : about
  const date = day && !/^\d/.test(last) && day !== today ? inSameWeek(day, last, todo.date) : todo.date
  return does(moveTodos, { ids: [todo.id], date, time: at ?? todo.time ?? undefined })
}

/** 再发十分钟 */
function addMinutes(hearing: Hearing, [said = '']: readonly string[]): Reply | undefined {
  const { clock } = hearing
  const todo = justNamed(hearing)
  const { minutes } = readMinutes(said)
  if (!todo?.time || !minutes) return undefined
  const moment = Math.max(clock.at(todo.date, todo.time), Date.now()) + minutes * 60_000
  return does(moveTodos, { ids: [todo.id], date: clock.day(moment), time: clock.time(moment) })
}

/**
 * A free word of two to eight characters counts as a place only right after words such as 改在 or
 * 地点改到. Elsewhere it has to end like a place, with 楼 or 店 for example.
 */
const PLACE =
  '(?:线[上下]|(?:腾讯)?会议|zoom|[一-龥\\da-z]{1,8}(?:楼|医院|室|店|厅|馆|校区|门口?|站|广场|酒店|公园)|(?<=改[在去]|地[点方](?:改|换|挪|定)[到成在])[一-龥]{2,8}?(?=了|吧|$))'
/**
 * The first group is what moves and may be empty, the second is the place. 改 alone is enough
 * before 线, as in 改线上.
 */
const TO_PLACE = new RegExp(
  `^([^，,]{0,8}?)(?:地[点方]|位置|又)*(?:(?:改|换|挪|定)(?:到|成|在)了?|改(?=线))(${PLACE})(?:了|吧)?[。！!]*(?:[，,][^]*)?$`,
  'i',
)

function movePlace(hearing: Hearing, [, name = '', place = '']: readonly string[]): Reply | undefined {
  const todo = (name && findTodos(hearing, name)[0]) || justNamed(hearing)
  const { day, time, about } = readWhen(place, hearing.clock)
  // 改到 also introduces times, so a place that reads as a day or an hour is not written into the
  // title.
  if (!todo || day || time || about) return undefined
  // The last character tells which part of the title to replace: 五楼 ends in 楼, so 三楼开会 becomes
  // 五楼开会.
  const kind = place.slice(-1)
  // 二楼会议室 becomes 五楼会议室.
  const before = new RegExp(`[一二三四五六七八九十\\d]{1,3}${kind}|(?<=[在去到，])[^，在去到]{1,8}${kind}`).exec(
    todo.title,
  )?.[0]
  // With no place of that kind in the title, the new one is appended: 牙医 and 五楼 give 牙医，五楼.
  const title = before ? todo.title.replace(before, place) : `${todo.title}，${place}`
  return does(renameTodo, { id: todo.id, title })
}

/** 会开完了，开了两个半小时 */
function finishNamed(hearing: Hearing, [, words = '']: readonly string[]): Reply | undefined {
  // 烤上了，再过二十五分钟叫我
  const todo = /(?:提醒|[叫喊催])我/.test(hearing.text) ? undefined : justNamed(hearing)
  return todo && findTodos(hearing, words).includes(todo) ? does(completeTodo, { id: todo.id }) : undefined
}

/** 那天还有别的事没 */
function tellThatDay({ earlier, clock }: Hearing): Reply | undefined {
  // Messages that name no day add nothing to the list, so the first one that does decides.
  const day = earlier.flatMap((words) => readWhen(words, clock).day ?? [])[0]
  return day ? does(tellDay, { date: day }) : undefined
}

/** 关了, right after 九点提醒我关煤气, is no word for the music. */
export const shutNamed: Wish = {
  heard: /^(?:已经|都|我)?关(?:好|掉|上)?了[。！!]*$/,
  lead(hearing) {
    const todo = justNamed(hearing)
    // The title has to contain 关, as 关煤气 does.
    return todo?.title.includes('关') ? does(completeTodo, { id: todo.id }) : undefined
  },
}

/** 网课上完了，停掉吧: said of a reminder, not of the music. */
export const stopNamed: Wish = {
  // 瑜伽这周取消 means a single time.
  heard:
    /^(?![^]*(?:[这本下]个?(?:周|星期|礼拜)|[今明后][天晚]|[这一][次回]))[^]*(?:停掉|停了|停一停|取消)[吧啊。！!]*$/,
  lead(hearing) {
    const again = /[?？]/.test(hearing.text) ? undefined : againNamed(hearing)
    return again && does(stopSchedule, { id: again.id })
  },
}

/** 改天再说 · 过几天再去吧 · 先放一放 */
const SOME_DAY =
  /^(?:算了|唉|哎|那|我|就|先|还是|[，,])*(?:(?:改天|过(?:两|几|些)天|过阵子|以后|回头|下次|晚点|等等|有空|缓两天|迟点)(?:再(?:说|看|去|弄|约|办|做|讲|打|来|搞|定|买)?|吧)+|(?:先)?(?:放一?放|缓一?缓|不急|搁着|拖一?拖|往后放放))[吧了啊。！!]*(?:[，,][^，,]{1,12})?$/

function putOff(hearing: Hearing): Reply | undefined {
  const todo = justNamed(hearing)
  // Only asks. The date stays as it is until a choice is made.
  return todo && asks(`好，${quoted(todo.title)}改到哪天？`, ['改到明天', '改到这周六', '改到下周一', '先删掉'])
}

/** 打了没人接，待会儿再打 */
const LATER_TODAY =
  /^[^，,]{0,12}(?:没|不在|占线|不通|关门|排队|人(?:太|好)?多)[^，,]{0,6}[，,][^，,]{0,4}(?:待会儿?|等会儿?|一会儿?|晚点|等下|过会儿?)再[^，,]{1,4}[。！!]*$/

function tryAgain(hearing: Hearing): Reply | undefined {
  const todo = justNamed(hearing)
  const choices = ['改到半小时后', '改到一小时后', '改到明天']
  return todo && asks(`好，${quoted(todo.title)}先留着。什么时候再提醒你？`, choices)
}

export const justSaidWishes: readonly Wish[] = [
  { heard: LATER_TODAY, lead: tryAgain },
  { heard: SOME_DAY, lead: putOff },
  { heard: /^(?:那|当)天[^，,]{0,6}(?:事|安排|空|忙|活动)[^，,]{0,4}$/, lead: tellThatDay },
  {
    heard:
      /^(?![^]*(?:[改换]|[?？]))(?:[^，,]{1,12}[，,])?(?:算了|[，,]|就|都|先|也|我们?)*(?:(?:这|那|后面|剩下|接下来)[^，,不]{0,8})?不(?:想|用|打算)?([一-龥]{1,3})了[吧啊。!！]*(?:[，,][^]*)?$/,
    lead: giveUp,
  },
  { heard: new RegExp(`^${OTHERS}[^，,]{0,4}(?:说|让|叫|讲|通知|改|换|推|挪|提前)`), lead: moveAsTold },
  // 今天人多，播到十点
  {
    heard: new RegExp(`^(?:[^，,]{1,10}[，,])?[一-龥]{1,2}到(?:${PART_OF_HOUR})?${HOUR}[吧了。！!]*$`),
    lead: moveAsTold,
  },
  { heard: new RegExp(`^再[一-龥]{0,2}?(?:半|${NUMBER})个?(?:小时|分钟)[吧。！!]*$`), lead: addMinutes },
  { heard: TO_PLACE, lead: movePlace },
  {
    heard:
      /^(?![^，,]*(?:改|换|推|挪|延|提前|取消|不|别|点))([^，,。！!]{1,12}?)(?:[做办弄忙搞开上看吃打]?完|好|过)?了[，,。！!][^?？没还]+$/,
    lead: finishNamed,
  },
  {
    // 改成两天一次吧
    heard: OTHER_DAYS,
    lead(hearing) {
      const again = /改|换/.test(hearing.text) ? againNamed(hearing) : undefined
      // The title is put back behind 提醒我, so that `tellFixed` reads a whole request: 吃药 gives
      // 提醒我吃药.
      return again && tellFixed(`提醒我${again.title}`)
    },
  },
]
