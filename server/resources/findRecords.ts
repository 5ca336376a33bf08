/** What a search finds: by words, by days, one kind of record at a time. */
import { asText } from '../answers.ts'
import { searchGroups } from '../groups/groupWords.ts'
import { mediaOf, mediaUrlAt, type Media } from '../media.ts'
import { isPrivate, messagesOf } from '../messages.ts'
import { dayOf, userClock, type UserClock } from '../userClock.ts'
import type { World } from '../World.ts'
import { callRecordsOf, momentOfCall } from './callRecords.ts'
import { digestsOf, textOfDigest } from './dailyDigest.ts'
import { isDiaryAbout, listDiaries } from './diaries.ts'
import { listGoals } from './goals.ts'
import { withoutCompanions } from './livePhotos.ts'
import { todosOf } from './todos.ts'
import { isLiving } from './trash.ts'
import { webPagesOf } from './webPages.ts'

export interface Hit {
  id: string
  type: string
  title: string
  date: string
  extra: Record<string, unknown>
}

export const KINDS = [
  'diary',
  'note',
  'chat',
  'group',
  'goal',
  'photo',
  'video',
  'todo',
  'webpage',
  'call',
  'attachment',
  'digest',
] as const

/** An excerpt may end within the address of a picture, which would then stand there as text. */
const LINK = /!?\[([^[\]]{0,1000})\]\([^[)\s]{0,1000}\)/g

export interface Search {
  userId: string
  /** Address of the server as the app reaches it. */
  origin: string
  /** A record holds all of them. */
  words: readonly string[]
  /** YYYY-MM-DD, both of them included. */
  from?: string
  to?: string
}

/** The newest first. */
export function findRecords(world: World, type: string, { userId, origin, words, from, to }: Search): Hit[] {
  const wanted = words.map((word) => word.toLowerCase())
  const [first = ''] = wanted
  const clock = userClock(world, userId)
  const isWithin = (hit: Hit) => {
    if (!from && !to) return true
    const day = dayOfHit(clock, hit)
    return day >= (from ?? '') && day <= (to ?? '9999')
  }
  const isAbout = (text: string) => {
    const known = text.toLowerCase()
    return wanted.every((word) => known.includes(word))
  }
  /** What stands around the words that were looked for; of a short text all. */
  const excerpt = (whole: string) => {
    const text = whole.replace(LINK, '$1')
    const at = text.toLowerCase().indexOf(first)
    return at < 80 ? text.slice(0, 100) : `…${text.slice(at - 20, at + 80)}`
  }
  const messages = (source: string) =>
    messagesOf(world)
      .all(userId)
      .filter((message) => message.source === source && message.content && isAbout(message.content))
      .filter((message) => !isPrivate(world, message))
      .map(({ id, content, date: toldDay, createdAt, sessionId, audioFileId, duration }) => {
        const voice = audioFileId ? mediaOf(world).find(userId, audioFileId) : undefined
        const audioUrl = voice && mediaUrlAt(world, origin, voice.id)
        return {
          id,
          type,
          title: excerpt(content),
          date: asText(toldDay).slice(0, 10) || createdAt,
          extra: { sessionId, audioUrl, duration },
        }
      })
  const files = (kind: string) =>
    withoutCompanions(mediaOf(world).all(userId).filter(isLiving))
      .filter((media) => media.type === kind && isAbout(wordsOfFile(media)))
      .map((media) => {
        const url = mediaUrlAt(world, origin, media.id)
        // The viewer opens what the hit shows.
        const { locationName: location, shotAt = null } = media
        const extra = kind === 'image' ? { thumbnailUrl: url, imageUrl: url, location, shotAt } : {}
        return { id: media.id, type, title: media.filename, date: media.createdAt, extra }
      })
  const finders: Record<string, () => Hit[]> = {
    diary: () =>
      listDiaries(world, userId)
        .filter((diary) => wanted.every((word) => isDiaryAbout(diary, word)))
        .map(({ id, content, date, location }) => ({ id, type, title: excerpt(content), date, extra: { location } })),
    note: () => messages('daily_note'),
    chat: () => messages('chat'),
    group: () => searchGroups(world, userId, isAbout).map((hit) => ({ ...hit, title: excerpt(hit.title) })),
    goal: () =>
      listGoals(world, userId)
        .filter((goal) => isAbout(`${goal.title} ${goal.description}`))
        .map(({ id, title, createdAt }) => ({ id, type, title, date: createdAt, extra: {} })),
    todo: () =>
      todosOf(world)
        .all(userId)
        .filter(({ title }) => isAbout(title))
        .map(({ id, title, date }) => ({ id, type, title, date, extra: {} })),
    photo: () => files('image'),
    video: () => files('video'),
    attachment: () => files('file'),
    webpage: () =>
      webPagesOf(world)
        .all(userId)
        .filter((page) => isLiving(page) && isAbout(`${page.title ?? ''} ${page.description ?? ''}`))
        .map(({ id, title, createdAt }) => ({ id, type, title, date: createdAt, extra: {} })),
    call: () =>
      callRecordsOf(world)
        .all(userId)
        .filter(({ summary, transcript }) => isAbout([summary, ...transcript.map(({ content }) => content)].join(' ')))
        .map((call) => ({ id: call.id, type, title: call.summary || '语音通话', date: momentOfCall(call), extra: {} })),
    digest: () =>
      digestsOf(world, userId)
        .filter((pick) => isAbout(textOfDigest(pick)))
        .map((pick) => ({ id: pick.id, type, title: pick.pushContent, date: pick.date, extra: {} })),
  }
  const hits = finders[type]?.().filter(isWithin) ?? []
  return hits.sort((a, b) => b.date.localeCompare(a.date))
}

/** In the user's own calendar. What has only a day must not be moved to another zone. */
export function dayOfHit(clock: UserClock, { type, date, extra }: Hit): string {
  if (type === 'diary') return date.slice(0, 10)
  // One remembers when a photo was taken, not when it came here.
  const shot = extra.shotAt ? new Date(extra.shotAt as string | number) : undefined
  return shot && !Number.isNaN(shot.getTime()) ? clock.day(shot) : (dayOf(clock, date) ?? '')
}

/** Few people name their photos: what is known of them is where they were taken, and what was seen in them. */
const wordsOfFile = ({ filename, locationName, aiDescription }: Media) =>
  [filename, locationName, aiDescription].filter(Boolean).join(' ')
