/** Which of the user's todos a sentence is about. */
import type { Todo } from '../resources/todos.ts'
import { quoted } from '../steward/wording.ts'
import { isReminderOf, remindersOf } from '../tools/remindBefore.ts'
import { piecesOf } from './likeliest.ts'
import { EDGES } from './phrases.ts'
import { hourBeside } from './readHours.ts'
import { readNumber, readWhen } from './readWhen.ts'
import { VERBS } from './splitTasks.ts'
import { asks, type Hearing, type Reply } from './Wish.ts'

const POINTING =
  /刚[才刚]?(?:的|说的)?|上面的?|(?:这|那)(?:个|件|条|项)?(?:事情?|待办)?|的?待办(?:事项)?|的?(?:事情?|提醒|标题|名字|内容)$|^它$|(?:说|通知我?|那边)+$/g

/** "快递取了" is about "取快递". */
const lettersOf = (words: string) => Array.from(words.replace(/[的把给去完好了我也都\s]/g, '')).sort()

/** 送货那个 · 老孙那批货 */
const POINTED_AT = /[这那][个条件项批次份场顿]/
const POINTED_LAST = /[这那][个条件项](?:的?(?:待办|提醒|事))?$/

/** Of all that has a title, what the words name: the same ones, a part of them, or letters that both share. */
export function findNamed<Titled extends { title: string }>(among: readonly Titled[], words: string): Titled[] {
  const [, quotedName] = /[“"「『]([^”"」』]+)[”"」』]/.exec(words) ?? []
  const wanted = (quotedName ?? words.replace(POINTING, '')).replace(EDGES, '').toLowerCase()
  if (!wanted) return []
  const letters = lettersOf(wanted)
  const different = [...new Set(letters)]
  const shared = ({ title }: Titled) => different.filter((letter) => title.toLowerCase().includes(letter)).length
  const ways: ((each: Titled) => boolean)[] = [
    ({ title }) => lettersOf(title.toLowerCase()).join() === letters.join(),
    ({ title }) => title.toLowerCase().includes(wanted) || wanted.includes(title.toLowerCase()),
    (each) => different.length > 1 && shared(each) === different.length,
  ]
  const found = ways.map((isMeant) => among.filter(isMeant)).find(({ length }) => length)
  if (found || !POINTED_AT.test(words)) return found ?? []
  // What is pointed at stands there, though under another name.
  const most = Math.max(...among.map(shared))
  const isNear = most >= different.length / 2 && most >= (POINTED_LAST.test(words) ? 1 : 2)
  return isNear ? among.filter((each) => shared(each) === most) : []
}

/** 吃药 of what is called 降压药: half of what the words name is enough. */
export function findLoosely<Titled extends { title: string }>(
  among: readonly Titled[],
  words: string,
): Titled | undefined {
  const pieces = piecesOf(words)
  const things = pieces.filter((piece) => !VERBS.includes(piece))
  const meant = things.length ? things : pieces
  const shared = ({ title }: Titled) => meant.filter((piece) => title.includes(piece)).length
  const most = Math.max(0, ...among.map(shared))
  return most && most >= meant.length / 2 ? among.find((each) => shared(each) === most) : undefined
}

const STILL_MEANT = 3

/** What 小汐 has made or told of last; a thank-you may stand between. */
export const lastNaming = ({ answers }: Hearing): string =>
  answers.slice(0, STILL_MEANT).find((reply) => /「[^]+」/.test(reply)) ?? ''

const LISTED_BEFORE = 8
/** 上面第二个 · 最后那条 */
const IN_ORDER = /^(?:上面|刚才)?的?(?:第([一二三四五六七八九十\d]{1,2})|最后[一那])[个条件项](?:待办|事)?的?$/

/** Without a name it is the one that 小汐 has just spoken of. */
export function findTodos(hearing: Hearing, words: string, among: Todo[] = hearing.todos()): Todo[] {
  const [isInOrder, place = ''] = IN_ORDER.exec(words) ?? []
  const at = isInOrder ? (place ? readNumber(place) : 2) : 0
  // 第三个改到周六, after the second was ticked off: counted in the list that was shown.
  const shown = hearing.answers
    .slice(0, LISTED_BEFORE)
    .map((answer) => [...answer.matchAll(/「([^」]+)」/g)].map(([, title]) => title))
    .find(({ length }) => length >= at)
  const nth = at ? (place ? shown?.[at - 1] : shown?.at(-1)) : undefined
  if (nth) return among.filter(({ title }) => title === nth).slice(0, 1)
  const { day, time, rest } = readWhen(words, hearing.clock)
  const wanted = rest.replace(POINTING, '').replace(EDGES, '').toLowerCase()
  // 八点那条
  if (!wanted && time) {
    const ofHour = among.filter((todo) => todo.time && todo.time === hourBeside(time, words, todo.time))
    const ofDay = ofHour.filter(({ date }) => date === day)
    return ofDay.length ? ofDay : ofHour
  }
  // "明天的会" names one, "买了" only the one that was spoken of.
  if (!wanted || (wanted.length < 2 && !day)) {
    const reply = lastNaming(hearing)
    const told = among.filter(({ title }) => title.includes(wanted) && reply.includes(quoted(title)))
    // 起床 stands only for what it was set for.
    const alarms = told.length > 1 ? told.flatMap((other) => remindersOf(hearing.world, other).map(({ id }) => id)) : []
    const spokenOf = told.filter((todo) => !alarms.includes(todo.id))
    return day ? spokenOf.filter(({ date }) => date === day) : spokenOf
  }
  const meant = findNamed(among, rest)
  const reminders = meant.filter((todo) => meant.some((other) => isReminderOf(todo, other)))
  // Who speaks of an appointment doesn't mean what reminds of it: 开庭 · 开庭的提醒
  const isOfReminder = reminders.length > 0 && /提醒|闹[钟铃]|[叫喊]我/.test(words)
  const found = isOfReminder ? reminders : meant.filter((todo) => !reminders.includes(todo))
  const ofDay = found.filter(({ date }) => date === day)
  // The same todo of several days: the earliest is meant.
  return (ofDay.length ? ofDay : found).sort((a, b) => a.date.localeCompare(b.date))
}

const LONGEST_CHOICE = 30

/** Does it with the one that is meant, or asks which; `sentence` names it in full. */
export function withTodo(
  found: readonly Todo[],
  sentence: (title: string) => string,
  act: (todo: Todo) => Reply | undefined,
): Reply | undefined {
  const [todo] = found
  const titles = [...new Set(found.map(({ title }) => title))]
  if (!todo || titles.length === 1) return todo && act(todo)
  const choices = titles.map(sentence).filter(({ length }) => length <= LONGEST_CHOICE)
  return asks('是哪一件？', choices.slice(0, 3))
}
