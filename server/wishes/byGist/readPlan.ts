/** What is to be done, and when, out of a sentence with reasons and asides. */
import { DAY, EDGES } from '../phrases.ts'
import { titleOf, type Told } from '../readTasks.ts'
import { inSameHalf, readWhen } from '../readWhen.ts'
import type { Hearing } from '../Wish.ts'

const ME = '(?:我|俺|咱|偶|一?[声下]|哈|哦)'
/** 三点半喊我一声 · remind 我一下 */
export const ASKS_TO_REMIND = new RegExp(
  `(?:提醒|叫|喊|催|通知|招呼|告诉|提示|吱|戳|敲|拍|call|ping|push|remind|踢|说)(?:一?[声下])?${ME}+|(?:别|不要|莫|唔好)(?:让|叫|给)?我?(?:又|再)?(?:忘|漏|误|迟到|错过|睡过)[^，,]{0,4}|(?:提醒|记得|记住|闹钟|闹铃|设个?闹)`,
  'gi',
)
const ASIDE =
  /^(?:请问|不好意思|抱歉|救命|快|急|喂|好不好|行不行|可以吗|谢+谢*|拜托|麻烦|辛苦|pls|please|thanks?|btw|对了|那个|嗯+|哎+|唉|哈+)+[了啦您你]*$|^(?:我)?(?:真的?|老是|总是|肯定|怕|上次|上回|不然|要不然?|免得|省得|因为)/i
const AROUND =
  /^(?:所以|然后|那|就|这次|到时候?|前?一天|晚上|早上|你|您|小汐|请|麻烦|帮我?|给我?|替我?|能不能|能否|可以|可不可以|记得|一定|千万|务必|要|得|必须|还|也|再|我|俺|把|先|有|别|来)+|(?:你|您|帮我?|给我?|替我?|记得|的时候|之前|以前|就|要|得|先|一下|一声|好吗|好不好|行吗|可以吗|吧|呗|啊|呀|哦|哈|嘛|嘞|跟)+$/g

interface Part {
  said: string
  asks: boolean
  day?: string
  time?: string
  about?: string
  endTime?: string
  rest: string
}

function partsOf({ text, clock, today }: Hearing): Part[] {
  let before: string | undefined
  return text
    .split(/[，,。！!；;?？\n]+|\s{1,}(?=[^a-z\d])/i)
    .map((said) => said.trim())
    .filter((said) => said && !ASIDE.test(said))
    .map((said) => {
      const when = readWhen(said, clock, before)
      if (when.day && when.day >= today) before = when.day
      const rest = when.rest.replace(ASKS_TO_REMIND, ' ').replace(EDGES, '').trim()
      return { ...when, said, asks: said.search(ASKS_TO_REMIND) >= 0, rest }
    })
}

const nameOf = (words: string) =>
  titleOf(words.replace(/\s+/g, ' ').replace(EDGES, '').replace(AROUND, '').replace(AROUND, '').replace(EDGES, ''))

const LONGEST = 40
const OF_DAY = new RegExp(`(?:${DAY}|今天|今晚|明早|明晚)的?`)

export function readPlan(hearing: Hearing): Told | undefined {
  const { today } = hearing
  const parts = partsOf(hearing)
  const isToCome = ({ day, time, about }: Part) => (day ? day >= today : !!(time ?? about))
  const asking = parts.filter(({ asks }) => asks)
  const timed = [...asking, ...parts].find(isToCome)
  // What stands beside the hour of the reminder, or else what was told first.
  const beside = asking.find((part) => nameOf(part.rest).length > 1)
  const told = beside ?? parts.find((part) => part !== timed && !part.asks && isToCome(part)) ?? parts.find((part) => !part.asks && nameOf(part.rest).length > 1) ?? timed
  if (!told) return undefined
  // 顺丰四点来收件，三点半喊我: its own hour is a part of it.
  const keepsHour = told !== timed && !!told.time && told.time !== timed?.time
  const title = nameOf(keepsHour ? told.said.replace(OF_DAY, '') : told.rest).slice(0, LONGEST)
  const day = timed?.day ?? parts.find(isToCome)?.day
  const last = parts.find(({ time }) => time)?.time
  const time = timed?.time && last && timed.time !== last ? inSameHalf(timed.time, timed.said, last) : timed?.time
  // 十一点十分才开始: what is over is no plan.
  if (title.length < 2 || (!asking.length && /了$|才|过$/.test(title))) return undefined
  return { title, date: day, time: time ?? (asking.length ? timed?.about : undefined), endTime: timed?.endTime }
}
