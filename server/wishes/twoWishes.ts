/** 午饭花了18，顺便提醒我三点开会: two wishes of different kinds in one breath. */
import { EDGES } from './phrases.ts'
import { readWhen } from './readWhen.ts'
import type { Hearing, Reply } from './Wish.ts'

/** What only joins the second to the first. */
const JOINS = /^(?:顺便|顺带|顺手|另外|还有|对了|然后|再就是|最后|再|也|以及|and)+(?:再|也|把)*[，,：:\s]*/i
/** 三点提醒我开会 · 帮我记一笔打车23 */
const ASKS =
  /^(?:[你您请麻烦]*(?:帮|给|替)我(?!们)|提醒我|[叫喊]我|记[一个笔下到账]|[放播来]一?[点首段个会]|放(?:雨|海|白|音)|开(?:始|个|一)|看看|[查问看]一?[下查问]|定个|设个)|(?:提醒|[叫喊])我/
/** 月底叫我问他要 · 到点叫我起来 go with what stands before, as in 话费58，记一下吧，回头我问问. */
const GOES_WITH =
  /[他她它这那]|到(?:点|时)|写下来|留.?底|^记[^，,\d]{0,4}[，,。](?!.*(?:[\d一二三四五六七八九十][点号]|[明后]天|周))/
/** Nothing is left of a mere request: 帮我记一下吧 */
const ONLY_ASKS =
  /[，,。！!吧呗哈啊呀哦嘛了着上个条件事一下声到进在里待办日程清单随记备忘录住放存提醒通知谢您你别忘好吗行]/g
/** Which tools make or do things alike. */
const KINDS: readonly RegExp[] = [
  /^(?:tell|recall|search)/,
  /todo|schedule/,
  /finance/,
  /sound|audio|meditation|workout|focus/,
  /jotting|remember/,
  /diary/,
  /habit/,
  /goal/,
  /theme|appearance|voice/,
]
/** These are told apart from the rest only where a word joins them: 天天练字，你帮我记着天数 */
const IS_VAGUE = /^(?:tell|recall|search)|jotting|remember|habit|goal/
const toolsOf = ({ deeds = [], wanted }: Reply) => [...deeds, ...(wanted?.deeds ?? [])].map(({ tool }) => tool.name)
const kindOf = (reply: Reply) => KINDS.findIndex((kind) => toolsOf(reply).every((name) => kind.test(name)))

const MOST_LETTERS = 80
/** Each is heard anew. */
const MOST_CLAUSES = 7
const FEWEST_LETTERS = 2

export function hearBoth(hearing: Hearing, lead: (part: Hearing) => Reply | undefined): Reply | undefined {
  const { words, clock } = hearing
  if (words.length > MOST_LETTERS || /[?？].|[说讲][：:]|日记/.test(words)) return undefined
  const clauses = words.split(/(?<=[，,。！!；;\n])|(?<=\p{Script=Han})\s+(?=\p{Script=Han})/u)
  const hear = (part: string) => {
    const said = part.replace(EDGES, '')
    return said.length < FEWEST_LETTERS
      ? undefined
      : lead({ ...hearing, text: said, words: said, question: '', offered: undefined })
  }
  for (let at = 1; at < Math.min(clauses.length, MOST_CLAUSES); at++) {
    const rest = clauses.slice(at).join('')
    const second = rest.replace(JOINS, '')
    const isJoined = second !== rest
    // 周五家长会，帮我记一下 asks once.
    const isRequest = ASKS.test(second) && second.replace(ASKS, '').replace(ONLY_ASKS, '').length >= FEWEST_LETTERS
    if (!isRequest || GOES_WITH.test(second)) continue
    // 年终奖两万三，扣完税的，顺便提醒我明天转钱: the second begins where it's joined.
    if (!isJoined && clauses.slice(at + 1).some((clause) => /^(?:顺便|顺带|另外|对了)/.test(clause))) continue
    if (!isJoined && /(?:提醒|[叫喊])我/.test(second) && !readWhen(clauses[at]!, clock).day) continue
    const first = clauses.slice(0, at).join('')
    const [one, other] = [hear(first), hear(second)]
    // 跑了3公里，再提醒我九点洗衣服: the first only tells.
    if (isJoined && !one?.deeds && !one?.wanted && other?.deeds && /[了过]/.test(first)) return other
    if (!one?.deeds || !other || !toolsOf(other).length) continue
    if (!isJoined && [one, other].some((each) => toolsOf(each).some((name) => IS_VAGUE.test(name)))) continue
    const kinds = [one, other].map(kindOf)
    if (!kinds.includes(-1) && kinds[0] !== kinds[1]) return { ...other, deeds: [...one.deeds, ...(other.deeds ?? [])] }
  }
  return undefined
}
