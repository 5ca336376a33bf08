/** Where each gist leads. */
import { asksSomething } from '../../assistant/answerTo.ts'
import { moveABit } from '../calmWishes.ts'
import { TIMES } from '../habitWishes.ts'
import { keepTold } from '../keepWishes.ts'
import { tellSums } from '../moneyWishes.ts'
import { HOUR, PART_OF_HOUR } from '../phrases.ts'
import { readRepeat } from '../readRepeat.ts'
import { aboutLetters } from '../settingWishes.ts'
import { says, type Hearing, type Reply } from '../Wish.ts'
import { called } from './called.ts'
import { changePlan } from './changing.ts'
import { finish } from './finishing.ts'
import { bookBill, keepDay, putBillRight, tellAgain } from './keeping.ts'
import { plainly } from './plainly.ts'
import { OTHERS_STRIVE } from './planName.ts'
import { isDose, isFact, keepPlan, keepRepeated, tellPlans } from './planning.ts'
import { isGathered } from './readList.ts'
import { ASKS_TO_REMIND } from './readPlan.ts'
import {
  calmDown,
  changeLook,
  changeManner,
  changeVoice,
  play,
  startTimer,
  takeName,
  tellAbilities,
  tellHonestly,
} from './settling.ts'
import { SHORT } from './shares.ts'
import { keepGoal, keepHabit, tellProgress } from './striving.ts'

export type Offer = readonly [question: string, choice: string]

interface Way {
  /**
   * An undefined reply means the way found nothing to do; leadBy then decides what follows. Most
   * rows need only the hearing, but done and the two rows of pay pass isSure on.
   */
  lead: (hearing: Hearing, isSure: boolean) => Reply | undefined
  /** What a row of the table may do for it: it reads the words more closely. */
  tools: RegExp
  /** What it makes stays: in doubt it is offered by this question and answer. */
  offer?: Offer
}

/** 每天早上去打太极，请你代为记录，今日已去 */
const IS_COUNTED =
  /^每天(?!.*药)[^，,]{2,8}一[次遍]$|打个?卡就[行好]|[记数][^，,]{0,3}([一-龥])没\1|第一天|代为记|[帮替给]我(?:记录|数着|算着)|今[天日]已/
/** 每周给爸妈打两次电话 names no day: it's counted; so is 不吃槟榔第一天，每晚问我一句. */
function repeat(hearing: Hearing): Reply | undefined {
  // 3栋的娃儿每天给我敬个礼
  if (OTHERS_STRIVE.test(hearing.text) && hearing.text.search(ASKS_TO_REMIND) < 0) return undefined
  // 花几天浇一次 asks for what was told.
  if (/(?:几天|多久)[^，,]{1,5}一次[^，,]{0,2}$/.test(hearing.text)) return undefined
  // 机器每三百小时换一次机油 comes on no day.
  if (/每[^，,每]{1,6}(?:小时|公里)[^，,]{0,8}一次/.test(hearing.text) && hearing.text.search(ASKS_TO_REMIND) < 0)
    return keepTold(hearing)
  // The counted ones go to keepHabit before keepRepeated is tried. 每天背单词一遍 passes by its first
  // alternative, 每天吃药一次 does not, because 药 is shut out there. When keepHabit makes nothing of it,
  // the words go on to keepRepeated and are not lost.
  const habit = IS_COUNTED.test(hearing.text) ? keepHabit(hearing) : undefined
  if (habit) return habit
  // This reply is held back, since what follows depends on whether it has deeds. One without deeds
  // gives way to keepPlan or keepHabit, and still serves as the answer if they return nothing.
  const reply = keepRepeated(hearing)
  // 下午两点和四点各提醒我喝一次水: of today alone.
  if (!reply?.deeds && /(?<!每)各(?:提醒|[叫喊催]|响)/.test(hearing.text)) return keepPlan(hearing) ?? reply
  // A reply with deeds is final. Without deeds, words that match TIMES get a second try as a
  // habit, and the first reply is the fallback, undefined included.
  return reply?.deeds || !TIMES.test(hearing.text) ? reply : (keepHabit(hearing) ?? reply)
}

/** 信用卡19号还款，4120 is still to be paid. */
const IS_OWED = /^(?!.*了).*\d{1,2}[号日][^，,]{0,4}(?:还款|扣款|还贷|要交|要还)/
/** 上午量的是一百三十八，八十五 */
const IS_MEASURED = /^(?!.*[花买块元钱]).*(?:[量称测][的了]|血[压糖]|体[温重]|上[秤称]|心率)/
/** 存钱换手机，四千五的那个，每个月发工资存五百 */
const SAVES_FOR =
  /(?:想|要|打算|准备|[存攒][点些]?钱)[^，,]{0,10}[买换去报][^]*(?:一|每)个?月[^，,]{0,8}[存攒]|[存攒][点些]?钱[^，,]{0,3}[买换去报](?!了)/
/**
 * The first test that fits wins, and bookBill takes the rest, so a sum that is no spending must be
 * caught above it. 存钱换手机，四千五的那个 is caught by 存钱换 and becomes a goal; further down, the 四千五 would
 * reach bookBill.
 */
const pay = (hearing: Hearing, isSure: boolean): Reply | undefined => {
  if (SAVES_FOR.test(hearing.text)) return keepGoal(hearing)
  // A figure of the body is kept as told. 量血压花了三十块 has 花 and 块, which the lookahead refuses, so it
  // goes on to bookBill.
  if (IS_MEASURED.test(hearing.text)) return keepTold(hearing)
  // 信用卡19号还款，4120 becomes a plan, while a 了 anywhere, as in 信用卡19号还款了, fails IS_OWED and goes to
  // bookBill. isSure matters to this last step alone.
  return IS_OWED.test(hearing.text) ? keepPlan(hearing) : bookBill(hearing, isSure)
}
/** 高三二模是下周四，放我日程里 */
const INTO_PLANS =
  /[放加记排列](?:到|进|在|上)?我?的?(?:日程|待办|日历)|记[着住下牢上]?一?下?(?:[这那]?个?日子|[这那]个?时间)/

/** 去年这时候我还在住院呢 asks for nothing. */
const isAskedFor = (text: string) =>
  text.length <= SHORT || asksSomething(text) || /[找查翻看念读调发拿说讲]|给我|告诉|来着|记|存|哪|多|几/.test(text)

/** 六点半的闹钟改六点吧 · 明天别叫我那么早，改八点 */
const RINGS_OTHERWISE = new RegExp(
  `(?:闹[钟铃]|提醒)[^，,。]{0,4}[改换挪调][成到]?(?:${PART_OF_HOUR})?${HOUR}|(?:别|不用)[叫喊]我[^，,。]{0,8}[，,]改`,
)
/**
 * Words that move a ringing never reach keepPlan. When changePlan finds none to move, the reply
 * says so, because a silent new reminder would leave the user believing that the old one was
 * changed.
 */
const keepNew = (hearing: Hearing): Reply | undefined =>
  RINGS_OTHERWISE.test(hearing.text)
    ? (changePlan(hearing) ?? says('没有找到要改的那个提醒。说说是哪天几点，我来新建。'))
    : keepPlan(hearing)

/**
 * Keyed by gist, and Partial, so a lookup may find nothing. A row without an offer has no question
 * for cases of doubt. Where tools is /^$/, no tool with a name can match that row.
 */
export const WAYS: Partial<Record<string, Way>> = {
  todo: { lead: keepNew, tools: /todo|schedule|jotting|remember/, offer: ['要放进待办吗？', '放进待办'] },
  repeat: { lead: repeat, tools: /schedule|habit|create_todos/ },
  habit: {
    // 房租 25 号交，每个月都是
    lead: (hearing) =>
      (isFact(hearing) || isDose(hearing.text) || readRepeat(hearing.text)?.frequency === 'monthly'
        ? keepRepeated
        : keepHabit)(hearing),
    tools: /create_habit|check_in|schedule|key_results/,
    offer: ['要养成习惯，一起打卡吗？', '一起打卡'],
  },
  done: {
    // 烟不想抽了，今天一根都没抽
    lead: (hearing, isSure) =>
      finish(hearing, isSure) ?? (/不想再?[抽喝吃玩刷]|戒/.test(hearing.text) ? keepHabit(hearing) : undefined),
    tools: /complete|check_in|progress|rename/,
    offer: ['做完了吗？', '勾掉'],
  },
  change: { lead: changePlan, tools: /todo|schedule|habit/, offer: ['要这样改吗？', '改吧'] },
  plans: { lead: tellPlans, tools: /tell/ },
  bill: { lead: pay, tools: /finance|remember|debt/, offer: ['这笔要记账吗？', '记一笔'] },
  income: { lead: pay, tools: /finance|remember|debt/, offer: ['这笔要记账吗？', '记一笔'] },
  billfix: { lead: putBillRight, tools: /(?:update|delete)_finance/ },
  sums: { lead: tellSums, tools: /spending|finance|debt/ },
  keep: {
    // 高三二模是下周四，放我日程里 matches INTO_PLANS by 放我日程 and goes to keepPlan, as does whatever isGathered
    // accepts. All else is only kept as told.
    lead: (hearing) => (INTO_PLANS.test(hearing.text) || isGathered(hearing.text) ? keepPlan : keepTold)(hearing),
    tools: /jotting|remember|create_todos|debt/,
    offer: ['要我记下来吗？', '记下来'],
  },
  diary: { lead: keepDay, tools: /diar|jotting|search/, offer: ['要写进日记吗？', '写进日记'] },
  recall: {
    // A remark that asks for nothing gives undefined here, which still lets leadBy try plainly
    // when the gist is sure.
    lead: (hearing) => (isAskedFor(hearing.text) ? tellAgain(hearing) : undefined),
    tools: /recall|search|tell_(?!day)|list|diar/,
  },
  goal: { lead: keepGoal, tools: /goal|key_results|habit/, offer: ['要定成目标吗？', '定成目标'] },
  progress: { lead: tellProgress, tools: /tell|recall/ },
  focus: { lead: startTimer, tools: /focus/ },
  calm: { lead: calmDown, tools: /meditation/ },
  workout: { lead: moveABit, tools: /workout/ },
  sound: { lead: play, tools: /sound|audio/ },
  look: { lead: changeLook, tools: /theme|appearance|navigation/ },
  letters: { lead: ({ text }) => says(aboutLetters(text)), tools: /^$/ },
  voice: { lead: changeVoice, tools: /voice/ },
  manner: { lead: changeManner, tools: /manner/ },
  name: { lead: takeName, tools: /address/ },
  able: { lead: tellAbilities, tools: /^$/ },
  // 给今天写个总结
  cannot: { lead: ({ text }) => tellHonestly(text), tools: /create_diary/ },
}

/**
 * The gist must be a key of WAYS: the lookup is asserted, so an unknown one throws instead of
 * returning undefined.
 */
export function leadBy(gist: string, hearing: Hearing, isSure: boolean): Reply | undefined {
  // plainly steps in only when the way gave nothing and the gist is sure. An unsure gist with no
  // reply stays undefined, so the caller must be ready for that.
  const reply = WAYS[gist]!.lead(hearing, isSure) ?? (isSure ? plainly(gist, hearing) : undefined)
  // Those have their names already.
  return reply && gist !== 'todo' ? called(reply, hearing) : reply
}
