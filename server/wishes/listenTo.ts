import { withoutInvented } from '../assistant/speech.ts'
import type { Block } from '../chat/blocks.ts'
import { isPrivate, type Message } from '../messages.ts'
import type { Todo } from '../resources/todos.ts'
import { openTodos } from '../steward/openTodos.ts'
import { isReminder } from '../tools/remindBefore.ts'
import { userClock, type UserClock } from '../userClock.ts'
import type { World } from '../World.ts'
import { likeliest } from './likeliest.ts'
import { markLists } from './markLists.ts'
import { withNextTime } from './nextTime.ts'
import { DAY, NUMBER } from './phrases.ts'
import { withoutSlip } from './putRight.ts'
import type { Hearing } from './Wish.ts'

/** A card that is quoted stands before the words. */
const QUOTED_CARD = /^\[(.{1,10}卡片)\][^]*\[\/\1\]\s*/
export const withoutCard = (said: string): string => said.replace(QUOTED_CARD, '')

/** A question with choices stands in the text as the token of its block; a card below the words has none. */
type Asked = Message & { uiSpec?: { id: string; spec: Block }[] }
function withQuestions({ content, uiSpec }: Asked): string {
  const questionOf = ({ root, elements }: Block) => (elements[root]!.props as { question?: string }).question ?? ''
  return (uiSpec ?? []).reduce((text, { id, spec }) => text.replace(`[[ui:${id}]]`, questionOf(spec)), content)
}

/** A question for a yes or no names first what would be done. */
function offeredIn({ uiSpec }: Asked): string | undefined {
  const spec = uiSpec?.at(-1)?.spec
  const { question = '', options = [] } = (spec?.elements[spec.root]?.props ?? {}) as {
    question?: string
    options?: string[]
  }
  return question.endsWith('吗？') ? options[0] : undefined
}

/** Says nothing of the wish. "谢谢你提醒我" stays, or it would be one. */
const MANNERS =
  /(?<=^|[，,。！!；;\n])(?:[，,！!\s]|btw(?![a-z])|你好|您好|嗨|哈喽|亲(?=[，,！!])|(?:姑娘|闺女|孩子|丫头)[啊呀]|小汐[啊呀哦]?|在(?:吗|么|不在?)(?=[，,。!！?？\s]+[^\s])[?？。]*|我(?:是说|的?意思是)|[哦噢啊]对|对了|不好意思|(?:算了吧?[，,\s]+)?那就?(?=[每提叫喊记改今明后下周])|算了吧?[，,\s]+(?:还是)?(?=.{0,12}(?:提醒|[叫喊]|帮)我)|那(?=[请麻帮你就算])|请问(?:一下|我|你|您)?|(?:麻烦|劳驾)(?:你|您|一下)*|拜托(?:你|您)?|(?:我?[跟和]|给)你[说讲](?![过话])(?:一?[下声])?(?:[个件]?事儿?)?[啊呀哈]?|请(?=[你您帮把提每在给再记替])|(?<=请)[你您]|(?:谢谢|辛苦)(?:你|您)?(?:了|啦)?(?=[，,。！!\s]|$))+/g

/** 帮我记一下哈 */
const SOFTENED =
  /(?<=[^哈哦噢嘛\s]{3})(?!哈哈)(?:哈|(?<!花)呗|哦|噢|嘛|哟|呐|咯|喽)+(?=[。!！~\s]*(?:$|[，,]))|(?<=(?:记一?下|提醒我)吧?)[，,]?(?:千万)?(?:别|不要)(?:忘[了记]?|迟到|错过)了?(?=[。!！~]*$)/g

/** 你能每天八点提醒我吃药吗 is a wish. */
const KINDLY =
  /(?:^|[，,。！!])(?:小汐|你)*(?:能不能|可不可以|能|可以|方便)(?:再|也|帮|提醒我|[叫喊催]我|每|[早晚明今后下周]|把|给我|替|记)[^，,。！!?？]{0,60}$/
function asWish(text: string): string {
  const [, asked = ''] = /^([^]{2,200}?)吗?[?？]*$/.exec(text) ?? []
  return asked !== text && KINDLY.test(asked) ? asked : text
}

/** In what is typed without marks a blank stands between two clauses, but not before a sum: 午饭 26 */
const BLANK = /(?<=[一-龥])[ \t]+(?=[一-龥])/g

/** Many keyboards write Latin marks between Chinese words. */
const LATIN_MARKS = /(?<=[一-龥])[ \t]*([,!?;:])[ \t]*(?=[^\d]|$)/g
const HAN_MARKS: Partial<Record<string, string>> = { ',': '，', '!': '！', '?': '？', ';': '；', ':': '：' }

/** As people say it at home. */
const DIALECT: readonly [RegExp, string][] = [
  [/啥子/g, '什么'],
  [/听日/g, '明天'],
  // 物业费下周一去交算了
  [/(?<=[再去来就改][^，,。]{1,5})(?<![这那]个?|都|就)(?:算了|得了)(?=[。！!]*$)/g, '吧'],
  // 明天不是要下雪嘛
  [/不是(?=[要有][^，,。?？]{1,12}[嘛吗么][，,])/g, ''],
  // 昨天说好的今天去送饭
  [/(?:昨天|前天|上次|之前)?(?:说|约|讲)好了?的?(?=(?:今|明|后)[天早晚]|(?:下|这)?周[一二三四五六日天][^，,]*去)/g, ''],
  // 米也没了油也没了
  [/(?<=没了)(?=[^，,。]{1,4}[也都]没了)/g, '，'],
  // 护膝买好啦
  [/(?<=[一-龥])啦(?=$|[，,。！!])/g, '了'],
  [/恰(?=[饭粉面烟酒槟])/g, '吃'],
  [/廿/g, '二十'],
  [/aa(?=了|制|下来|\d)/gi, 'AA'],
  [/说我一[声下]|remind\s?me(?:\sto)?/gi, '提醒我'],
  [/(?<=[\d一二三四五六七八九十百千])蚊/g, '块'],
  [/[后下]半夜/g, '凌晨'],
  [/(?<=[半\d一两三四五六七八九十])个钟(?:头(?=[以之]?后)|(?!头))/g, '个小时'],
  // 一天三次，你看着提醒我
  [/你?看着(?=提醒我|[叫喊催]我)/g, ''],
  // 先放待办里 · 写进日程
  [
    /(?<=[，,。])(?:先|就|帮我)*[放记加列写存][到进在入]?我?的?(?:待办|日程)(?:清单|事项|表)?[里中上]?头?(?=[吧嘛啦呗。！!]*$)/g,
    '放进待办',
  ],
  // 三点半要去接孙子，早一点跟我讲
  [/(?<=[，,\s])早一?点儿?(?=跟我[说讲]|提醒我|告诉我)/g, '提前半小时'],
  // 把这事给我列上
  [/(?<=[，,。])(?:先|就|你|帮我|给我|把这[事些个]儿?)*列(?:上|着|起来?)(?=[吧嘛呗。！!，,]|$)/g, '放进待办'],
  // 明天夜里十二点的班，晚上十点四十喊我: of the evening before
  [/(?<=[今明后]天)(?:夜里|晚上|半夜)(?:十二|12)点的班/g, '上夜班'],
  // 往后挪半个点儿
  [/(?<=半)个点儿?(?=[以之]?[前后]|[吧再，,。]|$)/g, '个小时'],
  [/(?<![警转报相宣上])告(?=我(?!们))/g, '告诉'],
  [/跟我讲(?=$|[，,。一])/g, '跟我说'],
  // 到点儿响一下
  [/(到(?:点|时候?))儿?响一?[下声]|(到点)儿?(?:说|吱|喊)一?[下声]/g, '$1$2提醒我'],
  // 狗狗疫苗下个月该打了，二十号左右
  [
    /下个?月([^，,。\d一二三四五六七八九十]{1,12}[，,])(?:大概|就|差不多)?([\d一二三四五六七八九十]{1,3}[号日])(?:左右)?/g,
    '下个月$2$1',
  ],
  // 高压锅再过十五分钟叫我去关
  [
    /(?<=^[^，,。\s\d再]{2,8})(?=再过(?:[\d一二两三四五六七八九十半]{1,3})个?(?:分钟|小时|钟头)后?(?:[叫喊催]我|提醒我))/g,
    '，',
  ],
  // 药酒要泡四十天，泡好了告诉我
  [
    /([泡腌炖煮发烤晾煲蒸])((?:[\d一二两三四五六七八九十半]{1,3})个?(?:天|分钟|小时|钟头|星期|礼拜|月))[，,]\1?好了?(?:告诉|[叫喊]|提醒)我/g,
    '$1$2后提醒我',
  ],
  // 眯二十分钟，到点叫我
  [/(?<=分钟|小时|钟头)[，,\s]*到(?:点|时候?)[你您]?(?=[叫喊催提])/g, '后'],
  // 我眯二十分钟，叫我
  [/(?<=[眯睡躺歇][\d一二三四五六七八九十半]{1,3}个?(?:分钟|小时|钟头))[，,\s]*(?=[叫喊]我)/g, '后'],
  // 我睡会儿，两点把我喊起来: no getting up in the morning
  [
    /(?<=[睡眯躺歇](?:一?会儿?|一下|一觉)[^，,]{0,4}[，,][^，,]{0,8})(?:把我[叫喊弄](?:起来|醒)|[叫喊弄]醒我|[叫喊]我起来)/g,
    '叫我',
  ],
  // 记一下周六结账 is of this week.
  [/(?<=[记说]一)下(?=(?:周|星期|礼拜)[一二三四五六日天])/g, '下，'],
  [/([上下])昼/g, '$1午'],
  [/后晌/g, '下午'],
  [/[头前]晌/g, '上午'],
  [/晌午头?/g, '中午'],
  [/今黑(?:了|上|里|夜)?/g, '今晚'],
  [/([今明后昨])儿个?(?!子)/g, '$1天'],
]

/** 12 月 25 号 10 点, 10 分钟 */
const WITHIN_TIME =
  /(?<=\d)[ \t]+(?=个?(?:月(?![底初中末结])|小时|分钟|星期)|[点号日天周年分秒])|(?<=\d[ \t]*[月号日])[ \t]+(?=\d)/g

/** 在周三上午八点提醒我 */
const AT =
  /^在(?=每|大?[今明后][天早晚]|下?个?(?:周|星期|礼拜)[一二三四五六日天]|[早晚]上|[上下]午|[\d一二两三四五六七八九十]{1,3}[点月号:：])/

const SPAN = `(?:半|${NUMBER})个?半?(?:小时|钟头|分钟|刻钟|天|周|星期|礼拜)`
const BEFORE_IT = new RegExp(
  `(?<=[，,])到?([^，,]{1,4}?)[之以]?前(?=${SPAN}(?:就|再|来)*(?:提醒|告诉|通知|[叫喊催]我|说一))`,
)
/** 下午三点开会，会前半小时叫我: before what was told. */
const beforeTold = (text: string): string =>
  text.replace(BEFORE_IT, (said: string, thing: string, at: number) =>
    text.slice(0, at).includes(thing.slice(-1)) ? '提前' : said,
  )

/** Words without what stands around the wish. */
export const asMeant = (words: string): string =>
  beforeTold(
    withoutSlip(
      asWish(
        DIALECT.reduce((said, [word, meaning]) => said.replace(word, meaning), markLists(words))
          .replace(LATIN_MARKS, (_, mark: string) => HAN_MARKS[mark]!)
          .replace(WITHIN_TIME, '')
          .replace(BLANK, '，')
          .replace(/[~～]+(?=$|[，,。！!\s])/g, '')
          // 叫我阿静就行～我每周一休息
          .replace(/(?<=[行好啦呀吧哦呢嘛哈的])[~～]+/g, '，')
          .replace(MANNERS, '')
          .replace(SOFTENED, '')
          .replace(AT, '')
          .replace(/[，,\s]+$/, ''),
      ),
    ),
  )

/** The story of a day holds many words that would be a wish elsewhere. */
export const MOST_LETTERS = 500
/** Nobody names a longer one, and to look for it would keep everybody waiting. */
export const LONGEST_NAME = 200
const MOST_TODOS = 1000

/** Messages that a turn may still refer to. */
const MOST_BEFORE = 40

/** 吃完饭提醒我吃药: the next meal to come. */
const atMeal = (text: string, clock: UserClock): string =>
  text.replace(
    /(?<=^|[，,]|[等我])吃(?:完了?|过|了)饭(?=[^]*(?:提醒|[叫喊催]我))/,
    clock.time() < '13' ? '吃完午饭' : '吃完晚饭',
  )

const ON_NIGHT_DUTY =
  /^(?!.*(?:下了?夜班|[叫喊弄吵]醒|起床|起来|补觉|睡)).*(?:夜班|大夜|值夜|守夜|通宵|[今明]晚[^，,]{0,4}值班|晚上[^，,]{0,3}值班)/
/** 周五晚上值班，凌晨一点提醒我巡楼 */
const AFTER_EVENING = /(?:明晚|(?:明天|(?:周|星期|礼拜)[一二三四五六日天])(?:晚上?|夜班|值))[^]*[，,]凌晨/
const SMALL_HOURS = new RegExp(
  `(?<!(?:午|晚上?|早上?|晨|夜里?|\\d|[一二三四五六七八九十])\\s*)(?=(?:[1-4一二两三四](?=[点:：])|[56五六]点[^，,]*(?:巡|查|量|换药|交班|抽血)))`,
)
/** 今晚值夜班，两点钟喊我去巡一圈: of the morning after. */
function atNight(text: string): string {
  const isDuty = ON_NIGHT_DUTY.test(text)
  if (!isDuty && !AFTER_EVENING.test(text)) return text
  const [, next = '', day = ''] = /([上下]?个?(?:周|星期|礼拜))([一二三四五六日天])/.exec(text) ?? []
  const weekday = day && `${next}${'二三四五六日一'['一二三四五六日'.indexOf(day.replace('天', '日'))]}`
  const night = `${/明[天晚]/.test(text) ? '后天' : weekday}凌晨`
  return AFTER_EVENING.test(text) ? text.replace(/(?<=[，,])凌晨/, night) : text.replace(SMALL_HOURS, night)
}

const ON_THAT_DAY = /(?<=^|[，,。])([^，,。\s]{2,8})[那当]天(?!是)/

/** 验厂那天早上七点叫我: the day on which it stands among the todos. */
function withItsDay(text: string, todos: () => Todo[]): string {
  const [, name = ''] = ON_THAT_DAY.exec(text) ?? []
  const [month, day] =
    (name &&
      likeliest(
        todos().filter((todo) => !isReminder(todo)),
        ({ title }) => title,
        name,
      )
        ?.one.date.split('-')
        .slice(1)) ||
    []
  return day ? text.replace(ON_THAT_DAY, `${Number(month)}月${Number(day)}日`) : text
}

/** 我每次都忘带饭卡，五点半叫我拿一下: why one asks is no part of the wish, and it comes only once. */
const FORGETS =
  /(?<=^|[，,。！!\s])(?:[^，,。！!\d]{0,14}(?:放哪|在哪)[^，,。！!\d]{0,6}|我?(?:也|都|又|给)+)忘[了记]*[，,。！!](?:反正)?|(?<=^|[，,。！!\s])我?(?:每次|老是?|总是?|经常)+都?(?:会|得)?忘[^，,。！!]*[，,。！!]/g
/** 舞蹈课平时都是上午，你周六三点半喊我送她: what is usual asks for nothing on a day of its own. */
const USUALLY = new RegExp(`(?<=^|[，,。！!\\s])平时[^，,。！!叫喊提]{1,8}[，,。！!](?=[^]*(?:${DAY}|今天))`, 'g')
const withoutForgetting = (text: string) =>
  /提醒我|[叫喊催]我|[跟和给]我说/.test(text) ? text.replace(FORGETS, '').replace(USUALLY, '') : text

/** The words of a turn as they were meant. `before` is what was said in this chat until then. */
export function listenTo(world: World, userId: string, said: string, before: readonly Message[]): Hearing {
  const clock = userClock(world, userId)
  // What lies in the private space by now is told on to none.
  const latest = before.slice(-MOST_BEFORE).filter((message) => !isPrivate(world, message))
  const wordsOf = (role: string) =>
    latest.flatMap((message) => (message.role === role ? withQuestions(message).trim() || [] : [])).reverse()
  const answers = wordsOf('assistant')
  // Nothing is done on words that nobody said. Over hundreds of blanks the patterns would go for a second.
  const typed = withoutInvented(withoutCard(said))
    .trim()
    .replace(/(\s\s)\s+/g, '$1')
  const words = withoutForgetting(withoutSlip(markLists(typed)))
  const [question = ''] = answers
  const today = clock.day()
  const last = latest.filter(({ role }) => role === 'assistant').at(-1)
  const offered = last && offeredIn(last)
  let open: Todo[] | undefined
  const todos = () =>
    (open ??= openTodos({ world, userId })
      .filter(({ title }) => title.length <= LONGEST_NAME)
      .slice(0, MOST_TODOS))
  return {
    world,
    userId,
    // A longer one is no wish.
    text:
      words.length > MOST_LETTERS
        ? words
        : withItsDay(withNextTime(atNight(atMeal(asMeant(words), clock)), clock), todos),
    words,
    todos,
    clock,
    today,
    question,
    offered,
    answers,
    earlier: wordsOf('user').map(markLists),
  }
}
