import type { FileCacheRecord } from '../db'

/**
 * The server signs media URLs anew every day. The cache identifies a file by the parts of its URL that stay the same:
 * the path, and the query parameters that don't belong to the signature.
 */

/** Query parameters of signatures, in lower case. */
const VOLATILE_QUERY_NAMES = new Set([
  'expires',
  'signature',
  'ossaccesskeyid',
  'security-token',
  'x-oss-date',
  'x-oss-expires',
  'x-oss-signature',
  'x-oss-signature-version',
  'x-oss-credential',
  'x-oss-security-token',
  'token',
  'auth_key',
  'authorization',
  'vl-cors',
])
const MAX_EMBED_DEPTH = 2
const VIDEO_FRAME_PATH_SUFFIX = '/video-frame'
const POSTER_MAX_SECONDS = 1
const THUMBNAIL_MAX_WIDTH = 400

export type MediaVariant = NonNullable<FileCacheRecord['variant']>

export interface MediaRecordId {
  id: string
  sourcePath: string
}

/** A relative URL can only be parsed with a host, so it gets a placeholder. Files are identified without the host. */
export function parseMediaUrl(url: string): URL | null {
  try {
    return new URL(url, 'http://media.invalid')
  } catch {
    return null
  }
}

export function stableMediaIdentity(url: string, depth = 0): string {
  const parsed = parseMediaUrl(url)
  if (!parsed) return url
  const query = [...parsed.searchParams]
    .filter(([name]) => !VOLATILE_QUERY_NAMES.has(name.toLowerCase()))
    // The URL of a video frame has the URL of the video as a parameter. The signature in that URL is removed too.
    .map(([name, value]) =>
      name.toLowerCase() === 'url' && depth < MAX_EMBED_DEPTH
        ? ([name, stableMediaIdentity(value, depth + 1)] as const)
        : ([name, value] as const),
    )
    .sort(([a], [b]) => a.localeCompare(b))
    .map(([name, value]) => `${name}=${value}`)
    .join('&')
  return query ? `${parsed.pathname}?${query}` : parsed.pathname
}

/**
 * Makes an id that is short enough for a file name: a 32-bit FNV-1a hash and the length. Two files may get the same id,
 * so code that finds a row by its id has to check the row's `sourcePath` too.
 */
export function mediaIdFromSourcePath(sourcePath: string): string {
  let hash = 2166136261
  for (let at = 0; at < sourcePath.length; at++) hash = Math.imul(hash ^ sourcePath.charCodeAt(at), 16777619)
  return `media_${(hash >>> 0).toString(36)}_${sourcePath.length}`
}

const recordIdOf = (sourcePath: string): MediaRecordId => ({ id: mediaIdFromSourcePath(sourcePath), sourcePath })

export const mediaCacheRecordId = (url: string): MediaRecordId => recordIdOf(stableMediaIdentity(url))

/** The id that older releases used, made from the path without parameters. */
export function legacyMediaCacheRecordId(url: string): MediaRecordId | null {
  const parsed = parseMediaUrl(url)
  return parsed && recordIdOf(parsed.pathname)
}

/**
 * Similar pictures are cached only once: all small thumbnails of a picture ("thumb"), all frames from the first second
 * of a video ("poster"), and all later frames of a video ("preview").
 */
export function resolveMediaCacheTarget(url: string): { cacheUrl: string; variant: MediaVariant } {
  const parsed = parseMediaUrl(url)
  if (!parsed) return { cacheUrl: url, variant: 'original' }
  const { pathname, searchParams } = parsed
  if (pathname.endsWith(VIDEO_FRAME_PATH_SUFFIX)) {
    const variant = Number(searchParams.get('t')) > POSTER_MAX_SECONDS ? 'preview' : 'poster'
    searchParams.delete('t')
    searchParams.delete('w')
    searchParams.set('vl-variant', variant)
    return { cacheUrl: parsed.href, variant }
  }
  const processing = searchParams.get('x-oss-process')
  if (!processing) return { cacheUrl: url, variant: 'original' }
  const width = /resize,(?:[^/]*,)?w_(\d+)/.exec(processing)?.[1]
  if (!width || Number(width) > THUMBNAIL_MAX_WIDTH) return { cacheUrl: url, variant: 'preview' }
  searchParams.set('x-oss-process', processing.replace(/w_\d+/, 'w_thumb'))
  return { cacheUrl: parsed.href, variant: 'thumb' }
}

export function resolveMediaCacheIdentity(url: string): MediaRecordId & { variant: MediaVariant } {
  const { cacheUrl, variant } = resolveMediaCacheTarget(url)
  return { ...mediaCacheRecordId(cacheUrl), variant }
}
