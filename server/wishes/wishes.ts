/** How words lead to what 小汐 does. */
import { isTalk, SHARED } from '../assistant/answerTo.ts'
import { againWishes } from './againWishes.ts'
import { asTyped } from './asTyped.ts'
import { billWishes, vagueBillWishes } from './billWishes.ts'
import { birthdayWishes } from './birthdayWishes.ts'
import { byGist } from './byGist/byGist.ts'
import { tellHonestly } from './byGist/settling.ts'
import { callOff } from './callOff.ts'
import { calmWishes } from './calmWishes.ts'
import { countWishes } from './countWishes.ts'
import { debtWishes } from './debtWishes.ts'
import { deviceWishes, timeLeft } from './deviceWishes.ts'
import { diaryWishes, namedNotes } from './diaryWishes.ts'
import { goalWishes } from './goalWishes.ts'
import { habitWishes } from './habitWishes.ts'
import { honestIdeas, honestWishes } from './honestWishes.ts'
import { ideaWishes } from './ideaWishes.ts'
import { inGoodTime } from './inGoodTime.ts'
import { jokeWishes } from './jokeWishes.ts'
import { justSaidWishes, shutNamed, stopNamed } from './justSaidWishes.ts'
import { keepWishes } from './keepWishes.ts'
import { withLimits } from './lasting.ts'
import { leftWishes } from './leftWishes.ts'
import { listChangeWishes } from './listChangeWishes.ts'
import { asMeant, MOST_LETTERS } from './listenTo.ts'
import { lookWishes } from './lookWishes.ts'
import { mannerWishes } from './mannerWishes.ts'
import { memoryWishes } from './memoryWishes.ts'
import { moneyWishes } from './moneyWishes.ts'
import { planChangeWishes } from './planChangeWishes.ts'
import { withoutSlip } from './putRight.ts'
import { recallWishes, toldWishes } from './recallWishes.ts'
import { reckonWishes } from './reckonWishes.ts'
import { scheduleChangeWishes } from './scheduleChangeWishes.ts'
import { scheduleWishes } from './scheduleWishes.ts'
import { listWishes, searchWishes } from './searchWishes.ts'
import { settingWishes } from './settingWishes.ts'
import { lackWishes, shoppingWishes } from './shoppingWishes.ts'
import { skillWishes } from './skillWishes.ts'
import { asStands, standingWishes } from './standsAlready.ts'
import { notAfterAll, todoChangeWishes } from './todoChangeWishes.ts'
import { doneAlready } from './todoDoneWishes.ts'
import { acceptedOffer } from './todoOffers.ts'
import { todoWishes } from './todoWishes.ts'
import { hearBoth } from './twoWishes.ts'
import { says, type Hearing, type Reply, type Wish } from './Wish.ts'

/** Ends whatever 小汐 has asked. */
const neverMind: Wish = {
  heard:
    /^(?:算了[，,]*(?:还是|就)*(?:不[改动变换删][了吧]*|这样|没事|不说|不想说)|算了|不用了?|不了|不要了?|先不用|没事了?|取消)(?:吧|啦|谢谢)?[，,。!！]*(?:谢谢)?$/,
  // After a mere talk nothing waits to be done.
  lead: ({ earlier: [told = ''], question }) =>
    says(isTalk(told) && !/[?？]$/.test(question) ? '好，那就先这样。我在。' : '好，那就先不动。'),
}

/** Sentences that the app itself offers, and what ends a question. */
const OWN_WORDS: readonly Wish[] = [
  callOff,
  notAfterAll,
  neverMind,
  ...skillWishes,
  ...ideaWishes,
  ...honestIdeas,
  ...jokeWishes,
]

/** The first row that fits leads: what 小汐 can't do, a search and a new todo take what the others leave. */
const WISHES: readonly Wish[] = [
  ...OWN_WORDS,
  ...listWishes,
  ...lackWishes,
  ...toldWishes,
  ...namedNotes,
  timeLeft,
  ...reckonWishes,
  ...countWishes,
  ...leftWishes,
  ...standingWishes,
  ...lookWishes,
  ...mannerWishes,
  stopNamed,
  shutNamed,
  ...deviceWishes,
  ...calmWishes,
  ...birthdayWishes,
  doneAlready,
  ...againWishes,
  ...listChangeWishes,
  ...justSaidWishes,
  ...shoppingWishes,
  ...settingWishes,
  ...planChangeWishes,
  ...goalWishes,
  ...habitWishes,
  ...scheduleChangeWishes,
  ...scheduleWishes,
  ...debtWishes,
  ...billWishes,
  ...todoChangeWishes,
  ...vagueBillWishes,
  ...moneyWishes,
  ...memoryWishes,
  ...diaryWishes,
  acceptedOffer,
  ...keepWishes,
  ...honestWishes,
  ...searchWishes,
  ...todoWishes,
  ...recallWishes,
]

const SET_WORDS = [...OWN_WORDS, ...WISHES.filter(({ isSet }) => isSet)]

export const hear = (hearing: Hearing): Reply | undefined =>
  asTyped(hearBoth(hearing, leadOne) ?? leadOne(hearing), hearing)

const leadOne = (hearing: Hearing): Reply | undefined => asStands(withLimits(hearing, lead), hearing)

function lead(hearing: Hearing): Reply | undefined {
  const { text, question } = hearing
  // It isn't the user who speaks there.
  if (!text || SHARED.test(text)) return undefined
  const accepted = takeUp(hearing)
  if (accepted) return accepted
  const answered = WISHES.find(({ after }) => after && question.endsWith(after))
  if (answered?.takesAll && !neverMind.heard!.test(text)) return answered.lead(hearing, [text])
  if (text.length > MOST_LETTERS) return undefined
  const own = follow(hearing, SET_WORDS)
  if (own) return own
  const answer =
    answered &&
    (follow({ ...hearing, isAnswer: true }) ??
      // 我要盘库存，帮我计个四十分钟 answers nothing.
      (/帮我|提醒我/.test(text) ? hearPart(hearing) : undefined) ??
      answered.lead(hearing, [text]))
  const reply = byGist(
    hearing,
    answer ??
      follow(hearing) ??
      hearPart(hearing) ??
      agree(hearing) ??
      (isTalk(text) || IS_TOLD.test(text) ? undefined : follow(hearing, WISHES, true)),
    !!answer,
  )
  return inGoodTime(reply, hearing) ?? (ASKS_ME.test(text) ? tellHonestly(text) : undefined)
}

/** 能不能连我的小米手环 · 给我算一卦: where nothing else knows the words. */
const ASKS_ME =
  /^(?=.{3,30}$)(?:小汐|[，,])*(?:你会|你?(?:说话)?(?:能不能|可不可以|会不会|能|可以)|[帮给替]我|陪我|(?:[^，,]{1,10}[，,])?[放播]|[^，,]{1,6}(?:打开|关掉|开|关)一?下)/

const AGREES =
  /^(?:(?:[好行要成中嗯对是来定记]|可以|当然|没问题|安排|就这么|就[它这那]个?)[的呀啊吧呗嘞啦上下，,。!！~]*){1,4}$/

/** 好, or its first choice, takes up what 小汐 has just offered: the words before it lead there once more. */
function takeUp(hearing: Hearing): Reply | undefined {
  const { offered, text, answers, earlier } = hearing
  const [typed = '', ...before] = earlier
  const words = withoutSlip(typed)
  if (!offered || !words || (text !== offered && !AGREES.test(text))) return undefined
  const then = { words, text: asMeant(words), earlier: before, answers: answers.slice(1), question: answers[1] ?? '' }
  const made = lead({ ...hearing, ...then, offered: undefined })
  return made?.choices?.[0] === offered ? made.wanted : undefined
}

/** The choice may be a sentence that leads there by itself. */
const agree = ({ offered, ...hearing }: Hearing): Reply | undefined =>
  offered && AGREES.test(hearing.text) ? follow({ ...hearing, text: offered, words: offered }) : undefined

const isClear = ({ deeds = [] }: Reply) => deeds.every(({ tool, input }) => tool.input.safeParse(input).success)

function follow(hearing: Hearing, wishes = WISHES, offers = false): Reply | undefined {
  for (const { heard, lead, isOffer = false } of wishes) {
    const found = isOffer === offers ? heard?.exec(hearing.text) : null
    const reply = found && lead(hearing, found)
    // What names nothing is not understood: the next row may know better.
    if (reply && isClear(reply)) return reply
  }
  return undefined
}

const MOST_CLAUSES = 8
/** Somebody's words, which may also be the reason for a wish: 改成九点吧，老孙说他八点起不来 */
const IS_QUOTED = /[说问讲][我你他她了：:，]|说(?![慢快])|告诉/
/** Told of those, of what might be, or of long ago: what sounds like a wish there is none. */
const IS_TOLD = new RegExp(
  `${IS_QUOTED.source}|要是|如果|假如|以前|当年|那时|那会儿|年轻|小时候|的时候|(?:消息|电话|微信|短信|群里)[^，,]{0,4}[，,](?:提醒|叫|喊|让|通知)我`,
)
/** Said to 小汐. */
const IS_ASKED =
  /(?:提醒|帮|叫|喊|催|带)我(?!一起)|[记删改换停关]一?[下上掉账到成了个]|^(?:把|来|放|播|[搞弄整]点|开始|关|停|暂停|继续|结束|换|改|删|取消|设|查|找|看看|[上下]一?[首曲]|别[放停])|不用提醒|勾掉|能不能|可不可以|[吧下][，,。！!；;\s]*$/

/** 改成三点吧，两点我要睡午觉: who tells why, or how it came about, asks in some of the clauses; the longest such part leads. */
function hearPart(hearing: Hearing): Reply | undefined {
  const all = hearing.text.split(/(?<=[，,。！!；;\n])/)
  if (all.length < 2 || all.length > MOST_CLAUSES) return undefined
  const told = all.findIndex((clause) => IS_QUOTED.test(clause))
  const clauses = told > 0 && IS_ASKED.test(all[0]!) ? all.slice(0, told) : all
  const { length } = clauses
  if (IS_TOLD.test(clauses.join(''))) return undefined
  for (let count = Math.min(length, all.length - 1); count > 0; count--)
    for (let from = 0; from + count <= length; from++) {
      const part = clauses.slice(from, from + count)
      const text = part.join('').replace(/[，,。！!；;\s]+$/, '')
      const reply = part.some((clause) => IS_ASKED.test(clause)) && follow({ ...hearing, text })
      if (reply && (reply.deeds || reply.question)) return reply
    }
  return undefined
}
