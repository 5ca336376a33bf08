/** The user's records for the star graph, each with the names that it mentions. */
import { suggestTags } from '../diary/suggestTags.ts'
import { isPrivate, messagesOf } from '../messages.ts'
import { listDiaries } from '../resources/diaries.ts'
import { listGoals } from '../resources/goals.ts'
import { habitsOf } from '../resources/habits.ts'
import { isJotting } from '../resources/notes.ts'
import { userClock } from '../userClock.ts'
import type { World } from '../World.ts'

interface Named {
  name: string
  type: string
}

export interface ReadRecord {
  sourceType: string
  sourceId: string
  /** ISO time. */
  observedAt: string
  text: string
  names: Named[]
}

/** Finds a name in front of something that is done together: 和阿宁去爬山 */
const TOGETHER =
  /[和跟]([\p{Script=Han}]{2,3}?|[A-Za-z]{2,12})(?=一起|去|在|到|聊|吃|说|见|走|打|看|喝|约|讨论|通话|散步|爬|逛|开会|过)/gu
const NOBODY = new Set(['自己', '大家', '他们', '她们', '它们', '我们', '你们', '别人', '朋友', '昨天', '今天', '以前'])

export const findPeople = (text: string): string[] =>
  [...text.matchAll(TOGETHER)].map(([, name]) => name!).filter((name) => !NOBODY.has(name))

const withType = (type: string, names: readonly unknown[]): Named[] =>
  names.flatMap((name) => (typeof name === 'string' && name.trim() ? [{ type, name: name.trim() }] : []))

export function readRecords(world: World, userId: string): ReadRecord[] {
  const clock = userClock(world, userId)
  const goals = listGoals(world, userId)
  const habits = habitsOf(world).all(userId)
  const aims = [
    ...withType(
      'goal',
      goals.map(({ title }) => title),
    ),
    ...withType(
      'habit',
      habits.map(({ name }) => name),
    ),
  ]
  const namesIn = (text: string, given: Named[] = []) => [
    ...given,
    ...withType('person', findPeople(text)),
    ...aims.filter(({ name }) => name.length > 1 && text.includes(name)),
  ]

  const diaries = listDiaries(world, userId).map((diary) => {
    const { id, date, time, content, tags, location, relatedGoalIds, nightHeadings } = diary
    const related = goals.filter((goal) => relatedGoalIds.includes(goal.id)).map(({ title }) => title)
    const names = namesIn(content, [
      ...withType('place', [location]),
      ...withType('goal', related),
      ...withType('interest', tags),
    ])
    // A diary without names gets the tags that fit its text. Otherwise the graph might be empty after the first diary.
    const lit = names.length ? names : withType('interest', suggestTags(content))
    return {
      sourceType: 'diary',
      sourceId: id,
      observedAt: new Date(clock.at(date.slice(0, 10), /^\d\d:\d\d/.exec(time ?? '')?.[0] ?? '12:00')).toISOString(),
      text: content,
      // A diary that was generated at night repeats the jottings of the day. Only its tags are used, because the names
      // in its text would be counted twice.
      names: nightHeadings ? withType('interest', tags) : lit,
    }
  })
  const jottings = messagesOf(world)
    .all(userId)
    .filter((message) => isJotting(message) && !isPrivate(world, message))
    .map(({ id, createdAt, content, locationName }) => ({
      sourceType: 'note',
      sourceId: id,
      observedAt: createdAt,
      text: content,
      names: namesIn(content, withType('place', [locationName])),
    }))
  const ownAims = [
    ...goals.map(({ id, createdAt, title, description }) => ({
      sourceType: 'goal',
      sourceId: id,
      observedAt: createdAt,
      text: description || title,
      names: withType('goal', [title]),
    })),
    ...habits.map(({ id, createdAt, name }) => ({
      sourceType: 'habit',
      sourceId: id,
      observedAt: createdAt,
      text: `习惯：${name}`,
      names: withType('habit', [name]),
    })),
  ]
  const all: ReadRecord[] = [...diaries, ...jottings, ...ownAims]
  return all.sort((a, b) => a.observedAt.localeCompare(b.observedAt))
}
