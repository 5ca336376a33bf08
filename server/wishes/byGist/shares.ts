/** How likely each gist is, and how likely it must be. */
import { gistOf, type Gist } from '../../gist/gistOf.ts'
import { namedPlace } from './namedPlace.ts'

export const IS_MONEY = /^(?:bill|income)$/

export const SURE = 0.75
/** 早上七点过去，几乎没人: who tells of a day may sound like a plan. */
export const CERTAIN = 0.9
export const LIKELY = 0.55
/** To offer something to whom asks for nothing. */
export const PLAIN = 0.65
/** Nobody minds to be asked whether it's a plan: 想每个月看一场话剧 */
export const HALF = 0.5
/** 东边那片茶园昨天下了肥，二十包: a note does no harm. */
export const WORTH_KEEPING = 0.45
/** Enough for what must fit something that stands. */
export const NEAR = 0.3
/** Whatever words of a request are in it. */
export const STORY = 0.6
/** 提醒我买菜: nobody tells a story in so few words. */
export const SHORT = 10
/** Where what is likelier leads nowhere. */
export const POSSIBLE = 0.15

/** So little speaks for it that a row must have misread the words. */
export const HARDLY = 0.15

export const CLAUSES = /[，,。！!；;?？\n]+/
/** How much a single clause counts beside the whole: in a long story the wish stands in one of them. */
const OF_CLAUSE = 0.35

/** What is spent and what is earned is booked alike: the likelier of both speaks for the other. */
function withMoney(gists: readonly Gist[]): Gist[] {
  const [first, second] = gists.filter(({ name }) => IS_MONEY.test(name))
  const shared = gists.map((each) => {
    if (each === first) return { ...each, share: each.share + second!.share }
    return each === second ? { ...each, share: 0 } : each
  })
  return shared.sort((a, b) => b.share - a.share)
}

/** The likeliest first; where it's said what it is to be, that holds. */
export function readGists(text: string): Gist[] {
  const clauses = text
    .split(CLAUSES)
    .filter((clause) => clause.trim().length > 1)
    .slice(0, 20)
  const gists = rateClauses(withMoney(gistOf(text)), clauses)
  const place = namedPlace(clauses)
  const named = gists.find(({ name }) => name === place || (place === 'bill' && IS_MONEY.test(name)))
  return named
    ? [{ ...named, share: 1 }, ...gists.flatMap((each) => (each === named ? [] : { ...each, share: 0 }))]
    : gists
}

function rateClauses(whole: Gist[], clauses: readonly string[]): Gist[] {
  if (clauses.length < 3) return whole
  const parts = clauses.map((clause) => new Map(withMoney(gistOf(clause)).map(({ name, share }) => [name, share])))
  const rated = whole.map(({ name, share }) => {
    const shares = parts.map((part) => part.get(name)!)
    const most = name === 'talk' ? Math.min(...shares) : Math.max(...shares)
    const together = (1 - OF_CLAUSE) * share + OF_CLAUSE * most
    return { name, share: name === 'talk' ? together : Math.max(share, together) }
  })
  return rated.sort((a, b) => b.share - a.share)
}

export const shareOf = (wanted: string, gists: readonly Gist[]) => gists.find(({ name }) => name === wanted)?.share ?? 0
