/** Finds the record that a message is about: the one that it names, or else the one that 小汐 has mentioned last. */
import { quoted } from '../../assistant/wording.ts'
import { isReminder } from '../../tools/earlyReminders.ts'
import { classifyIntent } from '../classifier/classifyIntent.ts'
import type { MessageContext } from '../MessageContext.ts'
import { CANCELS, namesValue, splitAtChange } from '../parsing/parseChange.ts'
import { parseDates } from '../parsing/parseDates.ts'
import { parseDateTime } from '../parsing/parseDateTime.ts'
import { withoutDurations } from '../parsing/parseDuration.ts'
import type { Reply } from '../Reply.ts'
import type { ExistingRecord } from './existingRecords.ts'
import { findByName, keywordsOf } from './findByName.ts'

/**
 * Calls `act` with the record that the message is about. `act` returns undefined if that record can't be changed as
 * requested. If it isn't certain which record is meant, the user is asked.
 */
export function withMentionedRecord(
  all: readonly ExistingRecord[],
  context: MessageContext,
  act: (meant: ExistingRecord) => Reply | undefined,
): Reply | undefined {
  const named = findByName(all, context.text)
  if (named) return act(named)
  const mentioned = lastMentioned(all, context)
  // 买好了 is about 买菜, even if 取快递 was mentioned later. After 取快递 alone, 拿到了 and 那个好了 are about it, but
  // 饭做好了 probably isn't.
  const others = POINTS.test(context.text) ? [] : otherCharacters(context.text)
  for (const known of mentioned.filter(({ name }) => others.every((each) => name.includes(each)))) {
    const reply = act(known)
    if (reply) return reply
  }
  const guess = findByName(all, context.text, false) ?? mentioned[0]
  const reply = guess && act(guess)
  return (
    reply?.toolCalls && { question: `说的是${quoted(guess!.name)}吗？`, choices: ['对', '不是'], ifConfirmed: reply }
  )
}

/** Matches words that point to the record that was mentioned last: 那个会取消了 */
const POINTS = /[这那][个条件笔次]/

/** Words for kinds of records, which aren't part of a name: 把这个习惯删了 */
const KINDS = /待办|习惯|目标|提醒|账单/g

/** Characters that belong to the request for a change. Other characters probably belong to the name of a record. */
const CHANGING = new Set(
  '加减扣多少块元钱撤销回换挪推移迟延提前往半小时候间期删除掉停算错名字标题成为叫喊醒记账笔条单刚已经做弄搞办拿领定勾打卡用应该对百千万说行别关退重复次只',
)

/**
 * The characters that may belong to the name of a record. The new value is left out: in 改成瘦 8 斤, the name 瘦 8 斤
 * doesn't exist yet.
 */
const otherCharacters = (text: string): string[] =>
  [...keywordsOf(withoutDurations(splitAtChange(text).before).replace(KINDS, ' '))].filter(
    (piece) => !CHANGING.has(piece),
  )

/**
 * What 小汐 has said since the user's last request. After 提醒我买菜 and 换成绿色的主题, 删了吧 doesn't mean the todo. Small talk
 * in between isn't a request.
 */
export function sinceLastRequest({ answers, userMessages, assistantMessages }: MessageContext): readonly string[] {
  const last = answers.findIndex(
    (answer, at) => answer.includes('「') || classifyIntent(userMessages[at] ?? '')[0]!.name !== 'smallTalk',
  )
  const before = assistantMessages.indexOf(answers[last] ?? '') + 1
  return before ? assistantMessages.slice(0, before) : assistantMessages
}

/** The records that 小汐 has mentioned, latest first. Empty if the message names something else. */
function lastMentioned(all: readonly ExistingRecord[], context: MessageContext): ExistingRecord[] {
  const { text } = context
  // 那个会取消了 means the record that 小汐 has mentioned, although 会 may belong to a name. But 删掉周会 names another
  // record, so a cancellation without 这 or 那 must not contain such a character.
  const most = CANCELS.test(text) && !POINTS.test(text) ? 0 : 1
  // A message about people doesn't mean a record: 他们改成 19 号来
  const others = otherCharacters(text)
  if (others.length > most || /^[他她]/.test(text)) return []
  // Reminders are left out, because they change together with their todo.
  const known = all.filter(({ name }) => !isReminder({ title: name }))
  // 不对，是五月四号 corrects the last answer, but 改到四点 may mean an earlier one.
  const isEarlier = others.length > 0 || (namesValue(context) && !/^不[对是]/.test(text))
  const said = isEarlier ? context.assistantMessages : sinceLastRequest(context)
  return said.flatMap((words) => known.filter(({ name }) => words.includes(quoted(name))).slice(-1))
}

/**
 * If the message names the day or time of a record, only the records with that day or time are returned: 昨天晚饭改成
 * 39.5 · 四点那个换成五点
 */
export function atMentionedTime(
  all: readonly ExistingRecord[],
  { text, today, clock }: MessageContext,
): readonly ExistingRecord[] {
  const { before } = splitAtChange(text)
  const days = [true, false].map((looksBack) => parseDates(before, today, looksBack)?.from)
  const { time } = parseDateTime(before, clock)
  // 四点 may mean 04:00 or 16:00, so both count as the same time.
  const hourOf = (at?: string | null) => at && `${Number(at.slice(0, 2)) % 12}${at.slice(2)}`
  const alike = all.filter(
    (each) => (each.date && days.includes(each.date)) || (time && hourOf(each.time) === hourOf(time)),
  )
  return alike.length ? alike : all
}
