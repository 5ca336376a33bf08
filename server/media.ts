/** Uploaded files as the app knows them, and their addresses, which open without a sign-in until they expire. */
import { createHmac, timingSafeEqual } from 'node:crypto'
import type { Context } from 'hono'
import { notFound } from './http/refusals.ts'
import type { Stored } from './storage/RecordStore.ts'
import { withoutPrivate } from './storage/withoutPrivate.ts'
import type { World } from './World.ts'

export interface MediaFields {
  filename: string
  size: number
  mimeType: string
  type: string
  duration?: number | null
  width?: number | null
  height?: number | null
  latitude?: string | number | null
  longitude?: string | number | null
  locationName?: string | null
  shotAt?: string | number | null
  cameraMake?: string | number | null
  cameraModel?: string | number | null
  aiDescription?: string | null
  /** Chapters of a video. */
  aiSegments?: object[]
  livePhotoVideoId?: string
  /** The user's own file that this one was copied from, for a course in the public space. */
  copyOf?: string
  /** A picture of a video for lists; null when none can be made of it. */
  coverId?: string | null
  /** Of a sample video, whose picture the lists have to wait for: when it is ready. */
  coverDueAt?: number
  folderId?: string | null
  purpose?: string | null
  /** An uploaded page: it stands among the web pages, and remains a file for the messages that show it. */
  webPage?: { token: string; title: string }
  /** Lies in the private space. Only `allMediaOf` finds it then. */
  privacy?: boolean
  /** Where it lies there. */
  vaultFolderId?: string | null
  /** A device has begun to encrypt it. */
  isAdopted?: boolean
  /** What is left of it once it is encrypted. */
  sealed?: SealedFile
  /** Where other records said what it is called. */
  hiddenWords?: HiddenWord[]
  /** Of a piece of music. */
  title?: string | null
  artist?: string | null
  album?: string | null
  /** Begins again at its end, as rain does. */
  loops?: boolean
  deletedAt?: string | null
}
export type Media = MediaFields & Stored

/** An encrypted file: what its device needs to read it. The server can't. */
export interface SealedFile {
  /** The name under which its bytes are kept. */
  object: string
  encFileKey: string
  encHeader: string
  encMeta: string
  thumbnail?: { object: string; encThumbKey: string; encThumbHeader: string }
}

/** One place in a record that stood for a field of the file. */
export interface HiddenWord {
  table: string
  id: string
  path: string[]
  field: string
}

/** Addresses are this path followed by the file's id; the path without its first "/" is the file's key. */
const MEDIA_PATH = '/api/media/'

/** With the files of the private space: only for that space itself, and for what counts or deletes. */
export const allMediaOf = (world: World) => world.records.table<MediaFields>('media')

/** All files but those in the private space. */
export const mediaOf = (world: World) => withoutPrivate(allMediaOf(world))

/** Those of the ids that lie in the private space, and may come back from it. */
export const privateIds = (world: World, userId: string, ids: readonly string[]): string[] =>
  ids.filter((id) => allMediaOf(world).find(userId, id)?.privacy)

/** What courses in the public space show of it. */
export const copiesOf = (world: World, { userId, id }: Media): Media[] =>
  allMediaOf(world)
    .all(userId)
    .filter(({ copyOf }) => copyOf === id)

/** `place` is a folder's id, "root" for the top level, or nothing for the whole drive. */
export const liesIn = ({ folderId }: MediaFields, place: string | undefined): boolean =>
  !place || (folderId ?? 'root') === place

export const keyOf = (id: string) => MEDIA_PATH.slice(1) + id

export const idOfKey = (key: string) => key.replace(/^.*\//, '')

export const signMedia = (world: World, id: string, expires: string) =>
  createHmac('sha256', world.signingKey).update(`${id} ${expires}`).digest('hex')

export function isSignature(world: World, id: string, expires: string, signature: string): boolean {
  const right = Buffer.from(signMedia(world, id, expires))
  const given = Buffer.from(signature)
  return given.length === right.length && timingSafeEqual(given, right)
}

/** Addresses that were given out before a file became private open it no more. */
export const isSigned = (world: World, id: string, expires = '', signature = ''): boolean =>
  !allMediaOf(world).findAnyones(id)?.privacy &&
  isSignature(world, id, expires, signature) &&
  Number(expires) * 1000 > Date.now()

const DAY_SECONDS = 24 * 3600
/** As a session: open pages, and what a device keeps of the chat, go on with the addresses that they were given. */
const USUAL_DAYS = 30
/** In days. For messages and cards in the chat, which keep the address that they were made with. */
export const TEN_YEARS = 3650

/**
 * When an address that is given out now runs out. Those that live for days end with a day: the same file has the same
 * address until then, and a browser that has seen it need not fetch it again.
 */
function endOfAddress(days: number): number {
  const end = Math.floor(Date.now() / 1000) + days * DAY_SECONDS
  return days < 1 ? end : Math.ceil(end / DAY_SECONDS) * DAY_SECONDS
}

const signatures = new WeakMap<World, { expires: string; known: Map<string, string> }>()

/** Lists sign thousands of addresses, the same ones all day. */
function signForDay(world: World, id: string, expires: string): string {
  let day = signatures.get(world)
  if (day?.expires !== expires) signatures.set(world, (day = { expires, known: new Map() }))
  const signature = day.known.get(id) ?? signMedia(world, id, expires)
  day.known.set(id, signature)
  return signature
}

/** `purpose` keeps an address that was made for one thing from doing another. */
export function mediaUrlAt(world: World, origin: string, id: string, days = USUAL_DAYS, purpose = ''): string {
  const expires = String(endOfAddress(days))
  const sign = days === USUAL_DAYS ? signForDay : signMedia
  return `${origin}${MEDIA_PATH}${id}?Expires=${expires}&Signature=${sign(world, purpose + id, expires)}`
}

export const mediaUrl = (world: World, c: Context, id: string, purpose = '', days = USUAL_DAYS) =>
  mediaUrlAt(world, new URL(c.req.url).origin, id, days, purpose)

export const SMALL_WIDTH = 800
const SMALL = `image/resize,w_${SMALL_WIDTH}`

/** What a list shows of a photo. One that moves, is small already or has no known size is shown whole. */
const listUrlOf = (url: string, { width, mimeType }: MediaFields) =>
  Number(width) > SMALL_WIDTH && mimeType !== 'image/gif' ? `${url}&x-oss-process=${SMALL}` : url

export const asksForSmall = (c: Context) => c.req.query('x-oss-process') === SMALL

export function describeMedia(world: World, c: Context, media: Media) {
  const url = mediaUrl(world, c, media.id)
  const { livePhotoVideoId: videoId, coverId, coverDueAt: _, hiddenWords: _words, ...fields } = media
  const cover = coverId ? mediaUrl(world, c, coverId) : null
  return {
    ...fields,
    url,
    key: keyOf(media.id),
    thumbnailUrl: media.type === 'image' ? listUrlOf(url, media) : cover,
    livePhotoVideo: videoId ? { id: videoId, url: mediaUrl(world, c, videoId) } : null,
  }
}

/** The user's own files for ids that are just being sent. One that is unknown is refused, not forgotten. */
export function findMedia(world: World, userId: string, ids: unknown): Media[] {
  if (!Array.isArray(ids)) return []
  return ids.map((id) => {
    const media = mediaOf(world).find(userId, String(id))
    if (!media) throw notFound('文件')
    return media
  })
}

/** The ids of the user's own files that came with a request to the assistant. */
export function readAttachments(world: World, userId: string, body: { attachments?: unknown }): string[] {
  const sent = Array.isArray(body.attachments) ? (body.attachments as { fileId?: unknown }[]) : []
  const ids = new Set(sent.map((file) => file?.fileId))
  return findMedia(world, userId, [...ids]).map(({ id }) => id)
}

/**
 * The files that a kept record names. Those deleted since are left out: with one of them missing the record could not
 * be read.
 */
export const remainingMedia = (world: World, userId: string, ids: readonly string[]): Media[] =>
  ids.flatMap((id) => mediaOf(world).find(userId, id) ?? [])
