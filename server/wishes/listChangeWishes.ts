/** 洗衣液不用买了 · 鸡不买了，买条鱼 · 再带件冲锋衣: a part of what stands in one todo. */
import type { Todo } from '../resources/todos.ts'
import { quoted } from '../steward/wording.ts'
import { isReminder } from '../tools/remindBefore.ts'
import { deleteTodo, renameTodo } from '../tools/todoChanges.ts'
import { completeTodo, createTodos } from '../tools/todoTools.ts'
import { findTodos, lastNaming, withTodo } from './findTodos.ts'
import { justNamed } from './justSaidWishes.ts'
import { EDGES, POLITE } from './phrases.ts'
import { readWhen } from './readWhen.ts'
import { does, says, type Hearing, type Reply, type Wish } from './Wish.ts'

const TAKE = '进|补|买|带|拿|取|准备|装|订|交|领|捎|备|放|洗|写'
const MEASURE = '(?:[\\d一两二三四五六七八九十半几]*[个只条件瓶袋包盒斤把双张本份套箱桶支根盆杯罐提点些])'
/**
 * Takes small words, verb and amount off the front: 再买两瓶牛奶 gives the verb 买 and leaves 牛奶. The
 * lookahead at the end keeps at least one letter, so a part that is only 包 stays as it is.
 */
const VERB = new RegExp(`^(?:再|还|要|得|去|顺便|和|给[一-龥]{1,3}?(?=[买带备准装]))*(${TAKE})?${MEASURE}?(?=.)`)
const bare = (part: string) => part.replace(VERB, '')
const verbOf = (part: string) => VERB.exec(part)?.[1] ?? ''

/** 去超市，牛奶、洗衣液: its parts, and every second one is the mark between them. */
const split = (title: string) => title.split(/([、，,：]|(?<=.)[和跟](?=[^，,、]{1,8}(?:$|[，,、])))/)

/** Only of a list: what stands first, before a comma, is the thing itself. */
function placeOf(title: string, thing: string): number {
  // Names stand at the even places of `parts` and marks at the odd ones; the result is such an
  // even place, or -1. 牛奶 is found inside 鲜牛奶, but a single letter must end the name: 鱼 finds 鲈鱼
  // and not 鱼丸.
  const parts = split(title)
  return parts.findIndex((part, at) => {
    const name = bare(part)
    const isMeant = name === thing || (thing.length > 1 ? name.includes(thing) : name.endsWith(thing))
    return at % 2 === 0 && parts.length > 1 && (at > 0 || /[、和跟]/.test(parts[1]!)) && isMeant
  })
}

/**
 * Takes one thing out of the title or puts `instead` in its place. Then the verb is kept and the
 * amount is not: with 鱼 for 鸡, 买两只鸡、葱 becomes 买鱼、葱.
 */
function without(title: string, thing: string, instead = ''): string {
  const [at, parts] = [placeOf(title, thing), split(title)]
  const [part = '', next = ''] = [parts[at], parts[at + 2]]
  if (instead) parts[at] = `${verbOf(part)}${instead}`
  else if (/[、和跟]/.test(parts[at + 1] ?? '') && !/[、和跟]/.test(parts[at - 1] ?? '')) {
    // 去药店买胖大海和金银花
    const before = verbOf(part) || part.slice(0, part.indexOf(thing)).replace(new RegExp(`${MEASURE}$`), '')
    // The first of an enumeration goes together with the mark behind it, and its verb moves on:
    // 买牛奶、面包 without 牛奶 is 买面包. A next part with a verb of its own keeps that one. Later things go
    // with the mark before them.
    parts.splice(at, 3, verbOf(next) ? next : `${before}${next}`)
  } else parts.splice(at - 1, 2)
  return parts.join('')
}

/** 帐篷借到了 · 露营：帐篷、炉子: of a list only what is named is done. */
export function tickOff({ id, title }: Pick<Todo, 'id' | 'title'>, told: string): Reply {
  const things = /[、：]/.test(title)
    ? split(title)
        .filter((_, at, { length }) => at % 2 === 0 && length > 1)
        .slice(title.includes('：') ? 1 : 0)
        .map(bare)
    : []
  // A one-letter name is not looked for, yet it still counts in `things`: of 买牛奶、鱼 the words 牛奶买了
  // leave 买鱼.
  const done = things.filter((thing) => thing.length > 1 && told.includes(thing))
  const rest = done.reduce((words, thing) => without(words, thing), title)
  // 土豆西红柿都买了 leaves the rest.
  const isPart = done.length > 0 && done.length < things.length && (done.length > 1 || !/[都全]|齐/.test(told))
  return isPart && rest.length > 1 ? does(renameTodo, { id, title: rest }) : does(completeTodo, { id })
}

const NOT_WANTED = new RegExp(
  `^(?:把|那个?|[，,])*([^，,。]{1,14}?)(?:就|也|都|先|还是|咱们?|我|已经)*(?:(?:不|别|甭)(?:用|要|必|需要)?(?:再|去)?(?:${TAKE})?(?:了|啦)|(?:${TAKE})(?:好|到|完|齐|过)?(?:了|啦)|(?:从[^，,]{1,10}?)?(?:去掉|划掉|拿掉|删掉|删了|去了|算了))[吧啊哈]*(?:[，,。！!\\s]+([^]*))?$`,
)
/**
 * Reads what follows the first clause: 买条鱼 gives 鱼, while 还有两瓶 begins with no such verb, so the
 * thing is taken out and nothing comes instead.
 */
const INSTEAD = new RegExp(`^(?:就|改|换成?|还是)*(?:${TAKE})${MEASURE}?([^，,。]{1,10}?)[吧啊。！!]*$`)

/** 合同他们自己打印，不用带了 · 帐篷借不到，不带了 · 奶粉我婆婆买了: the thing stands first. */
const FIRST = new RegExp(
  `^([^，,]{2,16})[，,]\\s*(?:就|也|都|先)*(?:(?:不|别)(?:用|要|必)再?(?:${TAKE})了?|不再?(?:${TAKE})了)(?:[，,][^]*)?[吧啊。！!]*$|^([^，,]{3,12})(?:${TAKE})(?:好|过)?了[。！!]*$`,
)

function takeFirst(hearing: Hearing, [said = '', before = '', did = '']: readonly string[]): Reply | undefined {
  const clause = before || did
  // 老抽生抽买了
  const several = hearing.todos().filter(({ title }) => bare(title).length > 1 && clause.includes(bare(title)))
  if (did && several.length > 1) return { deeds: several.flatMap(({ id }) => does(completeTodo, { id }).deeds!) }
  for (const todo of hearing.todos().filter((each) => !isReminder(each))) {
    const parts = split(todo.title).filter((_, at) => at % 2 === 0)
    // 洗发水 looks like something to be washed.
    const thing = parts.flatMap((part) => [part, bare(part)]).find((name) => name.length > 1 && clause.startsWith(name))
    if (!thing) continue
    if (parts.length > 1 && !/[、和跟：]/.test(todo.title)) continue
    if (did && parts.filter((part) => clause.includes(bare(part))).length > 1) return tickOff(todo, clause)
    if (parts.length > 1) return placeOf(todo.title, thing) < 0 ? undefined : takeOut(hearing, [said, thing])
    return did ? does(completeTodo, { id: todo.id }) : does(deleteTodo, { ids: [todo.id] })
  }
  return undefined
}
/** 外婆牙不好，香蕉换成蛋糕吧 */
const SWAP = /(?:^|[，,])(?:把)?([^，,]{1,8}?)(?:换|改)[成为]([^，,]{1,10}?)[吧啊了。！!]*$/

function swap(hearing: Hearing, [, from = '', to = '']: readonly string[]): Reply | undefined {
  const { day, time, about } = readWhen(to, hearing.clock)
  // New words that tell a day or a time, as in 改成周五, are about when and not what, so no title is
  // changed.
  const todo = day || time || about ? undefined : hearing.todos().find(({ title }) => title.includes(from))
  return todo && from.length > 1 ? does(renameTodo, { id: todo.id, title: todo.title.replace(from, to) }) : undefined
}

/** 不用买了, but not 剪头发不去了 */
const NO_NEED = new RegExp(`(?:不|别|甭)(?:用|要|必|需要)?再?(?:${TAKE})`)

function takeOut(hearing: Hearing, [said = '', named = '', more = '']: readonly string[]): Reply | undefined {
  const things = named.split(/[、和跟]/).map((thing) => bare(thing.replace(EDGES, '')))
  const todos = hearing.todos().filter((todo) => !isReminder(todo))
  // 买鸡蛋 may stand by itself.
  const [own] = todos.filter(({ title }) => things.includes(bare(title)))
  // 糖浆先不进了，还有两瓶
  if (own && !NO_NEED.test(said)) return undefined
  // 剪头发不去了 is called off, 面包不用带了 is done with.
  if (own)
    return bare(own.title) === own.title ? does(deleteTodo, { ids: [own.id] }) : does(completeTodo, { id: own.id })
  // 休息，把被子拿去洗 is no list.
  const lists = todos.filter(({ title }) => /[、和跟：]/.test(title)).reverse()
  const todo = lists.find(({ title }) => things.every((thing) => thing && placeOf(title, thing) >= 0))
  // 吸奶器不用买了
  const [list] = lists.filter(
    ({ title }) => !split(title).some((part) => bare(part).length > 1 && said.includes(bare(part))),
  )
  // This is answered only for a list that was named just before and has none of its longer names
  // in the sentence; otherwise the words may be about something else.
  if (!todo && list && /(?:不|别)(?:用|要|必)?再?买/.test(said) && lastNaming(hearing).includes(quoted(list.title)))
    return says(`好，${quoted(list.title)}里本来就没有它。`)
  if (!todo) return undefined
  const [, instead = ''] = INSTEAD.exec(more) ?? []
  // Each step works on what the one before left. A thing without a place empties the words, and
  // they stay empty, so nothing is renamed: once 牛奶 is out of 牛奶、面包, 面包 stands alone and is no
  // part of a list.
  const title = things.reduce(
    (words, thing) => (placeOf(words, thing) < 0 ? '' : without(words, thing, instead)),
    todo.title,
  )
  // 待产包：产褥垫, and that is bought as well.
  if (/：/.test(todo.title) && !/：./.test(title)) return does(completeTodo, { id: todo.id })
  return title.length > 1 ? does(renameTodo, { id: todo.id, title }) : undefined
}

/**
 * A word like 再, 还 or 也 must come first, or 带上 itself, so a plain 买牛奶 is not heard as an addition.
 */
const MORE = new RegExp(
  `^(?:再|还|另外|顺便|也|记得|(?=带上))(?:帮我|给我|得|要|有|把|记得|需要)*(加上?|(?:${TAKE})上?)${MEASURE}?([^，,。\\d]{1,12}?)[吧呗啊]*(?:[，,。！!][^]*)?$`,
)
const NO_THING = /提醒|闹|目标|习惯|分钟|打卡|[天次遍钱块首]$|日记|笔记|什么|啥|吗/
/** 带身份证去银行激活社保卡 is no list. */
const LONGEST_PART = 6
const IS_LIST = /、|超市|菜场|市场|买|赶集/

/**
 * The thing goes behind the last part that fits, and what follows stays: 带伞，去公园 with 带 and 水壶 is
 * 带伞、水壶，去公园. Where none fits it goes to the end: 徒步 becomes 徒步，带冲锋衣, or 徒步、冲锋衣 for 加.
 */
function withMore(title: string, verb: string, thing: string): string {
  const parts = split(title)
  // A short part fits by its own verb. One behind 、 has often none, so there it is enough that the
  // title has the verb somewhere, as for 水壶 in 带伞、水壶.
  const fits = (part: string, at: number) =>
    (verbOf(part) && (verb === '加' || verbOf(part) === verb) && bare(part).length <= LONGEST_PART) ||
    (parts[at - 1] === '、' && (verb === '加' || title.includes(verb)))
  const last = parts.reduce((found, part, at) => (at % 2 === 0 && fits(part, at) ? at : found), -1)
  if (last < 0) return verb === '加' ? `${title}、${thing}` : `${title}，${verb}${thing}`
  parts[last] += `、${thing}`
  return parts.join('')
}

function addTo(hearing: Hearing, [said = '', how = '', thing = '']: readonly string[]): Reply | undefined {
  const { clock } = hearing
  const { day, time } = readWhen(said, clock)
  const todo = justNamed(hearing)
  if (!todo || day || time || NO_THING.test(thing) || /[?？]/.test(said)) return undefined
  // withMore compares with verbs as VERB reads them, so 带上 has to become 带.
  const verb = how.replace(/上$/, '')
  // 带伞, and then 再买包烟, are two things.
  if (verb === '买' && !IS_LIST.test(todo.title)) return undefined
  return does(renameTodo, { id: todo.id, title: withMore(todo.title, verb, thing) })
}

/** 饭卡那个再加个充电宝 */
const ADD_TO = /^([^，,。]{2,12}?)(?:那个|那条|那件|里)[，,]?(?:再|也)?加(?:上|一?[个条样])([^，,。]{1,16}?)[吧。!！]*$/

/** 泳衣泳帽记得带 */
const MORE_LAST =
  /^([^，,。]{1,10}?)(?:也|千万|一定|别忘了?|记得|得|要)+(带|拿|买|装)上?(?:[，,]?(?:也|一起)?加(?:进去|上))?[吧啊。！!]*$/

/** 美缝剂师傅自带 · 鱼我爸去买 */
const BY_OTHERS =
  /^([^，,。]{1,8}?)(?:由|让|叫|是)*(?:我们?家?[爸妈哥姐弟妹]|我?(?:爸妈?|妈妈?|老[公婆]|婆婆|公公|同事|朋友|室友)|师傅|表?[哥姐弟妹]|[他她]们?|别人|酒店|家里|学校|单位|公司)(?:自己|会|来|去|负责|那边|那儿|都|也)*(?:自带|自备|[买带拿备出有发送](?:了|的|着)?|准备)(?:[，,](?:就|也|都)*不(?:用|要|必)?[买带]了?)?[吧。!！]*$/

/** 小葱家里还有 · 跳绳够用，不买了 */
const IN_STOCK =
  /^([^，,。]{1,8}?)(?:家里|店里|冰箱里?|厨房|车上|那边|单位|学校)(?:都|也)?(?:还有?|有)(?:的|了|呢|[一两三几半\d][一-龥])*(?:[，,](?:就|也|都|先)*(?:不|别)(?:用|要|必)?[买带拿]了?)?[吧。!！]*$/

/** 衬衫带一件就行 · 泳衣带两套 */
const HOW_MANY = new RegExp(`^([^，,。]{1,8}?)(?:${TAKE})(${MEASURE})(?:就[行好够]了?|吧|够了)*[。!！]*$`)

function count(hearing: Hearing, [, thing = '', many = '']: readonly string[]): Reply | undefined {
  const todo = hearing.todos().find(({ title }) => title.includes(thing) && !isReminder({ title }))
  // An amount that is already there is replaced: 带两件衬衫 becomes 带一件衬衫. Only letters and digits of
  // the thing go into the pattern, because other typed signs could have a meaning in it.
  const title = todo?.title.replace(new RegExp(`${MEASURE}?${thing.replace(/[^\p{L}\p{N}]/gu, '')}`, 'u'), many + thing)
  return todo && title && title !== todo.title ? does(renameTodo, { id: todo.id, title }) : undefined
}

function leaveOut(hearing: Hearing, found: readonly string[]): Reply | undefined {
  const own = hearing.todos().find(({ title }) => /^(?:[买带]|准备)/.test(title) && bare(title) === found[1])
  return own ? does(deleteTodo, { ids: [own.id] }) : takeOut(hearing, found)
}

/** 帮我把买菜划掉 */
const TICKED = new RegExp(
  `^${POLITE}把?([^，,。]{1,20}?)(?:[这那][个条件项])?(?:可以|就|也|都|给我|帮我)*(?:划掉|勾掉|勾上|打个?勾|划了|勾了|标记?(?:成|为)?(?:已经?)?完成)[吧了啦]*[。！!]*$`,
)

export const listChangeWishes: readonly Wish[] = [
  {
    heard: TICKED,
    lead(hearing, [, name = '']) {
      const found = findTodos(hearing, name)
      if (found.length)
        return withTodo(
          found,
          (title) => `${title}做完了`,
          ({ id }) => does(completeTodo, { id }),
        )
      // What is a part of some list does exist, so it must not be answered that nothing was found.
      const isListed = hearing.todos().some(({ title }) => placeOf(title, name) >= 0)
      return isListed || name.length < 2 ? undefined : says(`待办里没有找到${quoted(name)}，也就没有勾什么。`)
    },
  },
  ...[BY_OTHERS, IN_STOCK].map((heard) => ({ heard, lead: leaveOut })),
  { heard: HOW_MANY, lead: count },
  {
    heard: ADD_TO,
    lead(hearing, [, name = '', more = '']) {
      const [todo] = findTodos(hearing, name)
      if (todo) return does(renameTodo, { id: todo.id, title: withMore(todo.title, '加', more) })
      // 行李那个再加个感冒药, of 带护照 and 带牙刷
      const isListed = hearing.earlier.some((words) => words.includes(name) && /清单|单子|要[带买]|、/.test(words))
      const one = isListed && hearing.todos().find(({ title }) => /^[带买]/.test(title))
      return one ? does(createTodos, { todos: [{ title: one.title[0] + more, date: one.date }] }) : undefined
    },
  },
  { heard: MORE_LAST, lead: (hearing, [said = '', thing = '', verb = '']) => addTo(hearing, [said, verb, thing]) },
  { heard: NOT_WANTED, lead: takeOut },
  { heard: FIRST, lead: takeFirst },
  { heard: SWAP, lead: swap },
  { heard: MORE, lead: addTo },
]
