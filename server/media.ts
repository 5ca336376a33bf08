/** The records of uploaded files, and their signed URLs, which work without a sign-in until they expire. */
import { createHmac, timingSafeEqual } from 'node:crypto'
import type { Context } from 'hono'
import { notFound } from './http/errors.ts'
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
  /** The user's own file that this one is a copy of. Courses in the public space have such copies. */
  copyOf?: string
  /** The cover image of a video, shown in lists. `null` when none could be made. */
  coverId?: string | null
  /** Only for sample videos: the time when their cover is ready. Until then lists show that it is being made. */
  coverDueAt?: number
  folderId?: string | null
  /** "recording" for a recording of the user's voice, "office-doc" for a document that a cloud task has written. */
  purpose?: string | null
  /**
   * Set if this is an HTML file that was added as a web page. The drive then lists only the page, but the file is kept
   * for the messages that contain it.
   */
  webPage?: { token: string; title: string }
  /** The file is in the private space, where only `allMediaOf` finds it. */
  privacy?: boolean
  /** Its folder in the private space. */
  vaultFolderId?: string | null
  /** A device has started to encrypt the file. */
  isAdopted?: boolean
  /** Set once the file is encrypted: the original content is deleted then. */
  sealed?: EncryptedFile
  /** Where other records mentioned the name or description of this file. These texts are hidden while it is private. */
  hiddenWords?: HiddenWord[]
  /** Only music has a title, an artist and an album. */
  title?: string | null
  artist?: string | null
  album?: string | null
  /** Whether the sound starts again when it ends, such as the sound of rain. */
  loops?: boolean
  deletedAt?: string | null
}
export type Media = MediaFields & Stored

/** What a device needs to decrypt an encrypted file. The server can't decrypt it. */
export interface EncryptedFile {
  /** The name of the stored encrypted content. */
  object: string
  encFileKey: string
  encHeader: string
  encMeta: string
  thumbnail?: { object: string; encThumbKey: string; encThumbHeader: string }
}

/** Where another record repeated a `field` of the file, such as its name. `path` leads to the text in that record. */
export interface HiddenWord {
  table: string
  id: string
  path: string[]
  field: string
}

/** The path of a file's URL is `/api/media/<id>`. Its `key` is the same without the first slash. */
const MEDIA_PATH = '/api/media/'

/**
 * Includes the files in the private space. Only use this for the private space itself, and to count or delete files.
 */
export const allMediaOf = (world: World) => world.records.table<MediaFields>('media')

/** All files but those in the private space. */
export const mediaOf = (world: World) => withoutPrivate(allMediaOf(world))

/** Which of the files are in the private space now. */
export const privateIds = (world: World, userId: string, ids: readonly string[]): string[] =>
  ids.filter((id) => allMediaOf(world).find(userId, id)?.privacy)

/** The copies of this file that are shown in courses of the public space. */
export const copiesOf = (world: World, { userId, id }: Media): Media[] =>
  allMediaOf(world)
    .all(userId)
    .filter(({ copyOf }) => copyOf === id)

/** `place` is a folder's id, "root" for the top level, or nothing for the whole drive. */
export const isInFolder = ({ folderId }: MediaFields, place: string | undefined): boolean =>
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

/** URLs that were signed before the file became private stop working. */
export const isSigned = (world: World, id: string, expires = '', signature = ''): boolean =>
  !allMediaOf(world).findOfAnyUser(id)?.privacy &&
  isSignature(world, id, expires, signature) &&
  Number(expires) * 1000 > Date.now()

const DAY_SECONDS = 24 * 3600
/** URLs are valid as long as a session lasts, so that open pages and cached chats can still load their files. */
const USUAL_DAYS = 30
/** In days. For URLs in stored messages and cards, which are not signed again when the user opens the chat. */
export const TEN_YEARS = 3650

/**
 * When a URL that is signed now expires, in seconds. URLs that are valid for days expire at the end of a day, so the
 * same file has the same URL all day and browsers can cache it.
 */
function expiryOf(days: number): number {
  const end = Math.floor(Date.now() / 1000) + days * DAY_SECONDS
  return days < 1 ? end : Math.ceil(end / DAY_SECONDS) * DAY_SECONDS
}

const signatures = new WeakMap<World, { expires: string; known: Map<string, string> }>()

/** Cached, because lists sign thousands of URLs, and the same ones all day. */
function signCached(world: World, id: string, expires: string): string {
  let day = signatures.get(world)
  if (day?.expires !== expires) signatures.set(world, (day = { expires, known: new Map() }))
  const signature = day.known.get(id) ?? signMedia(world, id, expires)
  day.known.set(id, signature)
  return signature
}

/** A URL that was signed for one `purpose` is not valid for another. */
export function mediaUrlAt(world: World, origin: string, id: string, days = USUAL_DAYS, purpose = ''): string {
  const expires = String(expiryOf(days))
  const sign = days === USUAL_DAYS ? signCached : signMedia
  return `${origin}${MEDIA_PATH}${id}?Expires=${expires}&Signature=${sign(world, purpose + id, expires)}`
}

export const mediaUrl = (world: World, c: Context, id: string, purpose = '', days = USUAL_DAYS) =>
  mediaUrlAt(world, new URL(c.req.url).origin, id, days, purpose)

export const SMALL_WIDTH = 800
const SMALL = `image/resize,w_${SMALL_WIDTH}`

/**
 * The smaller version of a photo, for lists. Animated and small pictures are shown in full size, and so are those whose
 * width is unknown.
 */
const listUrlOf = (url: string, { width, mimeType }: MediaFields) =>
  Number(width) > SMALL_WIDTH && mimeType !== 'image/gif' ? `${url}&x-oss-process=${SMALL}` : url

export const wantsSmallPicture = (c: Context) => c.req.query('x-oss-process') === SMALL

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

/**
 * The user's files with these ids, for a record that is being saved. An unknown id is refused, so that no attachment is
 * lost silently.
 */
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
 * The files that a stored record refers to, also those in the trash. Files that were deleted permanently or became
 * private are left out, so that the record can still be read.
 */
export const remainingMedia = (world: World, userId: string, ids: readonly string[]): Media[] =>
  ids.flatMap((id) => mediaOf(world).find(userId, id) ?? [])
