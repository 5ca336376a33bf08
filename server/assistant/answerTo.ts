/** What 小汐 says where nothing is asked for, or nothing that it can do. */
import { gistOf } from '../gist/gistOf.ts'
import { ADVICE } from './kindWords/advice.ts'
import { OTHERS, type Answer } from './kindWords/Answer.ts'
import { ANSWERS, IN_DANGER } from './kindWords/answers.ts'
import { FIRST_WISHES, NEAR, NO_ANSWER, NOT_ABLE, NOT_UNDERSTOOD } from './kindWords/failures.ts'
import { GOOD_TIMES } from './kindWords/goodTimes.ts'
import { BEREAVED, HAPPY_TEARS, QUARREL } from './kindWords/hardTimes.ts'
import { LISTENED, PRESENT, STILL_SAD, STORIES, UNSURE } from './kindWords/stories.ts'

/**
 * The app says this by itself, when a chat begins with a record. What stands in that may speak of sleep, of a sum, or of
 * what is to be done.
 */
export const SHARED = /分享了一(?:个目标|篇日记|笔记账)：/

const TO_SHARED: readonly Answer[] = [
  { about: /分享了一个目标：/, texts: ['一步一步来，先做最小的那一步就好。'] },
  { about: /分享了一篇日记：/, texts: ['我看过了，谢谢你给我看。这一天里，你最想留住哪一刻？'] },
  { about: /分享了一笔记账：/, texts: ['看到了，这笔已经在账上。想说说它吗？'] },
]

/** Whoever tells more tells of many things, and one word of feeling doesn't answer them all. */
const MOST_LETTERS = 120
const MARKS = /[，,。！!；;~\s]+|(?<=[?？])(?=[^?？])/
/** Somebody asked for it, or it might be so: nothing that 小汐 is to do. */
const TOLD = new RegExp(
  `(?:${OTHERS}|老[一-龥]|师|板|医生|邻居|有人)[^，,。！!？?]{0,12}(?:说|问|讲|叫|喊|让|请|催|提醒|帮|给|约)|就好了|谢|以前|小时候|你(?:怎么|为什么)[没不]`,
)
const FOR_ME =
  /^(?:小汐|你|请|麻烦|拜托|那|再|先|就|现在|能不能|可不可以|可以|能|我想让?|我要)*(?:(?:请你?|帮|教|替)我(?!们)|帮忙|帮(?=[^我]{2})|给我(?!.*了)|打开(?!是)|关闭|关掉|设置|删除|取消(?!了)|新建|创建|添加|播放|停止|[查找搜量算写画录换改调加放发记](?:一?下|一?[个条张首段份点些]|成|到(?!了)))/
const TO_ME =
  /(?:提醒|叫)我(?!.*了|.{0,3}(?:老师|[叔哥姐姨爷奶师]))|(?<!人)帮我(?![^，,。]{1,6}[了的])|[替给]我[^，,。]{0,6}一下$|^别再?提醒|^你?(?:能不能|可不可以)|^把(?!子|我|.*[了过着])|^请(?![问我]|.*了)/
const QUESTION =
  /[?？]$|吗$|(?<!(?:还|没|正|在|着|才|可|不|了|谁知道)[^，,。]{0,8})呢$|为什么|(?<!(?:^|[^有])没有?)(?:怎么|什么|啥|是个么|谁(?!知道呢?[。!！~]*$)|干嘛|咋|哪(?![敢会]|舍得|好意思|能想))(?![都也]|还没|这么|那么)|多[少久大高远长重]|先[^，,。]{1,8}还是先|是[^，,。]{1,6}还是[^，,。]{1,6}(?:$|[，,])|喃$|([一-龥])[^，,。]{0,3}还是[^，,。]{0,3}\1|(?<![十好这那后前头]|没有?|们|值|才)几(?!(?<=[了过]几)[个位只条句本张].{2})|(?<!想[^，,。]*)来着|有没有|((?![时动得])[一-龥])不\2|可不可以/
/** What has happened, or how it is. */
const STORY = /了|过|着|才|还|都|觉得|感觉|昨天|今天|明天|后天|刚|最近|没|我|真|好|太|很|又|[呀啊]$/
/** Asks for something without saying for whom: 亮度调到最低 */
const ORDER =
  /[调设改换切开关删停发存导打](?:到|成|为|掉|开|出|给)|^(?:来|推荐|[念唱画讲]一?[首个幅段])|^(?:总结|翻译|解释|介绍|分析|整理)一?下/
export const isTold = (text: string) =>
  !isWish(text) &&
  !isQuestion(text) &&
  (STORY.test(text) || (text.length > 4 && !ORDER.test(text.replace(REPORTED, ''))))

/** Whatever it sounds like: 外孙说想吃我包的饺子，把我给乐的 */
const asksNothing = (text: string) => {
  const [first] = gistOf(text)
  // 换座位了，换到最后一排，黑板能看见: a few clauses make a story.
  const isLong = !/[你您]|[帮给替]我/.test(text) && text.split(MARKS).filter(Boolean).length > 2
  return first?.name === 'talk' && first.share > (isLong ? 0.5 : 0.75)
}

const isWish = (text: string) => {
  if (asksNothing(text)) return false
  const clauses = text.split(MARKS)
  if (
    /^(?:小汐|请|麻烦|[，,\s])*(?:帮我|给我(?!.*了)|麻烦你|请你)|(?:取消|删掉?|关掉?|停掉?|勾掉|记上|记下来?)了?吧[。!！~]*$/.test(
      text,
    )
  )
    return true
  return !TOLD.test(text) && clauses.some((clause) => FOR_ME.test(clause) || TO_ME.test(clause))
}
/** What somebody asked or said, as it is told: 家长问孩子为什么只考了七十二分 */
const REPORTED = /(?<![请想])问(?!你|一?下|题)[^]*$|(?<![你听])(?:说|讲|告诉)(?![的过话你])[^]*(?<![?？])$/
const QUOTED = /[问说][^，,。！!？?]{0,4}[：:][^]*$|(?<![请想])问[我他她们]*[，,][^]*$/
/** 排到我就没了，你说气不气人 */
const SIGHS = /你说[^，,]{0,3}(气|巧|逗|怪|冤|惨|傻|神|绝)不\1人?$/
const UNKNOWN = /(?:[不才]|[他她]自己也)(?:知道|晓得|清楚|忘了)[^]*(?<![?？])$/
const asks = (clause: string) =>
  QUESTION.test(/来着/.test(clause) ? clause : clause.replace(SIGHS, '').replace(REPORTED, '').replace(UNKNOWN, ''))
/** Put to 小汐, which the last clause tells. */
const isQuestion = (text: string) =>
  asks(text.replace(QUOTED, '').split(MARKS).filter(Boolean).at(-1) ?? '') &&
  (IS_PUT.test(text) || !/[了过]/.test(text) || !asksNothing(text))
/** 楼下的石榴树开花了，比去年早了几天 */
const IS_PUT = /[?？]|[吗呢][。!！~]*$|怎么|咋|为什么|你(?:说|觉得|看)|还是/
/** In any of its clauses. */
export const asksSomething = (text: string): boolean => text.split(MARKS).some(asks)

/** With a feeling in it this is still something to be done, and a kind word alone would sound as if it were. */
const DEED = /提醒|待办|打开|关掉|[记设改换删加找查放播存写订买]/
/** 糊了，但是孩子说好吃: what counts comes last. */
const TURN = /^[^]*(?:但是?|可是|不过|幸好|好在|还好)(?!意思)/

function findAnswer(text: string): Answer | undefined {
  if (IN_DANGER.about.test(text)) return IN_DANGER
  if (SHARED.test(text)) return TO_SHARED.find(({ about }) => about.test(text))
  if (text.length > MOST_LETTERS) return undefined
  const [wants, isAsked] = [isWish(text), isQuestion(text)]
  const fits = ({ isNoYes, isAdvice, isSad }: Answer) =>
    wants ? isAdvice && !(isSad && DEED.test(text)) : isNoYes || !isAsked
  const find = (words: string) => ANSWERS.find((answer) => fits(answer) && answer.about.test(words))
  const last = text.replace(TURN, '')
  const found = find(last) ?? find(text)
  // 被夸了，但是我知道是同事做的
  return last !== text && found?.isDear && !found.about.test(last) ? undefined : found
}

/** So few words are all about one thing. */
const SHORT = 16
/** 笑死 · 唉 */
const SIGH = 4

/** What a story comes to stands at its end, or is a sigh; what others said there is not what the teller feels. */
function findPoint(text: string): Answer | undefined {
  const found = findAnswer(text)
  if (!found || found === IN_DANGER || SHARED.test(text) || text.length <= SHORT || !isTold(text)) return found
  const clauses = text.split(MARKS).filter(Boolean)
  const last = clauses.at(-1) ?? ''
  const isOwn = ({ about }: Answer, clause: string) => {
    const at = clause.search(about)
    const said = clause.search(REPORTED)
    return at >= 0 && (said < 0 || at <= said)
  }
  // 我弟结婚，我自己房贷都还不上，说了几句我妈就哭了
  const isHard = /哭了|吵|骂|还不上|难受|心烦|憋屈|生气|翻脸/.test(text)
  const fits = (answer: Answer) =>
    !ADVICE.includes(answer) &&
    (answer === BEREAVED || answer === QUARREL
      ? answer.about.test(text)
      : [last, ...(GOOD_TIMES.includes(answer) && isHard ? [] : clauses.filter(({ length }) => length <= SIGH))].some(
          (clause) => isOwn(answer, clause),
        ))
  return ANSWERS.find(fits)
}

/** Has a kind word for it. */
export const isTalk = (text: string): boolean => !!findAnswer(text)

/** 我叫小陈 · 大家都叫我老王 · 我是李阿姨 */
const NAME =
  /(?:^|[，,。！!\s])(?:我(?:的名字)?叫|(?:大家|别人|朋友)都?叫我|叫我|我是(?=[小老阿][^，,。\s](?:$|[，,。\s])|[小老阿]?[^，,。\s一名个位的](?:阿姨|叔叔?|大爷|大妈|老师|[姐哥])))([一-龥]{0,4}?[a-z]{0,12}?)(?:就[好行]|吧|呀|啊|哦)?(?=$|[，,。！!~\s])/i
/** 我姓何，是一名初中语文老师 */
const FAMILY_NAME =
  /(?:^|[，,。！!\s])我姓([一-龥])(?=$|[，,。！!~\s])(?:[^]{0,24}?(老师|医生|大夫|师傅|护士|律师|教练|教授|阿姨|叔叔|大爷|奶奶)(?=$|[，,。！!~\s]))?/
const NO_NAME = /^了|外卖|什么|一起|起|醒|他|她|去|来/
export const ASK_NAME = '想让我怎么叫你？'

export function nameIn(text: string): string | undefined {
  const [, name = ''] = NAME.exec(text) ?? []
  if (name && !NO_NAME.test(name)) return name
  const [, family, title] = FAMILY_NAME.exec(text) ?? []
  return family && title && family + title
}

/** It does such things: that it couldn't would be wrong. */
const ABLE = /提醒|叫我|[记改删]/
/** Asks for no fact, but what to think of one's own life. */
const OF_LIFE =
  /你(?:说|觉得|看)|会不会|是不是|该不该|值不值|[应还]该|人(?:为什么|活|生|到底)|(?:我|咱|这辈子|人)[^，,。]*(?:能不能|还能|[行好]吗|不[^，,。]{1,4}吗)/

export const KEEP_STORY = '记进随记'
const ASK_KEEP = '想把它留下来吗？'
const TO_KEEP = { question: ASK_KEEP, choices: [KEEP_STORY, '不用了'] }
const LEAST_KEPT = 12

interface Answered {
  text: string
  suggestions?: [string, string]
  /** What would have worked, or what can be done with it. */
  choices?: readonly string[]
  /** Stands above those. */
  question?: string
}

/** What was said in this chat before, the latest first. */
interface Before {
  earlier: readonly string[]
  answers: readonly string[]
}

/** Of a loss people go on telling in words that hold no feeling, until something good comes. */
const GRIEF_LASTS = 6
const SADNESS_LASTS = 2
function moodAfter(earlier: readonly string[]): Answer | undefined {
  const felt = earlier.slice(0, GRIEF_LASTS).map(findPoint)
  const at = felt.findIndex((found) => found?.isSad || found?.isDear)
  const latest = felt[at]
  if (latest?.isDear) return undefined
  return felt.find((found) => found?.isGrief) ?? (at < SADNESS_LASTS ? latest : undefined)
}

export const isLow = (earlier: readonly string[]): boolean => !!moodAfter(earlier)

/** How long no answer comes word for word again. */
const NOT_AGAIN = 10

/** The same words in the same chat get another answer the next time. */
export function answerTo(
  text: string,
  turn: number,
  { earlier, answers }: Before = { earlier: [], answers: [] },
): Answered {
  const lately = answers.slice(0, NOT_AGAIN)
  const pick = (texts: readonly string[], others: readonly string[] = []) => {
    const inTurn = (each: readonly string[]) => each.map((_, at) => each[(turn + text.length + at) % each.length]!)
    const all = [...inTurn(texts), ...inTurn(others)]
    return all.find((each) => !lately.some((said) => said.startsWith(each))) ?? all[0]!
  }
  // 新来的领导比我小十岁，叫我哥
  const name = asksNothing(text) ? undefined : nameIn(text)
  if (name) return { text: `${name}，你好呀！今天过得怎么样？`, suggestions: ['今天很开心', '有点累'] }
  if (FAMILY_NAME.test(text)) return { text: `你好呀，很高兴认识你。${ASK_NAME}` }

  const isHappy =
    /哭|泪/.test(text) &&
    HAPPY_TEARS.about.test(`${earlier[0]?.slice(0, MOST_LETTERS) ?? ''}，${text.slice(0, MOST_LETTERS)}`)
  const found = isHappy ? HAPPY_TEARS : findPoint(text)
  const isStory = isTold(text)
  const mood = moodAfter(earlier)
  const isAsked = isQuestion(text)
  const wasOffered = lately.some((each) => each.endsWith(ASK_KEEP))
  if (found) {
    const others = found.isSad
      ? STILL_SAD
      : isAsked
        ? UNSURE
        : isStory && text.length >= LEAST_KEPT
          ? LISTENED
          : PRESENT
    const said = pick(found.texts, found === IN_DANGER ? [] : others)
    const isDear = isStory && found.isDear && text.length >= LEAST_KEPT
    return isDear && !wasOffered ? { text: said, ...TO_KEEP } : { text: said, suggestions: found.suggestions }
  }
  if (isStory) {
    const isLong = text.length > MOST_LETTERS
    const isSad = mood?.isGrief || (isLong && findPoint(text.slice(-MOST_LETTERS))?.isSad)
    const about =
      mood?.isGrief || isLong || text.split(MARKS).filter(Boolean).length > 2
        ? undefined
        : STORIES.find(([words]) => words.test(text))?.[1]
    const said = pick(about ?? [], isSad ? STILL_SAD : LISTENED)
    return isLong && !isSad && !wasOffered ? { text: said, ...TO_KEEP } : { text: said }
  }
  const near = mood ? undefined : NEAR.find(([words]) => words.test(text))?.[1]
  if (mood && !DEED.test(text)) return { text: pick(isAsked ? UNSURE : STILL_SAD) }
  if (isWish(text))
    return { text: pick(near || ABLE.test(text) ? NOT_UNDERSTOOD : NOT_ABLE), choices: near ?? FIRST_WISHES }
  if (!isAsked) return { text: pick(NOT_UNDERSTOOD), choices: near ?? FIRST_WISHES }
  return OF_LIFE.test(text) ? { text: pick(UNSURE) } : { text: pick(NO_ANSWER), choices: near }
}
