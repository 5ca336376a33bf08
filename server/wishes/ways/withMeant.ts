/** Which record a sentence speaks of: the one that it names, or else the one that 小汐 has spoken of last. */
import { quoted } from '../../assistant/wording.ts'
import { isReminder } from '../../tools/remindBefore.ts'
import type { Hearing } from '../Hearing.ts'
import type { Reply } from '../Reply.ts'
import { findDays } from '../values/findDays.ts'
import { readWhen } from '../values/readWhen.ts'
import { findNamed, piecesOf } from './findNamed.ts'
import type { Known } from './known.ts'
import { GIVES_UP, splitAtChange } from './readChange.ts'

/** `act` gives nothing where that can't be said of a record. One that is hardly named is asked about. */
export function withMeant(
  all: readonly Known[],
  hearing: Hearing,
  act: (meant: Known) => Reply | undefined,
): Reply | undefined {
  const named = findNamed(all, hearing.text)
  if (named) return act(named)
  for (const known of lastNamed(all, hearing)) {
    const reply = act(known)
    if (reply) return reply
  }
  const guess = findNamed(all, hearing.text, false)
  const wanted = guess && act(guess)
  return wanted?.deeds && { question: `说的是${quoted(guess!.name)}吗？`, choices: ['对', '不是'], wanted }
}

/** Letters that a change is said with: others name something. */
const CHANGING = new Set(
  '换挪推移迟延提前往半小时候间期删除掉取消停算错名字标题成为叫喊醒记账笔条单刚已经做弄搞办定勾打卡用应该对百千万说行别关退重复次只',
)

/** Those that 小汐 has spoken of, the last first. Nothing where another one is named. */
function lastNamed(all: readonly Known[], { text, told }: Hearing): Known[] {
  // 改成瘦 8 斤: what is new names nothing yet.
  const others = [...piecesOf(splitAtChange(text).before)].filter((piece) => !CHANGING.has(piece)).length
  // 那个会取消了 points back, and 删掉周会 doesn't.
  const most = GIVES_UP.test(text) && !/[这那]/.test(text) ? 0 : 1
  // 他们改成 19 号来 is said of people.
  if (others > most || /^[他她]/.test(text)) return []
  // A reminder follows what it reminds of.
  const known = all.filter(({ name }) => !isReminder({ title: name }))
  return told.flatMap((words) => known.filter(({ name }) => words.includes(quoted(name))).slice(-1))
}

/** 昨天晚饭改成 39.5 · 四点那个换成五点: of what is alike that of its moment. */
export function ofNamedMoment(all: readonly Known[], { text, today, clock }: Hearing): readonly Known[] {
  const { before } = splitAtChange(text)
  const days = [true, false].map((looksBack) => findDays(before, today, looksBack)?.from)
  const { time } = readWhen(before, clock)
  // 四点 may be that of the morning.
  const hourOf = (at?: string | null) => at && `${Number(at.slice(0, 2)) % 12}${at.slice(2)}`
  const alike = all.filter(
    (each) => (each.date && days.includes(each.date)) || (time && hourOf(each.time) === hourOf(time)),
  )
  return alike.length ? alike : all
}
