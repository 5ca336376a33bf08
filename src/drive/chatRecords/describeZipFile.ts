import type { WechatMediaKind } from './WechatChatRecordText'

const TYPES: readonly [kind: Exclude<WechatMediaKind, 'other'>, extensions: RegExp, type: string][] = [
  ['image', /\.jpe?g$/i, 'image/jpeg'],
  ['image', /\.png$/i, 'image/png'],
  ['image', /\.gif$/i, 'image/gif'],
  ['image', /\.webp$/i, 'image/webp'],
  ['image', /\.hei[cf]$/i, 'image/heic'],
  ['video', /\.(?:mp4|m4v)$/i, 'video/mp4'],
  ['video', /\.mov$/i, 'video/quicktime'],
  ['audio', /\.mp3$/i, 'audio/mpeg'],
  ['audio', /\.m4a$/i, 'audio/mp4'],
  ['audio', /\.wav$/i, 'audio/wav'],
  ['audio', /\.amr$/i, 'audio/amr'],
]

/** What a file of a forwarded conversation is, by its name. */
export function describeZipFile(name: string) {
  const [kind, , type] = TYPES.find(([, extensions]) => extensions.test(name)) ?? (['file'] as const)
  return { kind, type: type ?? 'application/octet-stream' }
}
