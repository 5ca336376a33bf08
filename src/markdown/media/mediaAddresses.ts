import { getApiBaseUrl } from '@/core/platform/apiHost'

/**
 * A picture's address in markdown. Markdown has no videos, so a video is written like a picture, with its details after
 * "#".
 */
export interface MarkdownVideoSrc {
  cleanSrc: string
  isVideo: boolean
  fileId?: string
  posterKey?: string
  durationSec?: number
}

const AUDIO_FILE = /\.(?:mp3|m4a|aac|wav|ogg|oga|opus|flac|weba|amr|wma)$/i
const VIDEO_FILE = /\.(?:mp4|m4v|mov|webm|ogv)(?:\?.*)?$/i

const withoutQuery = (address: string): string => address.replace(/[?#].*$/s, '')

export const isAudioUrl = (address: string): boolean => AUDIO_FILE.test(withoutQuery(address))

/** Reads the part after "#", which may contain a video's file id, poster and duration. */
export function parseMarkdownVideoSrc(address: string): MarkdownVideoSrc {
  const cut = address.indexOf('#')
  const cleanSrc = cut < 0 ? address : address.slice(0, cut)
  const fields = new URLSearchParams(cut < 0 ? '' : address.slice(cut + 1))
  const read = (name: string): string | undefined => fields.get(name)?.trim() || undefined
  const seconds = Number(read('vld'))
  const details = {
    fileId: read('vlv'),
    posterKey: read('vlp'),
    durationSec: Number.isFinite(seconds) && seconds > 0 ? Math.round(seconds) : undefined,
  }
  const isVideo =
    Boolean(cleanSrc && VIDEO_FILE.test(cleanSrc)) || Object.values(details).some((value) => value !== undefined)
  return { cleanSrc, isVideo, ...details }
}

/** Pictures written as a storage key (`oss://…`) are loaded through the server. */
export const resolveImageSrc = (address: string): string =>
  address.startsWith('oss://') ? `${getApiBaseUrl()}/api/oss/image?key=${address.slice(6)}` : address

export const ossImageUrlForKey = (key: string): string =>
  `${getApiBaseUrl()}/api/oss/image?key=${encodeURIComponent(key)}`

/** The addresses of all pictures in a text, in order. Videos, sounds and code are left out. */
export function extractMarkdownImageUrls(markdown: string): string[] {
  if (!markdown.includes('![')) return []
  const text = markdown.replace(/(^|\n)[ \t]{0,3}```[\s\S]*?```/g, '$1')
  return [...text.matchAll(/!\[[^\]]{0,1000}\]\(([^)\s]+)(?:\s+(?:"[^"\n]*"|'[^'\n]*'))?\)/g)]
    .map(([, address]) => parseMarkdownVideoSrc(address!))
    .filter(({ isVideo, cleanSrc }) => !isVideo && cleanSrc && !isAudioUrl(cleanSrc))
    .map(({ cleanSrc }) => cleanSrc)
}

export type MarkdownAssetMap = ReadonlyMap<string, string>

const HAS_OWN_PLACE = /^(?:https?:|data:|blob:|\/\/|#)/i

/**
 * The key of a file in a `MarkdownAssetMap`: its name in lower case. Undefined for a complete URL, which needs no map.
 */
export function assetMapKey(address: string): string | undefined {
  if (!address || HAS_OWN_PLACE.test(address)) return undefined
  const name = withoutQuery(address).split('/').pop()!
  if (!name) return undefined
  try {
    return decodeURIComponent(name).trim().toLowerCase()
  } catch {
    return name.trim().toLowerCase()
  }
}

export function buildMarkdownAssetMap(assets: readonly { filename: string; url: string }[]): MarkdownAssetMap {
  const entries = assets.map(({ filename, url }) => [assetMapKey(filename), url] as const)
  return new Map(entries.filter((entry): entry is readonly [string, string] => Boolean(entry[0] && entry[1])))
}
