/** Said of a habit or a goal, mostly without its name: 泡了 · 一根没抽 · 第三杯了 · 又存了两千 · 引言写完了 */
import { gistOf } from '../gist/gistOf.ts'
import { sumIn, valueOf } from '../plugins/finance/readAmounts.ts'
import { listGoals } from '../resources/goals.ts'
import type { Habit } from '../resources/habits.ts'
import { quoted } from '../steward/wording.ts'
import { activeGoals, noteProgress } from '../tools/goalTools.ts'
import { checkInHabits } from '../tools/habitTools.ts'
import { dayAfter } from '../userClock.ts'
import { activeHabits } from './activeHabits.ts'
import { likeliest, piecesOf } from './likeliest.ts'
import { EDGES } from './phrases.ts'
import { readWhen } from './readWhen.ts'
import { IS_PUT_RIGHT, targetOf } from './savings.ts'
import { asks, does, says, type Hearing, type Reply } from './Wish.ts'

const NO_REPORT =
  /[?？]|[吗么呢]$|[了过]没有?$|([一-龥])没\1|目标|提醒|帮我|替我|给我|[叫喊催]我|(?<!冥)想(?!不到)|打算|准备|要是|如果|以后|每[天次周]|天天|明[天早晚]|后天|下[周个]|待会|等会|[他她]们?[^，,]*说|怎么|为什么|多少|几[天次个台本道首篇页节步斤]|哪|什么|多久|改成|删|取消|专注|计时|(?<!卡)吧[。!！~]*$/
/**
 * 没 and 不到 count as well, so that a missed day reaches ofHabit and gets an answer there.
 */
const IS_DONE =
  /[了过啦完好够]|[睡躺起跑走练读写去来]的$|没|不到|第[\d一二两三四五六七八九十]|打?卡|忍住|做到|满分|通过|就[一两\d]/
/**
 * For a habit of doing less, this is success: 一根没抽. 没忍住 and 没做到 are left out here and belong to
 * FAILED, which ofHabit tests first.
 */
const NOT_DONE = /没(?!忍住|坚持|做到|做成|完成|问题|想到|有想)|忍住了|一.(?:都|也)?[没不]|不到|推[了掉]|拒绝/
const FAILED = /忍不住|没(?:忍住|坚持|做到|做成|完成)|破[戒功]/

/** What one does less of, or no more. */
const IS_VICE =
  /^戒|少(?=[抽喝吃刷打玩骂熬])|(?:不|别)(?!超|够|少于|落|断|停|同)|最多|顶多|不超过|以内|控制在|只(?=[^，,]{0,2}[刷喝抽吃打玩看])/
/**
 * Hours and dates are no amounts. The digit and the dot in the lookahead stop 10点 from being read
 * as a 1 followed by something else.
 */
const COUNTED =
  /(\d+(?:\.\d+)?)(?!\s*[点月号:：\d.])\s*(公里|小时|分钟|[个杯次页组下步遍篇章根支口瓶两局场盘回斤圈套张首道升字题])?/

const HAN = /[零一二两三四五六七八九十百千万]+/g
/** 半小时 and 四十分钟 can be compared. */
const inMinutes = (words: string) =>
  words
    .replace(/(\d+)(升|斤)半/g, '$1.5$2')
    .replace(
      /(\d+|半)个?(半?)(?:小时|钟头|钟(?!头))/g,
      (_, hours: string, half: string) => `${hours === '半' ? 30 : Number(hours) * 60 + (half ? 30 : 0)}分钟`,
    )

/**
 * With a unit, the first amount in that unit is given; without one, the last amount of all.
 * 一天三组，一组十个 gives 3 for 组 and 10 without a unit. 一个半小时 becomes 90分钟 before it is matched.
 */
const countIn = (words: string, unit?: string): { count: number; unit?: string } | undefined => {
  const all = [
    ...inMinutes(words.replace('俩', '两').replace(HAN, (number) => String(valueOf(number)))).matchAll(
      new RegExp(COUNTED, 'g'),
    ),
  ].map(([, count, of]) => ({
    count: Number(count),
    unit: of,
  }))
  return unit ? all.find((each) => each.unit === unit) : all.at(-1)
}

/** 一共五杯了 · 第三杯 tells all that there is. */
const IS_ALL = /一共|总共|加起来|这下|现在|第/
const IS_LEFT = /还[差剩缺]|没/
/** 喝了两杯了，刚才又一杯: three, and more if some were told before. */
function tallyOf(text: string, { count, unit }: { count: number; unit?: string }, answers: readonly string[]): number {
  // Reads back the sentence that ofHabit said earlier, 离8杯还差5杯. A change to that wording must be
  // made here too, or the running count is lost.
  const [, missing = ''] = new RegExp(`离${count}\\D{0,3}还差(\\d+)`).exec(answers.slice(0, 3).join('\n')) ?? []
  const clauses = text.split(/[，,。！!；;]/)
  const isMore = /[又再补]/.test(clauses.find((clause) => countIn(clause)) ?? '')
  // After 离8杯还差5杯, 又喝了两杯 starts from 8 - 5 = 3 and comes to 5. Without 又, 再 or 补 in the first
  // clause with an amount, counting starts from 0.
  const before = missing && isMore ? count - Number(missing) : 0
  return clauses.reduce((sum, clause) => {
    const told = countIn(clause, unit) ?? countIn(clause)
    if (!told || IS_LEFT.test(clause) || (told.unit && unit && told.unit !== unit)) return sum
    // A total replaces whatever was added up so far, including what earlier answers held.
    return IS_ALL.test(clause) ? told.count : sum + told.count
  }, before)
}

const AMOUNTS = /[\d一二两三四五六七八九十半百千万]+个?(?:公里|小时|分钟|钟头|[杯根次组遍页圈])?/g

const LONGEST = 40
/** Nobody tells a story in so few words. */
const SHORT = 14
/** 走了四千: of so many nobody names the unit. */
const LEAST_BARE = 50

/**
 * The verb must stand right before 了 and a number, and also occur in the habit's name, unless it
 * is 做 or 练, which fit any habit with an amount in its name. With 他 or 她 the story may be someone
 * else's.
 */
function isDoneOf(name: string, text: string): boolean {
  const [, verb = ''] = /^(?:今天|刚才?|又|先|我)*([一-龥])了[\d一二两三四五六七八九十]/.exec(text) ?? []
  return !!verb && (/[做练]/.test(verb) || name.includes(verb)) && !!countIn(name) && !/[他她]/.test(text)
}

function ofHabit(hearing: Hearing): Reply | undefined {
  const { today, clock, answers } = hearing
  // 比昨天多 compares and tells of today; left in, readWhen could take it for a report of yesterday.
  const text = hearing.text.replace(/[比跟和像]昨[天晚]/g, '')
  const { habits, daysOf } = activeHabits(hearing)
  if (!habits.length) return undefined
  // 五千一百六 has nothing in common with 六千步.
  const bare = text.replace(AMOUNTS, ' ')
  const nameOf = ({ name }: Habit) => name.replace(AMOUNTS, ' ')
  const named = likeliest(habits, nameOf, bare, true)
  const strictly = likeliest(habits, nameOf, bare)
  const isSpokenOf = ({ name }: Habit) => answers.slice(0, 2).some((answer) => answer.includes(quoted(name)))
  // The habit quoted in one of the last two answers, or the only active one. It stands in below
  // when the message names none.
  const last = habits.find(isSpokenOf) ?? (habits.length === 1 ? habits[0] : undefined)
  const isShort = text.length <= SHORT
  // 昨天下雨没走
  const why = text.replace(/昨[天晚]|下雨|加班|太?累了?|有事|感冒/g, '')
  const unit = /(?:第|\d|[一二两三四五六七八九十半百千])+([杯根页组圈遍步])/.exec(text)?.[1]
  const counted = unit ? habits.filter(({ name }) => name.includes(unit)) : []
  const [limited, told] = [last && countIn(last.name)?.unit, countIn(text)?.unit]
  // From the surest sign to the vaguest, and the first hit wins. Only a strict match of the name
  // is taken at any length; the later guesses need a short message, as a long one may mention such
  // words in passing.
  const habit =
    strictly?.one ??
    (isShort ? (named?.one ?? (counted.length === 1 ? counted[0] : undefined)) : undefined) ??
    // 做了十个，躺地上歇了，又做了五个
    (text.length <= 2 * SHORT && last && isDoneOf(last.name, text) ? last : undefined) ??
    // 今天看了一个半小时
    (isShort && limited && limited === told ? last : undefined) ??
    // 昨天十点二十就躺下了, of 十点半之前上床
    (isShort && /[睡躺熬]/.test(text) ? habits.find(({ name }) => /睡|上床|熬夜/.test(name)) : undefined) ??
    // 泡了 · 没抽
    (last &&
    why.length <= 6 &&
    !piecesOf(why).some((piece) => !/[做弄搞做到打玩放拍练跑走读背写喝吃抽睡看刷去吼逃]/.test(piece))
      ? last
      : undefined)
  if (!habit) return undefined
  const name = quoted(habit.name)
  const { day = today } = readWhen(text, clock)
  const date = day < today ? day : undefined
  // Exactly seven days back can still be checked in; anything older is left alone.
  if (day < dayAfter(today, -7)) return undefined
  // 我昨天喝水了 may be told of anything.
  const isUnsure = !!date && !/卡|忘|也|补|昨晚|没/.test(text)
  // A day that is already checked in gets praise and no second deed. An unclear report of a past
  // day is asked about first, with the check-in waiting in wanted.
  const tick = (): Reply =>
    daysOf(habit.id).has(day)
      ? says(`${name}${date ? '那天' : '今天'}打过卡了，做得真好。`)
      : isUnsure
        ? {
            ...asks(`${name}那天的卡补上吗？`, ['补上', '不用了']),
            wanted: does(checkInHabits, { ids: [habit.id], date }),
          }
        : does(checkInHabits, { ids: [habit.id], date })
  // 一天三组，一组十个
  const limit = countIn(habit.name, countIn(text)?.unit) ?? countIn(habit.name)
  // The limit is looked up in the unit of the message and the count in the unit of the limit, so
  // that 组 is compared with 组. A number without a unit may be compared with any.
  const count = countIn(text, limit?.unit) ?? countIn(text)
  const isSame = !!limit && !!count && (!count.unit || !limit.unit || count.unit === limit.unit)
  if (IS_VICE.test(habit.name)) {
    // Here the number in the name is a ceiling: with 最多两杯, three cups are 3 > 2 and bring no
    // check-in, while two or fewer go on to tick.
    if (FAILED.test(text) || (isSame && count.count > limit.count))
      return isShort ? says(`没关系，${name}${date ? '那天' : '今天'}先不打卡，明天接着来。`) : undefined
    if (NOT_DONE.test(text) || isSame || /做到|[睡躺]/.test(text)) return tick()
    return isShort && !daysOf(habit.id).has(day)
      ? { ...asks(`${name}今天算做到了吗？`, ['打卡', '没做到']), wanted: tick() }
      : undefined
  }
  const isLate = /睡|上床/.test(habit.name) && /才|熬/.test(text)
  // 忘了打卡 means that it was done and only not told, and 没断 that it was kept up, so both go on to
  // the check-in.
  if ((isLate || /没(?!了)|不到|忘/.test(text)) && !/没[落断停偷]|忘[了记]*(?:打|说|告|报|[跟和]你|记)/.test(text))
    return isShort ? says(`没关系，${name}${date ? '那天' : '今天'}先空着，明天接着来。`) : undefined
  // 0 stands for no usable count, or for words like 最后 or 喝够 that say it is complete. Either way
  // the check for a remainder is skipped and the habit is ticked.
  const tally = isSame && !/最后|齐了|[喝走做背读写刷]够|满了|达标/.test(text) ? tallyOf(text, limit, answers) : 0
  const isCounted = /[个杯升组遍页圈步道题字]|公里|分钟|^$/.test(limit?.unit ?? '')
  if (
    limit &&
    tally &&
    tally < limit.count &&
    isCounted &&
    ((count?.unit && limit.unit) || limit.count >= LEAST_BARE)
  ) {
    // Rounded because decimals leave a tail: 2 - 1.1 would otherwise be told as
    // 0.8999999999999999.
    const left = Number((limit.count - tally).toFixed(2))
    return text.length <= 2 * SHORT
      ? says(`好，离${limit.count}${limit.unit ?? ''}还差${left}${limit.unit ?? ''}，够了说一声就打卡。`)
      : undefined
  }
  return tick()
}

/** What a goal and a step towards it may both speak of. */
const TOPICS: readonly RegExp[] = [
  /体重|公斤|瘦|减[到掉肥重]|称了|[\d一二两三四五六七八九十]斤/,
  /[存攒]|储蓄/,
  /还[清完掉了]|欠|[房车]贷/,
  /书|读|《|名著|看完|看到第/,
  /跑|公里|马拉松/,
  /考|科目|证(?!明)|驾照|[\d一二三四五六七八九十]分|名次|模拟|真题|卷子|[\d一二两三四五六七八九十][章节套课](?:了|也|看|做)|[四六]级|绩点|刷题|[一二两三四]门/,
  /论文|初稿|字数|[写完]了?.{0,3}章|引言|摘要|投稿/,
  /粉丝|涨粉|关注|涨了/,
  /业绩|签[了下单]|[成开]单|客户|销售/,
  /学(?:会|[做弹唱拉画写说游])|会[做弹唱拉画写说游]|也会了|会[\d一二两三四五六七八九十]+个/,
]
/** 又存了两千 · 《活着》看完了，算第一本 · 看到第六回了 */
const IS_STEP =
  /^又.{0,2}了[一两\d]|第[\d一二两三四五六七八九十]+[本个篇章回次道首座]|又?(?:[存攒瘦减涨还]了?|放进去)[^，,]{0,3}[\d一二两三四五六七八九十百千万]|[\d一二两三四五六七八九十百千万]+[公]?斤?了$/
/** 先往相机那里放500 */
const PUT_BY = /(?:[往给].{1,10}|^)[再又先]?[放存塞投攒转打](?:进去?|了|个)*\s*[\d一二两三四五六七八九十百千万]{2,}/

/** From here on words are mere talk, just after a goal was spoken of or else. */
const [CHATTY, STORY] = [0.7, 0.45]
/** 存了，这个月一千八，两百买菜用掉了: what is said of the rest is no part of it. */
const PUT_AWAY = /^(?:我|这个?月的?|今天|刚才?|先|又|都|已经|也|只|就)*(?:[存攒]了|放进去了|[存攒]好了|[存攒]上了)/
/**
 * Keeps everything up to the first clause with a sum, if spending is told after it:
 * 存了，这个月一千八，两百买菜用掉了 becomes 存了，这个月一千八. Otherwise the 两百 could be read as saved too.
 */
function savedIn(text: string): string {
  const clauses = text.split(/[，,。！!；;]/)
  const at = clauses.findIndex((clause) => /[\d一二两三四五六七八九十][\d百千万]/.test(clause))
  return PUT_AWAY.test(text) &&
    at >= 0 &&
    at < clauses.length - 1 &&
    /[花买用请吃喝交付]|剩/.test(clauses.slice(at + 1).join(''))
    ? clauses.slice(0, at + 1).join('，')
    : text
}

const IS_SPENT = /[花付买]了?[^，,]*[\d一二两三四五六七八九十百千]|块钱?$|元$|转给/
/** 投了八家 · 又来了五个好评: a step towards what is counted */
const IS_COUNTED = /^(?:今天|又|刚|再)*[^，,]{1,2}了[\d一二两三四五六七八九十百千半]/

function ofGoal(hearing: Hearing): Reply | undefined {
  const { world, userId, text, question } = hearing
  const goals = activeGoals(listGoals(world, userId))
  if (!goals.length) return undefined
  const strictly = likeliest(goals, ({ title }) => title, text)?.one
  // 今天122.6
  const isWeight =
    /^(?:[今早][天早上]?|现在|刚|又?[涨掉][^，,]{0,3}了|[，,])*(?:体重|称[了的]?(?:一下)?|上[秤称]|[，,])*(?:\d{2,3}(?:\.\d)?|一百[零一二三四五六七八九十]{1,4}(?:点[一二三四五六七八九])?)(?:公?斤|kg)?[了啦]*$/i.test(
      text,
    )
  // One and the same topic has to fit both title and message. A bare 122.6 fits none, so isWeight
  // ties it to a weight goal by the title alone.
  const isAbout = (title: string) =>
    (isWeight && TOPICS[0]!.test(title)) || TOPICS.some((topic) => topic.test(title) && topic.test(text))
  const topical = goals.find(({ title }) => isAbout(title))
  const spokenOf = goals.find(({ title }) => question.includes(quoted(title)))
  // 往相机里放500
  const named = PUT_BY.test(text)
    ? likeliest(goals, ({ title }) => title, text.replace(/[往给放存塞投攒转打里那先再又进去了]|\d+|块钱?|元/g, ' '))
        ?.one
    : undefined
  // A goal named in the message goes before one that shares its topic, and that before the one
  // quoted in the last question.
  const goal = strictly ?? named ?? topical ?? spokenOf
  if (!goal || /唉|烦|气死|难受/.test(text) || (IS_SPENT.test(text) && !/[存攒还]/.test(text))) return undefined
  const [first] = gistOf(text)
  // 借出去六年的一本书今天还回来了 is no step towards reading.
  const isNext =
    goal === spokenOf &&
    (goal === topical ||
      IS_STEP.test(text) ||
      (IS_COUNTED.test(text) && /[\d一二两三四五六七八九十百千万]/.test(goal.title)))
  // Talk is given more room, 0.7 instead of 0.45, when the goal was just spoken of. A clear next
  // step towards it is noted however chatty it sounds.
  if (!isNext && first!.name === 'talk' && first!.share > (goal === spokenOf ? CHATTY : STORY)) return undefined
  const note = does(noteProgress, { id: goal.id, progress: text.slice(0, 100).replace(EDGES, '') })
  // A name is enough in up to 28 characters, but a shared topic needs a second sign. Anything less
  // sure is asked about if it is short, and otherwise dropped.
  const isSure =
    (goal === (strictly ?? named) && (text.length <= 2 * SHORT || IS_STEP.test(text))) ||
    (goal === topical && (goal === spokenOf || isWeight || IS_STEP.test(text)))
  if (isSure) return note
  return text.length <= SHORT
    ? { ...asks(`是${quoted(goal.title)}的进展吗？`, ['记上', '不是']), wanted: note }
    : undefined
}

/** 攒了七百，第一笔: of the only goal that is a sum, or of the one just spoken of. */
function ofSaving({ world, userId, text, question }: Hearing): Reply | undefined {
  const goals = activeGoals(listGoals(world, userId)).filter((goal) => targetOf(goal))
  const spokenOf = goals.find(({ title }) => question.includes(quoted(title)))
  // The only goal with a target may be taken unnamed; among several, the message or the last
  // question has to name one.
  const goal =
    likeliest(goals, ({ title }) => title, text)?.one ?? spokenOf ?? (goals.length === 1 ? goals[0] : undefined)
  return goal && sumIn(text)
    ? does(noteProgress, { id: goal.id, progress: text.slice(0, 100).replace(EDGES, '') })
    : undefined
}

/** 不对，是五千，份子是一千: right after 存了五千五 */
function noteRight({ world, userId, words, question }: Hearing): Reply | undefined {
  const goal = activeGoals(listGoals(world, userId)).find(({ title }) => question.includes(`记在${quoted(title)}`))
  // Only the first two clauses are kept: 不对，是五千，份子是一千 is noted as 不对，是五千. The second must hold a
  // number, or it corrects no sum.
  const [wrong = '', right = ''] = words.split(/[，,。]/)
  return goal && NUMBERED.test(right) ? does(noteProgress, { id: goal.id, progress: `${wrong}，${right}` }) : undefined
}

const NUMBERED = /[\d一二两三四五六七八九十]/
const SURE = 0.75

export function noteTold(told: Hearing): Reply | undefined {
  // 请把这段写进今天的日记：…, after 八段锦打了
  if (/[写记加][进到在][^，,：]{0,4}(?:日记|随记)/.test(told.text)) return undefined
  const text = savedIn(told.text)
  const hearing = { ...told, text }
  const { words, todos } = hearing
  // Gets the message as told and runs before the filters below, since a correction need not look
  // like a report.
  const wrong = IS_PUT_RIGHT.test(words) ? noteRight(told) : undefined
  if (wrong) return wrong
  // One clause of a story tells of neither.
  if (words.length - text.length > SHORT) return undefined
  const isReport =
    text.length <= LONGEST &&
    (IS_DONE.test(text) ||
      PUT_BY.test(text) ||
      /^[^，,]{0,8}[，,]?(?:\d|[一二两三四五六七八九十百千]{2})/.test(text)) &&
    !NO_REPORT.test(words)
  if (!isReport || likeliest(todos(), ({ title }) => title, text)) return undefined
  const [gist] = gistOf(text)
  if (text.length > SHORT * 1.5 && gist!.name === 'talk' && gist!.share > STORY) return undefined
  // 退休金到账了
  const isOver = gist!.name === 'workout' && !/吧|现在/.test(text)
  // 发了年终奖，先存了八千
  const isSaved = PUT_AWAY.test(text) || /[，,。](?:先|又|就|都)*[存攒]了/.test(text)
  // Money put aside goes to goals with a target first, even when the gist is income, as in
  // 发了年终奖，先存了八千.
  if (isSaved && !/habit|done/.test(gist!.name)) return ofSaving(hearing) ?? ofHabit(hearing) ?? ofGoal(hearing)
  // 跳了一百，歇了会儿又跳了五十 is no money.
  if (/bill|income/.test(gist!.name) && !/[花付买卖收挣赚块元钱账]/.test(text))
    return ofHabit(hearing) ?? ofGoal(hearing)
  // A gist of another kind with a share above 0.75 ends it here. A workout told as finished is let
  // through, as it may well be a habit.
  if (gist!.share > SURE && !isOver && !/habit|done|progress|talk|goal|diary|keep/.test(gist!.name)) return undefined
  return ofHabit(hearing) ?? ofGoal(hearing)
}
