/** Habits and goals: new ones, and how they go. */
import { asksSomething } from '../../assistant/answerTo.ts'
import { clauseAbout } from '../../gist/gistOf.ts'
import { listGoals } from '../../resources/goals.ts'
import { habitsOf } from '../../resources/habits.ts'
import { quoted } from '../../steward/wording.ts'
import { activeGoals, tellGoals } from '../../tools/goalTools.ts'
import { checkInHabits, tellHabits } from '../../tools/habitTools.ts'
import { activeHabits } from '../activeHabits.ts'
import { newGoal, viceIn } from '../goalWishes.ts'
import { newHabit, TIMES } from '../habitWishes.ts'
import { likeliest, piecesOf } from '../likeliest.ts'
import { namedDay } from '../namedDay.ts'
import { HOUR, withoutReasons } from '../phrases.ts'
import { readEnd } from '../readEnd.ts'
import { noteTold } from '../toldOfPlans.ts'
import { asks, does, says, type Hearing, type Reply } from '../Wish.ts'
import { OTHERS_STRIVE } from './planName.ts'
import { keepPlan } from './planning.ts'
import { isListed } from './readList.ts'
import { clausesOf } from './readPlan.ts'

export const EACH = /每[天日周晚早个次]|天天|一天|[一每]周[\d一二两三四五六七]/
/** …，你帮我看着点 */
const TO_WATCH =
  /[，,。！!]*(?:你|帮我|给我|替我|来|请)*(?:监督|督促|盯|看(?=[着住到一点])|数(?=着)|记(?=[着录一个])|track|打个?卡|提醒|管(?=着)|问(?=我)|陪(?=我)|催(?=我)|算(?=着))(?:着|到|住|一?下|点儿?|我)*[^，,]{0,8}$/i

/** …，今天的打完了 · 今天算第一天 */
function withToday(reply: Reply | undefined, text: string): Reply | undefined {
  // The name comes from the first deed. Without a reply or a deed it is empty, and the reply
  // passes through unchanged.
  const { name = '' } = (reply?.deeds?.[0]?.input ?? {}) as { name?: string }
  // Adds a question only if the text tells that today is already done or is the first day, as
  // 今天的打完了 does. Names of 26 characters or more get none.
  return name &&
    name.length < 26 &&
    /(?:戒|不[抽喝吃玩])[^，,]*第一天|今[天儿日][^，,]*(?:[完过够好去跑做练打走跳]了|已|第一[天次]|算|没[抽喝吃])|算第一[天次]/.test(
      text,
    )
    ? { ...reply, question: '今天的也算上吗？', choices: ['打卡', '不用了'] }
    : reply
}

/** 青菜就不经放 sounds like one. */
const IS_HABIT =
  /每|天天|日日|晚晚|(?<!同)一[天日周]|一个?(?:星期|礼拜)|点[^，,]{0,3}[前睡起床]|[周一二三四五六日]{2}|[一二三四五六日]、|想|要|得|以后|往后|坚持|戒|不.{1,4}了|习惯|打卡|工作日|睡前|不[点买吃喝玩刷碰]|少|开始|监督|盯|数|记/

/**
 * The time counts only if 不 follows within three characters of the same clause, so that it belongs
 * to what is given up.
 */
const WHEN_NOT = new RegExp(`(?:睡前|饭后|上床后?|周末|(?:晚上)?${HOUR}(?:[以之]?后))(?=[^，,]{0,3}不)`)

/**
 * Two ways lead to a habit: something to give up is named after its vice, anything else after the
 * clause that tells it best. Undefined means it's about others, has no sign of a habit, or asks
 * for an opinion.
 */
export function keepHabit(hearing: Hearing): Reply | undefined {
  const { text } = hearing
  if (OTHERS_STRIVE.test(text) || !IS_HABIT.test(text) || /你(?:觉得|说呢)|什么|哪[些个]|多少(?![回次遍年])/.test(text))
    return undefined
  // When there is no word of giving up, or viceIn finds nothing, the empty array leaves `vice`
  // undefined and the second way is taken.
  const [vice, verb = ''] =
    (/戒|改掉|别让我|不(?:再|想|能|要|许|喝|抽|吃|点|碰|玩|打|刷|熬)/.test(text) && viceIn(clausesOf(text))) || []
  // 睡前不刷手机 · 晚上十点以后不碰手机
  const [when = ''] = WHEN_NOT.exec(text.replace(/(?<=[点半])[以之]后/g, '后')) ?? []
  // The name is put together anew instead of cut from the text: the time, 不, the verb, then the
  // words the vice matched. viceIn sees single clauses but its pattern is run on the whole text
  // here, so it has to match there as well.
  if (vice) return withToday(newHabit(hearing, `${when}不${verb}${vice.exec(text)![0]}`), text)
  // Clauses that only say how often, to check in, or to keep watch can't name the habit and would
  // mislead the choice below.
  const clauses = clausesOf(withoutReasons(text).replace(TO_WATCH, '')).filter(
    (clause) =>
      !/^[你您]?每天$|^(?:每天)?打个?卡$|^(?:每天|你|帮我|给我)*(?:记|看|数|盯|监督|问)|[跟和给][你您](?:说|讲|报)/.test(
        clause,
      ),
  )
  // Clauses that say how often are preferred. If there are none, all that remain are candidates.
  const often = clauses.filter((clause) => EACH.test(clause))
  const best = clauseAbout((often.length ? often : clauses).join('，'), 'habit')
  // 泡脚这个事想坚持下来，每天晚上都泡: the first clause says what.
  const bareBest = best
    .replace(TIMES, '$1')
    .replace(EACH, '')
    .replace(/的样子|左右|大概|差不多/, '')
  // If the best clause has no more than one piece left without its times, the first other clause
  // names the habit. Alone, the best clause stays.
  const told = piecesOf(bareBest).length > 1 ? best : (clauses.find((clause) => clause !== best) ?? best)
  // Takes off who advised it and the words of wishing: 医生让我每天走路 leaves 每天走路.
  const [, bare = ''] =
    /^(?:(?:医生|大夫|老师|教练|爸|妈|老婆|老公)(?:让|叫|说))?(?:我)?(?:想|要|打算|准备|寻思|决定|希望|往后|以后)*([^]+)$/.exec(
      told ?? '',
    ) ?? []
  // One character or none makes no habit. 每天都想跑步 is handed on as 跑步; how often isn't lost, since
  // the whole hearing goes along.
  const made = bare.length > 1 ? newHabit(hearing, bare.replace(/^(?:每天|天天)?(?:都)?(?:想|要)/, '')) : undefined
  const [deed] = made?.deeds ?? []
  if (!deed) return made
  return withToday(made, text)
}

/**
 * In characters. It limits both the text that is passed on whole and a clause joined with the one
 * after it.
 */
const LONGEST = 30
const NUMBERED = /[\d一二两三四五六七八九十百千万]/
const ASIDE = /flag|目标|你|帮我|看这|省得|免得|虽然|就行|这次|一定/i

/**
 * Undefined if others are the ones striving. A list without 目标 or flag is handed to keepPlan, so
 * its reply may be no goal at all.
 */
export function keepGoal(hearing: Hearing): Reply | undefined {
  const { text, today } = hearing
  if (OTHERS_STRIVE.test(text)) return undefined
  // 月底前搞定：1.年终总结2.绩效表
  if (isListed(text) && !/目标|flag/i.test(text)) return keepPlan(hearing)
  // Asides are dropped unless they hold a digit: 帮我看着 goes, but 目标是读20本书 stays because the 20 is
  // part of the goal.
  const all = clausesOf(text)
    .filter((each) => !ASIDE.test(each) || /\d/.test(each))
    .join('，')
  // The clause likeliest to be the goal; the cut that follows makes it the first, with only later
  // clauses behind it.
  const clause = clauseAbout(all, 'goal')
  // 我想半年攒两万块，自己开个小店: what follows may tell what it is for.
  const [first = '', ...others] = clausesOf(all.slice(all.indexOf(clause)))
  // Exactly one clause may follow, and it must be no aside. With two or more it isn't clear what
  // still belongs to the goal, so the first stands alone.
  const whole =
    first.length + (others[0]?.length ?? 0) < LONGEST && others.length === 1 && !ASIDE.test(others[0]!)
      ? `${first}，${others[0]}`
      : first
  // Up to 30 characters are passed as they are; `whole` matters only for longer texts.
  const reply = newGoal(hearing, all.length <= LONGEST ? all : whole)
  // 搁下二十年了 is no end.
  const ahead = clausesOf(text).filter((each) => !/(?<!要|得|能)[了过]$/.test(each))
  // 到年底想存五万块，明年换车用: its own clause names the end.
  const { targetDate = readEnd(hearing, ahead.join('，')).targetDate } = readEnd(hearing, clause)
  // The end named in the goal's own clause wins, then one from the clauses that aren't past. Any
  // other day in the text counts only when 考 is there.
  const end = targetDate ?? (/考/.test(text) ? namedDay(text, today) : undefined)
  // 已经读了 6 本 · 现在手上有两万三
  const description = clausesOf(text).find(
    (each) => /^(?:我)?(?:已经|现在|目前|手上)/.test(each) && NUMBERED.test(each),
  )
  // End and description are laid over the input of the deeds newGoal made. One that wasn't found
  // adds no key, so what newGoal set stays.
  return (
    reply && {
      ...reply,
      deeds: reply.deeds?.map(({ tool, input }) => ({
        tool,
        input: { ...(input as object), ...(end && { targetDate: end }), ...(description && { description }) },
      })),
    }
  )
}

/**
 * What was told of a plan comes first, then the one habit or goal that is meant, then the lists.
 */
export function tellProgress(hearing: Hearing): Reply {
  const told = asksSomething(hearing.text) ? undefined : noteTold(hearing)
  if (told) return told
  const { world, userId, text } = hearing
  const habits = habitsOf(world).all(userId)
  const goals = activeGoals(listGoals(world, userId))
  // Habits and goals are put into one list so that their names compete for the same words;
  // `isHabit` tells them apart afterwards.
  const all = [
    ...habits.map(({ id, name }) => ({ id, name, isHabit: true })),
    ...goals.map(({ id, title }) => ({ id, name: title, isHabit: false })),
  ]
  const one = likeliest(all, ({ name }) => name, text)?.one
  // 喝了两杯了
  const isTicked = !!one && activeHabits(hearing).daysOf(one.id).has(hearing.today)
  if (one?.isHabit && isTicked && !asksSomething(text)) return says(`${quoted(one.name)}今天打过卡了，做得真好。`)
  // A statement isn't booked right away: the check-in waits in `wanted` beside the question.
  if (one?.isHabit && !asksSomething(text))
    return {
      ...asks(`${quoted(one.name)}今天算打卡吗？`, ['打卡', '还没']),
      wanted: does(checkInHabits, { ids: [one.id] }),
    }
  // Reached by a question about a habit, or by any mention of a goal.
  if (one) return one.isHabit ? does(tellHabits, { ids: [one.id] }) : does(tellGoals, { id: one.id })
  // Nothing single was meant. Goals are shown if there are no habits or the text names them,
  // habits the other way round, and both if nothing decides.
  if (!habits.length || /目标|flag/i.test(text)) return does(tellGoals, {})
  if (!goals.length || /打卡|习惯|[几多]少?[天次]/.test(text)) return does(tellHabits, {})
  return { deeds: [...does(tellGoals, {}).deeds!, ...does(tellHabits, {}).deeds!] }
}
