/** Tools that answer questions about the star map, together with the records behind each answer. */
import { z } from 'zod'
import { starDomainForNodeType } from '../../src/graph/stars/starLabels.ts'
import { quoted } from '../assistant/wording.ts'
import { graphOf, type Star } from '../graph/buildGraph.ts'
import { collectMilestones, listMilestones } from '../graph/milestones.ts'
import { readRecords, type ReadRecord } from '../graph/readRecords.ts'
import { INSIGHT_TAG, listDiaries } from '../resources/diaries.ts'
import { dayAfter, userClock } from '../userClock.ts'
import type { World } from '../World.ts'
import { words } from './fields.ts'
import { nameWithYear } from './nameOfDay.ts'
import { linkTo } from './searchTools.ts'
import { tool } from './Tool.ts'

/**
 * Used by activeDomain and milestones. Their replies say 最近一个月 in fixed words, so a different
 * number needs new wording there too.
 */
const LATELY_DAYS = 30
const MAX_RECORDS = 4
const NOTHING = '星图里还没有能说的。写几篇日记或随记，它就会慢慢亮起来。'

/**
 * The id is encoded so that a character such as & or # can't end the query parameter early.
 */
const starLink = ({ id, name }: Star) => `[${quoted(name)}](/star-detail?id=${encodeURIComponent(id)})`

/** A list of links to the records, newest first. */
function lines(world: World, userId: string, records: readonly ReadRecord[], word?: string): string {
  const clock = userClock(world, userId)
  // Callers may pass the same record several times, for example when two stars share it. The map
  // keeps one for each sourceId, and the new array means that sorting leaves the caller's list
  // alone.
  const different = [...new Map(records.map((record) => [record.sourceId, record])).values()]
  return different
    .sort((a, b) => b.observedAt.localeCompare(a.observedAt))
    .slice(0, MAX_RECORDS)
    .map(({ sourceType: type, sourceId: id, observedAt, text: title }) => {
      // Has just the shape that linkTo needs. The empty extra must be there, because linkTo reads
      // location from it.
      const hit = { id, type, title, date: observedAt, extra: {} }
      return `- ${nameWithYear(clock.day(), clock.day(observedAt))}：${linkTo(hit, word)}`
    })
    .join('\n')
}

/**
 * Groups the recent records by the domain of their star and picks the domain with the most. A
 * record that belongs to two stars of a domain counts for both, while lines shows it once.
 */
function activeDomain(world: World, userId: string): string {
  const { stars, records } = graphOf(world, userId)
  // The moments are compared as text, which requires observedAt to have this same ISO form. The
  // span is 30 times 24 hours back from now, unlike in milestones, which counts the user's
  // calendar days.
  const since = new Date(Date.now() - LATELY_DAYS * 24 * 3600_000).toISOString()
  const domains = new Map<string, { stars: Star[]; records: ReadRecord[] }>()
  for (const star of stars) {
    const recent = (records.get(star.id) ?? []).filter(({ observedAt }) => observedAt > since)
    const name = starDomainForNodeType(star.type)
    const known = domains.get(name) ?? { stars: [], records: [] }
    // A domain enters the map only with a recent record, so an empty map means that there is
    // nothing to tell.
    if (recent.length) domains.set(name, { stars: [...known.stars, star], records: [...known.records, ...recent] })
  }
  const [most] = [...domains].sort(([, a], [, b]) => b.records.length - a.records.length)
  if (!most) return NOTHING
  const [name, { stars: lit, records: found }] = most
  // These are the first three in the graph's order, not the three with the most records.
  const named = lit.slice(0, 3).map(starLink).join('、')
  return `最近一个月最活跃的是「${name}」星域，亮着${named}。依据是这些记录：\n\n${lines(world, userId, found)}`
}

/**
 * Looks for the strongest relation whose two stars lie in different domains, then shows the
 * records that both stars have.
 */
function closestStars(world: World, userId: string): string {
  const { stars, relations, records } = graphOf(world, userId)
  const starOf = new Map(stars.map((star) => [star.id, star]))
  // Relies on both ends of each relation being among the graph's stars; an unknown id would throw
  // here.
  const domainOf = (id: string) => starDomainForNodeType(starOf.get(id)!.type)
  const [closest] = relations
    .filter(({ source, target }) => domainOf(source) !== domainOf(target))
    .sort((a, b) => b.strength - a.strength)
  if (!closest) return '现在还没有哪两片星域连在一起。同一篇日记里写到的人、地方和事，会连成线。'
  const [one, other] = [starOf.get(closest.source)!, starOf.get(closest.target)!]
  // includes compares objects, not ids, so this works only while the graph puts the same record
  // object into the lists of both stars.
  const both = (records.get(one.id) ?? []).filter((record) => records.get(other.id)?.includes(record))
  const domains = `「${domainOf(one.id)}」和「${domainOf(other.id)}」`
  return `连得最紧的是${domains}：${starLink(one)}和${starLink(other)}常常一起出现。\n\n${lines(world, userId, both, one.name)}`
}

function milestones(world: World, userId: string): string {
  const today = userClock(world, userId).day()
  const since = dayAfter(today, -LATELY_DAYS)
  // Called for its effect, as its result isn't used. It has to run before listMilestones for its
  // findings to be in the list.
  collectMilestones(world, userId)
  // Takes the three latest and then turns them round, so that they read forward in time: of the
  // 1st, 5th, 9th and 20th, the answer tells the 5th, 9th and 20th.
  const found = listMilestones(world, userId)
    .filter(({ date }) => date.slice(0, 10) >= since)
    .sort((a, b) => b.date.localeCompare(a.date))
    .slice(0, 3)
    .reverse()
  if (!found.length) return '最近一个月的星轨上还没有节点。完成一个目标，或者写一篇长一点的日记，它就会出现。'
  const told = found.map(({ title, date, sourceType, sourceId }) => {
    const hit = { id: sourceId ?? '', type: sourceType, title, date, extra: {} }
    // Without a sourceId there is no record to open, so the title stays plain text.
    return `- ${nameWithYear(today, date.slice(0, 10))}：${sourceId ? linkTo(hit) : quoted(title)}`
  })
  return `最近一个月，星轨上有这些时刻：\n\n${told.join('\n')}`
}

function latestInsight(world: World, userId: string): string {
  const [insight] = listDiaries(world, userId, INSIGHT_TAG)
  if (!insight) return '还没有星图洞察。写上几天日记，它会自己出现在[星图洞察](/profile/graph?seg=insight)里。'
  const { stars, records } = graphOf(world, userId)
  // The brackets belong to the search: a star named 妈 must not match an insight that mentions
  // 「妈妈」. The first star found is used, even if the insight names several.
  const star = stars.find(({ name }) => insight.content.includes(`「${name}」`))
  // Records observed after the insight was written can't have been counted in it, so they are no
  // evidence for it.
  const evidence = star && (records.get(star.id) ?? []).filter(({ observedAt }) => observedAt <= insight.createdAt)
  // The first line serves as the title, without its heading mark.
  const [title = ''] = insight.content.replace(/^#\s*/, '').split('\n')
  const said = `最近的洞察说：${title}。`
  // The longer answer claims that the insight was counted from records, so it is given only when
  // there are some to show.
  if (!star || !evidence?.length) return said
  return `${said}这是数出来的，下面的记录都提到了${starLink(star)}：\n\n${lines(world, userId, evidence, star.name)}\n\n提得多不等于最重要，这一点要你自己看。`
}

/**
 * The keys are also the topics that the tool's input accepts, so a new entry here is offered to
 * the model at once. Its description has to be extended by hand.
 */
const TOPICS = {
  active_domain: activeDomain,
  closest_stars: closestStars,
  milestones,
  latest_insight: latestInsight,
}

export const tellStars = tool({
  name: 'tell_star_map',
  description:
    '说说星图，和它依据的记录：最近最活跃的星域、不同星域间连得最紧的两颗星、一个月里值得记住的时刻、最近的洞察',
  input: z.object({ topic: z.enum(Object.keys(TOPICS) as (keyof typeof TOPICS)[]) }),
  run: ({ world, userId }, { topic }) => ({ said: TOPICS[topic](world, userId) }),
})

export const tellChange = tool({
  name: 'tell_change',
  description: '对照一件事最早和最近的记录',
  input: z.object({ about: words }),
  run({ world, userId }, { about }) {
    // A record also counts if only one of its names contains the words. linkTo then doesn't find
    // them in the text and shows it from the beginning.
    const found = readRecords(world, userId).filter(({ text, names }) =>
      [text, ...names.map(({ name }) => name)].some((words) => words.includes(about)),
    )
    if (!found.length) return { said: `日记、随记和目标里都没有提到${quoted(about)}。换个说法试试？` }
    // Takes the ends of the list as the earliest and the latest, which depends on readRecords
    // returning the oldest first.
    const [first, last] = [found[0]!, found.at(-1)!]
    // Both are the same object exactly when a single record was found; a comparison would show it
    // twice.
    if (first === last)
      return { said: `${quoted(about)}只写过一次，还看不出变化：\n\n${lines(world, userId, found, about)}` }
    return {
      said: `${quoted(about)}一共写过 ${found.length} 次。\n\n最早：\n\n${lines(world, userId, [first], about)}\n\n最近：\n\n${lines(world, userId, [last], about)}`,
    }
  },
})
