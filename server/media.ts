/** Uploaded files as the app knows them, and their addresses, which open without a sign-in until they expire. */
import { createHmac, timingSafeEqual } from 'node:crypto'
import type { Context } from 'hono'
import { notFound } from './answers.ts'
import type { Stored } from './storage/RecordStore.ts'
import type { World } from './World.ts'

export interface MediaFields {
  filename: string
  size: number
  mimeType: string
  type: string
  duration?: number | null
  width?: number | null
  height?: number | null
  exif?: unknown
  folderId?: string | null
  purpose?: string | null
  thumbnailId?: string
  deletedAt?: string | null
}
export type Media = MediaFields & Stored

/** Addresses are this path followed by the file's id; the path without its first "/" is the file's key. */
export const MEDIA_PATH = '/api/media/'
const ADDRESS_SECONDS = 24 * 3600

export const mediaOf = (world: World) => world.records.table<MediaFields>('media')

export const keyOf = (id: string) => MEDIA_PATH.slice(1) + id

export const idOfKey = (key: string) => key.replace(/^.*\//, '')

export const signMedia = (world: World, id: string, expires: string) =>
  createHmac('sha256', world.signingKey).update(`${id} ${expires}`).digest('hex')

export function isSigned(world: World, id: string, expires = '', signature = ''): boolean {
  const right = Buffer.from(signMedia(world, id, expires))
  const given = Buffer.from(signature)
  return given.length === right.length && timingSafeEqual(given, right) && Number(expires) * 1000 > Date.now()
}

export function mediaUrl(world: World, c: Context, id: string, purpose = ''): string {
  const expires = String(Math.floor(Date.now() / 1000) + ADDRESS_SECONDS)
  const signature = signMedia(world, purpose + id, expires)
  return `${new URL(c.req.url).origin}${MEDIA_PATH}${id}?Expires=${expires}&Signature=${signature}`
}

export function describeMedia(world: World, c: Context, media: Media) {
  const url = mediaUrl(world, c, media.id)
  const { thumbnailId, ...fields } = media
  const thumbnailUrl = thumbnailId ? mediaUrl(world, c, thumbnailId) : media.type === 'image' ? url : null
  return { ...fields, url, key: keyOf(media.id), thumbnailUrl }
}

/** The user's own files among the ids, in their order. An id that is unknown is refused, not forgotten. */
export function findMedia(world: World, userId: string, ids: unknown): Media[] {
  if (!Array.isArray(ids)) return []
  return ids.map((id) => {
    const media = mediaOf(world).find(userId, String(id))
    if (!media) throw notFound('文件')
    return media
  })
}
