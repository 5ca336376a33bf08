/**
 * Handles requests to write something down, as a long-term memory, a jotting or a diary, and questions about earlier
 * records.
 */
import { jottingsOfDay } from '../../diary/jottingsOfDay.ts'
import { questionKeywords } from '../../memory/findAnswer.ts'
import { addToDiary, createDiary, writeDiary, writeJotting } from '../../tools/diaryTools.ts'
import { remember, tellMemories } from '../../tools/memoryTools.ts'
import { recall } from '../../tools/recallTools.ts'
import { searchRecords, type Kind } from '../../tools/searchTools.ts'
import { classifyIntent } from '../classifier/classifyIntent.ts'
import type { MessageContext } from '../MessageContext.ts'
import { parseDates } from '../parsing/parseDates.ts'
import { parsePeriod } from '../parsing/parsePeriod.ts'
import { questionReply, toolReply, type Reply } from '../Reply.ts'

const POLITE = '(?:小汐|请|麻烦|帮我?|替我|给我|[你您]|先|把|再|[，,\\s])*'
const KEEP =
  '(?:长期|随手)?记(?:录|下来(?=[：:，,\\s])|[住着下牢]|一下|[个点]|一?条|上)*|备忘|存(?:一下|着|个)?|写(?:一条|个|下)'
const PLACE = '(?:随记|笔记|灵感|想法|备忘|(?<=[个点件])(?:事儿?|东西)(?=$|[，,：:\\s]))?(?:下来)?'
/**
 * Matches the request itself, such as 麻烦帮我记一下. It is removed from the beginning and the end of the text that is
 * saved.
 */
const ASKED = `${POLITE}(?:${KEEP})${PLACE}[了吧哈啊哦]*`
const ASKED_FIRST = new RegExp(`^${ASKED}(?:[：:，,\\s]+|(?=..)|$)`)
const ASKED_LAST = new RegExp(`(?:[，,。\\s]+|(?<=[！!]))${ASKED}[。！!]*$`)

/** Matches lasting facts about people, such as an allergy or a phone number. They are saved as long-term memories. */
const LASTS = /记[住牢]|过敏|[不最]?(?:能|爱|喜欢)[吃喝]|生日|电话|密码|尺码|[鞋衣]码|血型|车牌|叫(?![了个])/

/** Matches a message that refers to the previous one: 记进随记 · 把这个写进日记吧 */
const OF_BEFORE = /^(?=.*[这它进到下])(?:把?这[个些件事]*|它|帮我|都|[写记放存]|[进到下]来?|随记|日记|[里吧。])+$/
const textToSave = ({ text, userMessages }: MessageContext) => (OF_BEFORE.test(text) && userMessages[0]) || text

export function handleNote(context: MessageContext): Reply {
  const text = textToSave(context)
  const content = text.replace(ASKED_FIRST, '').replace(ASKED_LAST, '').trim()
  return content.length > 1
    ? toolReply(LASTS.test(text) ? remember : writeJotting, { content })
    : questionReply('要我记住什么？')
}

/** Matches 记一下 or 记下来 at the beginning or at the end of a message, but not 记下来了吗. */
const WRITE_DOWN = new RegExp(
  `^${POLITE}记录?(?:一下|下来(?=[：:，,\\s]))[：:，,\\s]*|[，,。！!\\s]${POLITE}记录?(?:一下|下来)[。！!]*$`,
)

/** The words that the user asks 小汐 to write down, as in 记一下 楼下的桂花开了. Empty for other messages. */
function wordsToWriteDown(text: string): string {
  const words = text.replace(WRITE_DOWN, '')
  return words === text ? '' : words
}

/**
 * Handles 记一下 with words that would only be small talk otherwise: 记一下 楼下的桂花开了. The whole message may sound like
 * small talk, too, and would then be neither written down nor answered.
 */
export function handleSmallTalkToWriteDown(context: MessageContext): Reply | undefined {
  const words = wordsToWriteDown(context.text)
  return words && classifyIntent(words)[0]!.name === 'smallTalk' ? handleNote(context) : undefined
}

/** Writes down what can't be handled otherwise, such as 记一下，作业写完了 without a todo for it. */
export const handleUnknownToWriteDown = (context: MessageContext): Reply | undefined =>
  wordsToWriteDown(context.text) ? handleNote(context) : undefined

const INTO_DIARY = /^[^，,：:。]{0,10}日记[^，,：:。\s]{0,8}[：:，,\s]+|[，,。\s]+[^，,。]{0,8}日记[^，,。]{0,4}$/g

/**
 * Saves the text of a diary (写日记：…). Without a text, the diary is written from the day's jottings, or the user is
 * asked for a text.
 */
export function handleDiary(context: MessageContext): Reply {
  const { world, userId, text, today } = context
  const before = textToSave(context)
  if (before !== text) return toolReply(addToDiary, { content: before })
  const content = text.replace(INTO_DIARY, '').trim()
  if (content !== text && content.length > 2) {
    // The diary may be for an earlier day: 昨天的日记帮我补一篇：…
    const date = parseDates(text.replace(content, ''), today, true)?.from
    return date && date !== today ? toolReply(writeDiary, { content, date }) : toolReply(addToDiary, { content })
  }
  const { from = today, to = today } = parseDates(text, today, true) ?? {}
  // A diary is about one day, so 这周 means today.
  const date = from === to ? from : today
  const hasJottings = jottingsOfDay(world, userId, date).length > 0
  const isForMe = /整理|生成|总结/.test(text) || (/帮|替/.test(text) && hasJottings)
  return isForMe ? toolReply(createDiary, { date }) : questionReply('今天最想记住的是哪一幕？')
}

const KINDS: readonly [RegExp, Kind][] = [
  [/照片|相片|图片|截图/, 'photo'],
  [/视频/, 'video'],
  [/日记/, 'diary'],
  [/随记|笔记/, 'note'],
  [/聊天(?:记录)?/, 'chat'],
  [/文件|文档/, 'attachment'],
]
const NAMED_KINDS = new RegExp(KINDS.map(([name]) => name.source).join('|'), 'g')

export function handleSearch({ text, clock }: MessageContext): Reply {
  const kinds = KINDS.flatMap(([words, kind]) => (words.test(text) ? kind : []))
  if (/记得我|了解我|知道我(?:什么|哪些)/.test(text)) return toolReply(tellMemories, {})
  const { from, to, rest = text } = parsePeriod(text, clock) ?? {}
  const asked = questionKeywords(rest.replace(NAMED_KINDS, ' '))
  // A question without a search word, such as 我昨天说了什么, is answered with all records of that day.
  if (!kinds.length && (asked.length || !from)) return toolReply(recall, { question: text.slice(0, 100) })
  const words = asked
    .filter((word) => word.length > 1)
    .join(' ')
    .slice(0, 100)
  return toolReply(searchRecords, { kinds: kinds.length ? kinds : undefined, from, to, words: words || undefined })
}
