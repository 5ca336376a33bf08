import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { readZipEntry } from '@/media/files/readZipEntry'
import { normalizeZipPath, readShareZip, zipBaseName, type ShareZip } from './readShareZip'
import {
  countWechatRecordLines,
  extractWechatSingleMessageText,
  scanWechatRecordMedia,
  type WechatMediaKind,
  type WechatMediaMarker,
} from './WechatChatRecordText'

const MAX_BYTES = 50 * 1024 * 1024

type RestorableKind = Exclude<WechatMediaKind, 'other'>

export type WechatSharePackage =
  | { kind: 'media'; items: { kind: RestorableKind; file: File }[] }
  | { kind: 'text'; text: string }

const TYPES: readonly [kind: RestorableKind, extensions: RegExp, type: string][] = [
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

const describe = (name: string) => {
  const [kind, , type] = TYPES.find(([, extensions]) => extensions.test(name)) ?? (['file'] as const)
  return { kind, type: type ?? 'application/octet-stream' }
}

async function extract(zip: ShareZip, { kind, filename }: WechatMediaMarker) {
  const path = normalizeZipPath(filename)
  const entry =
    path && (zip.entries.find((each) => normalizeZipPath(each.filename) === path) ?? zip.media.get(zipBaseName(path)))
  if (!entry) throw new Error(`压缩包里没有 ${filename}`)
  const { type } = describe(entry.filename)
  return {
    kind: kind as RestorableKind,
    file: new File([await readZipEntry(entry, zip.allowance)], filename, { type }),
  }
}

async function restoreMedia(zip: ShareZip, media: readonly WechatMediaMarker[]): Promise<WechatSharePackage | null> {
  const items: Awaited<ReturnType<typeof extract>>[] = []
  for (const marker of media)
    try {
      // One after the other: together they might not fit into a phone's memory.
      items.push(await extract(zip, marker))
    } catch (failure) {
      appLogger.error('[WechatChatRecord] extract media failed', { path: marker.filename, error: failureText(failure) })
      return null
    }
  return { kind: 'media', items }
}

async function unpack(zip: ShareZip, size: number): Promise<WechatSharePackage | null> {
  if (zip.text === null) {
    const [name] = zip.media.keys()
    if (zip.media.size !== 1 || !name) return null
    const restored = await restoreMedia(zip, [{ kind: describe(name).kind, filename: name }])
    if (restored) appLogger.info('[WechatChatRecord] 无 txt 的单文件分享已还原为原生附件', { name })
    return restored
  }
  const { media, hasText } = scanWechatRecordMedia(zip.text)
  const [first] = media
  if (first && !hasText && first.kind !== 'other' && media.every(({ kind }) => kind === first.kind)) {
    const restored = await restoreMedia(zip, media)
    if (restored) {
      appLogger.info('[WechatChatRecord] 单条分享已解包为原生附件', { kind: first.kind, count: media.length })
      return restored
    }
  }
  const text = first ? null : extractWechatSingleMessageText(zip.text)
  if (text) {
    appLogger.info('[WechatChatRecord] 单条消息分享已还原为正文', { length: text.length })
    return { kind: 'text', text }
  }
  appLogger.info('[WechatChatRecord] 分享包不是单条内容，保留 zip', {
    size,
    txtPath: zip.txtPath,
    txtChars: zip.text.length,
    ...countWechatRecordLines(zip.text),
    mediaCount: media.length,
    hasText,
  })
  return null
}

/** A single forwarded message arrives wrapped as a whole conversation: gives what is in it, or null to keep the archive. */
export async function unpackWechatSharePackage(file: File): Promise<WechatSharePackage | null> {
  if (!file.size) return null
  if (file.size > MAX_BYTES) {
    appLogger.info('[WechatChatRecord] 分享包超过解包上限，保留 zip', { size: file.size, limit: MAX_BYTES })
    return null
  }
  try {
    return await unpack(await readShareZip(file, { bytesLeft: MAX_BYTES }), file.size)
  } catch (failure) {
    appLogger.error('[WechatChatRecord] read record zip failed', { error: failureText(failure) })
    return null
  }
}
