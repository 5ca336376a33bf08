/** What a sentence leads to by its gist, where no row of the table knows its words. */
import { asksSomething } from '../../assistant/answerTo.ts'
import { IN_DANGER } from '../../assistant/kindWords/answers.ts'
import { gistOf, type Gist } from '../../gist/gistOf.ts'
import { findAnswer, FORGOTTEN, isTold } from '../../memory/findKept.ts'
import { recall } from '../../tools/recallTools.ts'
import { createTodo } from '../../tools/todoTools.ts'
import { isOfYear } from '../birthdayWishes.ts'
import { asSettled } from '../putRight.ts'
import { does, type Hearing, type Reply } from '../Wish.ts'
import { called } from './called.ts'
import { isNew, fromRows } from './fromRows.ts'
import { tellAgain } from './keeping.ts'
import { OVER, FEELS, offer, finishTold, offerBill, offerAhead } from './offers.ts'
import { isOfFamily, isSaidOfOthers, isTheirOwn } from './ofOthers.ts'
import { isTimedApart } from './readPlan.ts'
import {
  IS_MONEY,
  SURE,
  CERTAIN,
  LIKELY,
  PLAIN,
  HALF,
  WORTH_KEEPING,
  NEAR,
  STORY,
  SHORT,
  POSSIBLE,
  HARDLY,
  CLAUSES,
  readGists,
  shareOf,
} from './shares.ts'
import { toBuy } from './todoName.ts'
import { WAYS, leadBy } from './ways.ts'

/** A row has looked for something that isn't there. */
const MISSED =
  /没有找到|^每次几点|^每周星期几、几点？$|^想养成什么|^花了多少？$|^想记点什么|^这件事我还不会按时做|^我的名字在|^你还没告诉过我/
/** Whoever says so wants something, however much they tell besides. */
const IS_ASKED =
  /(?<![要来他她人们])帮我|(?<=^|[，,。！!\s你您先都])[替给][我俺额](?![^，,。记]{1,6}了[一个两几\d])|劳驾|劳烦|麻烦[你您]|拜托|唔该|(?<!惦)记(?:下|住|牢|一下|着|到|上|个|吧)|写下来|日记[里中]?吧?[。！!]*$|我[要得]记得|留着|放进|留个底|存(?:着|一下|起来|在?你)|放(?:你|在你|您|在您)|mark|save|note|remind|提醒我|你[^，,]{0,3}列[着上]|(?<!(?:电话|[妈爸婆公爷奶姐哥弟妹他她友]|同[学事]|老[师板])[^，,。]{0,3})[喊催]我|我怕[^，,。]*忘|问我一[下声]|别又?(?:忘|迟到|误)|别[让叫]我|[后点半刻][叫喊]我|叫我(?:$|一[声下]|起|[^，,]{1,10}(?:好了|就[行好]|就可以|[吧吗]))|[你您侬可以就][^，,]{0,3}叫我(?!.{0,3}(?:老师|[叔哥姐姨爷奶师]))|[带领]我[动练做拉活]|忘了?[就可](?:麻烦|完|糟)|能不能|可不可以|能否|盯着|看着点|监督|立个|[弄搞整建]一?个(?:每天)?打卡|你要(?:知道|晓得|记)|[你您]知道一?下|心里有个数|提[前早][^，,]{1,3}个?(?:天|周|星期|礼拜|月|小时|钟头|分钟)(?:吧|就行|就好)/i

/** 每天喂两回猪，这个忘不了，不用你记 */
const IS_DECLINED = /不用[你您](?:帮我)?(?:[记盯管]|打卡|监督|提醒)|不算[^，,]{0,2}习惯/
/** 声音要是个女孩子就好了 · 你说话能不能像个东北人 */
const WISHES_IT_SO =
  /(?:^|[，,。！!])(?:你的?)?(?:字|声音|颜色|背景|屏幕|界面|说话|念)[^，,。]{0,6}要是[^，,。]{1,12}就好了|(?:^|[，,。！!])你(?:说话|讲话|念)[^，,。]{0,6}(?:能不能|可不可以)/
/** 我打算今年看二十本书，去年只看了两本 */
const IS_RESOLVED =
  /(?:^|[，,。！!])我?(?:想|打算|准备|决定)[^，,。了]{0,4}(?:今年|每天|天天|每周|每个?月|年底|月底|年前)[^，,。了]{2,}|(?:今年|年底|年前|月底)(?:之?前)?我?(?:怎么也|说什么也|无论如何|一定|必须)[得要]?[^，,。了]{2,}/

/** 跟室友煮了火锅，两个人才花了60，吃到快十点，好满足: taken as a whole it asks for nothing, whatever stands in it. */
function isPlainStory(words: string): boolean {
  // The first gist counts as the likeliest. To pass for a plain story the words must be almost
  // surely talk, run to at least three clauses and hold no phrase of asking.
  const [whole] = gistOf(words) as [Gist]
  const isLong = words.split(CLAUSES).filter(Boolean).length > 2
  return whole.name === 'talk' && whole.share >= CERTAIN && isLong && !IS_ASKED.test(words)
}

/** Hardly ever is a story so unlike one. */
const NO_STORY = 0.25

/** `told` is what the rows of the table make of the words. It holds, unless these are plainly about something else. */
export function byGist(hearing: Hearing, told: Reply | undefined, isAnswer: boolean): Reply | undefined {
  // What leadTo finds is first checked for being other people's business. After that a bill may be
  // offered with it, unless the user is answering or asks outright.
  const led = unlessTheirOwn(leadTo(hearing, told, isAnswer), hearing, isAnswer)
  const reply = isAnswer || IS_ASKED.test(hearing.words) ? led : offerBill(led, hearing)
  // The offer of a mere note is the weakest reply: finishTold and offerAhead are tried before it,
  // and it stands if they give nothing.
  const isNote = !!reply?.wanted?.deeds?.some(({ tool }) => tool.name === 'write_jotting')
  return reply && !isNote ? reply : (finishTold(hearing) ?? offerAhead(hearing) ?? reply ?? offerToBuy(hearing))
}

/** 鸡蛋吃完了，牛奶也没了，回头我去超市 */
function offerToBuy(hearing: Hearing): Reply | undefined {
  // Reached when nothing else has led anywhere.
  const title = toBuy(hearing.text)
  return title ? offer(does(createTodo, { title }), hearing, WAYS.todo!.offer!) : undefined
}

/** 十点半下晚自习，阿姨还没收摊，多给我加了个蛋，没要钱: an hour makes no plan of what is over. */
const TELLS = /刚(?!好)|[^要快就该]了[一个我两几\d]|没[要收给]|碰[到见]|才[收花]/
function tellsOnly({ deeds = [], wanted }: Reply, { text }: Hearing): boolean {
  // For an offer, the deeds that wait behind the question are judged instead of those done at
  // once.
  const all = wanted?.deeds ?? deeds
  const clauses = text.split(CLAUSES)
  // In the example above three clauses tell of something: 还没收摊, 加了个蛋 and 没要钱. 没要 and 还没 are taken
  // out before TO_DO is tried, because it would read their 要 and 还没 as something still to be done.
  // The length test is needed since `every` holds for an empty list.
  return (
    all.length > 0 &&
    all.every(({ tool }) => /^create_todos?$/.test(tool.name)) &&
    clauses.filter((clause) => TELLS.test(clause)).length > 1 &&
    !/[明后][天早晚]|下周/.test(text) &&
    !TO_DO.test(text.replace(/没要|还没/g, ''))
  )
}

/** 周末都加班，周一别叫我起床啊 */
const NOT_CALLED =
  /^(?!.*(?<!别|不用|不要)(?:提醒|[叫喊催])我).*(?:别|不用|不要)[叫喊催]我(?!忘|迟|误|错|漏)[^，,。]{0,4}[。！!]*$/

function unlessTheirOwn(reply: Reply | undefined, hearing: Hearing, isAnswer = false): Reply | undefined {
  // Stands before the check for answers, so 别叫我 stops a new record even while a question is open.
  // A reply that isn't new, such as stopping a reminder, goes on.
  if (reply && NOT_CALLED.test(hearing.text) && isNew(reply.wanted ?? reply)) return undefined
  if (!reply || isAnswer || IS_ASKED.test(hearing.words)) return reply
  if (isTheirOwn(reply, hearing) || isTalkOf(reply, hearing) || tellsOnly(reply, hearing)) return undefined
  // What concerns the family isn't written down at once: its deeds are put behind a question, and
  // the rest of the reply is dropped.
  return isOfFamily(reply, hearing) ? offer({ deeds: reply.deeds }, hearing, WAYS.bill!.offer!) : reply
}

/** 月考数学112，比上次多9分 aims at nothing. */
const AIMS =
  /想|要|(?<=^|[我还也就，,年月底])得|必须|打算|争取|希望|目标|决定|计划|准备|(?<![\d一二三四五六七八九十]年)前|内|年底|戒|减|[存攒](?!了)|学会|每|坚持|天天/
/** 猫把键盘线咬断了，199买的: what might as well be mere talk is offered to nobody. */
function isTalkOf({ wanted }: Reply, { words }: Hearing): boolean {
  // A reply without `wanted` has no tools here and so is never taken for mere talk; deeds that are
  // done at once pass through.
  const tools = wanted?.deeds?.map(({ tool }) => tool.name) ?? []
  if (!tools.length || !tools.every((name) => /^create_(?:todo|goal)|jotting|finance/.test(name))) return false
  const gists = gistOf(words)
  const [first] = gists as [Gist]
  // 家里装修，我住我姐那儿
  const isHardlyKept = first.name === 'keep' && first.share < LIKELY && !/\d/.test(words)
  // Any of three grounds is enough: a share of talk above NO_STORY, unless a goal was firmly
  // resolved; a note without digits that hardly sounds like one; or a goal whose words aim at
  // nothing.
  return (
    (shareOf('talk', gists) > NO_STORY && !(tools[0] === 'create_goal' && IS_RESOLVED.test(words))) ||
    (isHardlyKept && tools[0] === 'write_jotting') ||
    (tools[0] === 'create_goal' && !AIMS.test(words))
  )
}

const CALLED_OFF = /(?:取消|推迟|改期|延期|改)了/
/**
 * 两点的会取消了，改成四点 becomes 两点的会，改成四点, which can then be read as a new plan. Both `text` and `words`
 * are changed, since the readers use one or the other.
 */
const anew = (hearing: Hearing): Hearing => ({
  ...hearing,
  text: hearing.text.replace(CALLED_OFF, ''),
  words: hearing.words.replace(CALLED_OFF, ''),
})

/**
 * A chain of early returns in which the order decides. What must not be overruled by a guess at
 * the gist returns first, and the shares of the gists are weighed only after that.
 */
function leadTo(hearing: Hearing, told: Reply | undefined, isAnswer: boolean): Reply | undefined {
  const { words } = hearing
  // While a question is being answered the record keeps its name; otherwise it gets a better one
  // before anything else looks at it.
  const read = told && !isAnswer ? called(told, hearing) : told
  // 我记得你会记账，对吧？
  if (/[对是][吗吧么][?？]*$/.test(words)) return read
  // 不用你记 stops what would be newly recorded, but not a change to something that stands already.
  if (!isAnswer && IS_DECLINED.test(words) && (!read || isNew(read))) return undefined
  // A row that merely reports having found nothing counts as no reply further down, so that other
  // ways are still tried.
  const isMissed = !!read?.said && !read.deeds && MISSED.test(read.said)
  if (IN_DANGER.about.test(words) || (read && isOfYear(read))) return read
  const isStory = !isAnswer && isPlainStory(words)
  // A story drops a reply that does nothing or would record something new. One that asks a
  // question or touches an existing record is kept.
  if (isStory && read && !read.question && !read.choices && (!read.deeds || isNew(read))) return undefined
  const gists = readGists(asSettled(words))
  // 妈寄了一箱酸菜，酸菜才值几个钱，不过真是那个味儿: what sounds like a question asks for nothing that was told.
  const isAside = words.length > 2 * SHORT && shareOf('talk', gists) > SURE && !/[?？]|来着/.test(words)
  if (isAside && read?.deeds?.every(({ tool }) => tool === recall) && !isTold(hearing.world, hearing.userId, words))
    return undefined
  // 补胎师傅电话
  const isKnown = words.length <= SHORT && !!read?.deeds?.every(({ tool }) => tool === recall)
  if (isKnown && isTold(hearing.world, hearing.userId, words)) return read
  // 昨晚大棚最低几度 asks for no weather where it was told.
  if ((!read?.deeds || IS_TO_FIND.test(words)) && asksForKept(hearing, gists)) return tellAgain(hearing)
  // A reply that only speaks, and does not report a miss, is final.
  if (read?.said && !read.deeds && !isMissed) return read
  const talk = shareOf('talk', gists)
  // Words of asking don't count where the share of talk reaches STORY, while a wish about the
  // voice or the screen counts at any share.
  const isAsked = (talk < STORY && IS_ASKED.test(words)) || WISHES_IT_SO.test(words)
  // Whoever asks isn't just talking, so talk is taken out and the rest scaled up to fill its
  // place: with talk at 0.4, a share of 0.3 becomes 0.3 / 0.6 = 0.5. The limits further down are
  // compared with these scaled shares.
  const wishes = gists.flatMap(({ name, share }) =>
    name === 'talk' && isAsked ? [] : { name, share: isAsked ? share / (1 - talk) : share },
  )
  const [first] = wishes as [Gist]
  // The verdict comes wrapped in an object, so `known` ends the search even if the reply inside it
  // is undefined.
  const known = read && !isMissed ? fromRows(hearing, read, { gists, first, isAnswer }) : undefined
  if (known) return known.reply
  // 想把《红楼梦》看完，看了三年了，今年怎么也得看完
  const aim = first.name === 'talk' && !read && IS_RESOLVED.test(words) ? wishes[1] : undefined
  // A resolution that sounds mostly like talk gets its second gist tried, if that is a goal or a
  // habit. The result is offered and not done at once.
  const aimed = aim && /goal|habit/.test(aim.name) ? leadBy(aim.name, hearing, true) : undefined
  if (aimed?.deeds) return offer(aimed, hearing, WAYS[aim!.name]!.offer!)
  // Where talk leads, the reply of the table stands, but a report of a miss is dropped rather than
  // said in the middle of a story.
  if (first.name === 'talk') return isMissed ? undefined : read
  if (!isAsked && !read && /todo|keep|habit|goal/.test(first.name) && FEELS.test(words) && !IS_RESOLVED.test(words))
    return undefined
  // 两点的会取消了，改成四点，你三点五十叫我: what doesn't stand there yet is new.
  const isNewOne = isMissed && first.name === 'change' && isTimedApart(hearing.text)
  // The gists go first, then the plan that was to be changed but doesn't exist, and last a search
  // of what is kept. The search hands `read` back if there is one.
  return (
    byWays(hearing, wishes, isAsked) ??
    (isNewOne ? leadBy('todo', anew(hearing), true) : undefined) ??
    byWhatIsKept(hearing, read, gists)
  )
}

/** These lead nowhere unless something stands that they speak of: they may be tried first. */
const headStart = ({ name }: Gist) => (/change|done/.test(name) ? 0.15 : 0)

/**
 * Gives the least share a gist needs before its way is tried. byWays passes isUnasked as true just
 * for the first wish, when nothing is asked; the runners-up get by with POSSIBLE, or NEAR for a
 * goal.
 */
function leastFor(gist: Gist, isUnasked: boolean, isFew: boolean): number {
  if (headStart(gist)) return NEAR
  // A way without an offer can't be put as a question first, so it has to be likelier.
  if (!WAYS[gist.name]?.offer) return LIKELY
  // 18克粉出36克液 counts, and is no goal.
  if (!isUnasked) return gist.name === 'goal' ? NEAR : POSSIBLE
  if (gist.name === 'keep') return WORTH_KEEPING
  return /habit|goal/.test(gist.name) || (IS_MONEY.test(gist.name) && isFew) ? HALF : PLAIN
}

const TO_DO = /必须|务必|怕[^，,]*忘|[让叫]我?[买带拿交取]|[要该去]|得[给把买交做写带过]|还没|别忘|记得|提醒|待办/
const isOfToday = ({ deeds = [] }: Reply, { words, today }: Hearing) =>
  words.length > SHORT &&
  !TO_DO.test(words) &&
  deeds.some(({ input }) => {
    // Today's date without an hour reads like a tale of the day; with an hour it may well be a
    // plan.
    const { date, time } = input as Partial<Record<string, string>>
    return date === today && !time
  })

/** 昨天提醒我那个点我正开会 · 客户拜访取消吧: neither is to be done. */
const isNoPlan = ({ deeds = [] }: Reply, { today }: Hearing) =>
  deeds.some(({ tool, input }) => {
    const { title = '', date = today } = input as { title?: string; date?: string }
    return tool.name === 'create_todo' && (date < today || /取消[掉了]?$/.test(title))
  })

/** Who wants to see something asks for it, and a goal is named as one. */
const IS_NAMED = /recall|progress|plans|sums|goal/
/**
 * Gists of what is still to come; byWays leaves them out of its second round when the words tell
 * of something that is over.
 */
const IS_AHEAD_OF = /todo|repeat|habit|change|keep/

/** The likeliest that leads anywhere; what can't be a story leads to what is at all possible. */
function byWays(hearing: Hearing, wishes: readonly Gist[], isAsked: boolean): Reply | undefined {
  // leadTo has removed talk from the wishes of whoever asks, so looking for it there would find
  // nothing to read a share from.
  const talk = isAsked ? 0 : wishes.find(({ name }) => name === 'talk')!.share
  const likely = firstWay(hearing, wishes, isAsked, (each) =>
    leastFor(each, each === wishes[0] && !isAsked, hearing.words.length <= 2.6 * SHORT),
  )
  // The second round, with its lower limits, is for words that can hardly be a story and show no
  // feeling. All others keep the result of the first, even if that is undefined.
  if (likely || talk > NO_STORY || FEELS.test(hearing.words)) return likely
  const isOver = OVER.test(hearing.text)
  const possible = wishes.filter(({ name }) => !IS_NAMED.test(name) && !(isOver && IS_AHEAD_OF.test(name)))
  // A way that can be offered is tried from POSSIBLE on, since the user may still say no. The
  // others need NEAR.
  return firstWay(hearing, possible, isAsked, ({ name }) => (WAYS[name]?.offer ? POSSIBLE : NEAR))
}

function firstWay(
  hearing: Hearing,
  wishes: readonly Gist[],
  isAsked: boolean,
  leastOf: (gist: Gist) => number,
): Reply | undefined {
  const talk = isAsked ? 0 : wishes.find(({ name }) => name === 'talk')!.share
  const near = wishes
    .slice(0, 3)
    .filter(({ name, share }) => share > talk || !/todo|habit/.test(name))
    .sort((a, b) => b.share + headStart(b) - a.share - headStart(a))
  // Inside the loop `continue` gives the next gist its chance, while `return` settles the matter
  // for all of them.
  for (const each of near) {
    const { name, share } = each
    const way = WAYS[name]
    // 昨晚忘了说，打车回来三十二，帮我补上
    const isToBook = isAsked && IS_MONEY.test(name) && /记|补上/.test(hearing.words)
    const reply = way && share >= leastOf(each) ? leadBy(name, hearing, share >= SURE || isToBook) : undefined
    // 帮我p个图，把后面的人去掉 is nothing for the user to do.
    if (name === 'todo' && wishes[0]!.name === 'cannot') continue
    // 今天给一个老奶奶剪头发，她说剪短点 tells of the day.
    // 十号线睡过站两次
    const isPast = share < SURE && OVER.test(hearing.words) && !TO_DO.test(hearing.words)
    if (name === 'todo' && !isAsked && reply && (isPast || isOfToday(reply, hearing))) continue
    if (!way || !reply || isNoPlan(reply, hearing)) continue
    // 第17家VC，对方全程看手机 may sound like a note, 我吃芒果会过敏 is to be remembered.
    const isStory = !isAsked && (name === 'todo' || reply.deeds?.some(({ tool }) => tool.name === 'write_jotting'))
    const isOfOthers = !isAsked && (name === 'goal' || (isStory && name === 'keep')) && isSaidOfOthers(hearing.text)
    if (!reply.deeds || !way.offer || (share >= (isStory ? CERTAIN : SURE) && !isOfOthers)) return reply
    // 老张家欠我两千一 is no bill yet.
    const isKept = reply.deeds.every(({ tool }) => /remember|jotting/.test(tool.name))
    const isTask = reply.deeds.every(({ tool }) => /create_todo/.test(tool.name))
    const isGoal = reply.deeds.every(({ tool }) => tool.name === 'create_goal')
    // Nobody is asked whether a secret is to be written down.
    if (isKept && !isAsked && /密码|口令/.test(hearing.words)) return undefined
    // The question follows from what the deeds do and not from the gist that led here: a bill that
    // turns out to be something to remember is offered in the words of `keep`.
    return offer(
      reply,
      hearing,
      (isKept && WAYS.keep?.offer) || (isTask && WAYS.todo?.offer) || (isGoal && WAYS.goal?.offer) || way.offer,
    )
  }
  return undefined
}

const ON_DEVICE = /^(?:letters|look|voice|sound|calm|workout|focus|manner)$/

/** 请帮我找找陈小姐那份要求 is no question. */
const IS_TO_FIND = /^(?:请|麻烦|劳驾|[你您]|先|再|帮我?|替我|给我)*[找翻查]一?[找翻查下](?!工作|对象|时间|人)/

/** 防疫站电话，快，猪不吃食了 */
const IS_NEEDED = /^[^，,。\d是有打]{2,8}(?:电话|密码|号码|地址|尺码|度数)[，,]/

function asksForKept({ world, userId, words }: Hearing, gists: readonly Gist[]): boolean {
  const [{ name, share }] = gists as [Gist]
  // 小舅子说啥时候还来着？他媳妇今天问起来
  if (IS_TO_FIND.test(words) || /来着[?？，,。]/.test(words))
    return findAnswer(world, userId, words).found.some(({ kind }) => kind !== 'chat')
  // 有人来找八几年的菜谱，想写进日记 · 字能弄大点不？老花镜又不知道搁哪儿了
  const isWish = ON_DEVICE.test(name) ? share >= SURE : !!WAYS[name]?.offer && share >= LIKELY
  // The lookup stands last, so it runs when the words have already passed as a question with some
  // share of recall.
  return (
    !isWish &&
    shareOf('recall', gists) > HARDLY &&
    (asksSomething(words) || FORGOTTEN.test(words) || IS_NEEDED.test(words)) &&
    isTold(world, userId, words)
  )
}

/** 谁借我钱了？ */
function byWhatIsKept(hearing: Hearing, read: Reply | undefined, gists: readonly Gist[]): Reply | undefined {
  const { world, userId, words } = hearing
  // Half the share that asksForKept demands is enough here, because everything else has failed by
  // now.
  if (read || shareOf('recall', gists) < HARDLY / 2) return read
  // 儿子学号
  const isNamed = words.length <= SHORT && !/[了把]/.test(words) && isTold(world, userId, words)
  // A bare name of a few characters is looked up without any question in it; longer words must ask
  // something and also have a match.
  return isNamed || (asksSomething(words) && findAnswer(world, userId, words).found.length)
    ? tellAgain(hearing)
    : undefined
}
