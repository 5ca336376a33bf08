import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { mediaKindOf } from '@/media/files/fileKinds'
import { readZipEntry, type UnpackAllowance } from '@/media/files/readZipEntry'
import { mediaTypeOfName } from '@/previews/media/mediaTypeOfName'
import { readWechatRecordZip, resolveWechatMediaEntry, type WechatRecordZip } from './readWechatRecordZip'
import {
  countWechatRecordLines,
  extractWechatSingleMessageText,
  MAX_TEXT_LENGTH,
  scanWechatRecordMedia,
  type WechatMediaKind,
  type WechatMediaMarker,
} from './WechatChatRecordText'

const MAX_BYTES = 50 * 1024 * 1024
/**
 * At most this many messages can be forwarded at once. If a text mentions more files, it was manipulated, and nothing
 * is unpacked.
 */
const MAX_FILES = 100

type RestorableKind = Exclude<WechatMediaKind, 'other'>
type Named = Pick<WechatMediaMarker, 'kind' | 'filename'>

export type WechatSharePackage =
  | { kind: 'media'; items: { kind: RestorableKind; file: File }[] }
  | { kind: 'text'; text: string }

async function extract(zip: WechatRecordZip, { kind, filename }: Named, allowance: UnpackAllowance) {
  const found = resolveWechatMediaEntry(zip, filename)
  if (!found) throw new Error(`压缩包里没有 ${filename}`)
  return {
    kind: kind as RestorableKind,
    file: new File([await readZipEntry(found.entry, allowance)], filename, { type: mediaTypeOfName(found.path) }),
  }
}

async function restoreMedia(
  zip: WechatRecordZip,
  media: readonly Named[],
  allowance: UnpackAllowance,
): Promise<WechatSharePackage | null> {
  const items: Awaited<ReturnType<typeof extract>>[] = []
  for (const marker of media)
    try {
      // One at a time: all files together might not fit into a phone's memory.
      items.push(await extract(zip, marker, allowance))
    } catch (failure) {
      appLogger.error('[WechatChatRecord] extract media failed', { path: marker.filename, error: failureText(failure) })
      return null
    }
  return { kind: 'media', items }
}

async function unpack(file: File): Promise<WechatSharePackage | null> {
  const allowance = { bytesLeft: MAX_BYTES }
  const zip = await readWechatRecordZip(file, allowance)
  if (zip.text === null) {
    const [name] = zip.media.keys()
    if (zip.media.size !== 1 || !name) return null
    const restored = await restoreMedia(zip, [{ kind: mediaKindOf(name) ?? 'file', filename: name }], allowance)
    if (restored) appLogger.info('[WechatChatRecord] 无 txt 的单文件分享已还原为原生附件', { name })
    return restored
  }
  const { media, hasText } = scanWechatRecordMedia(zip.text)
  const [first] = media
  const areAlike = media.length <= MAX_FILES && media.every(({ kind }) => kind === first?.kind)
  if (first && !hasText && first.kind !== 'other' && areAlike) {
    const restored = await restoreMedia(zip, media, allowance)
    if (restored) {
      appLogger.info('[WechatChatRecord] 单条分享已解包为原生附件', { kind: first.kind, count: media.length })
      return restored
    }
  }
  const text = first ? null : extractWechatSingleMessageText(zip.text)
  // A very long text stays in the archive. As a draft in the composer, it would block the app at every start.
  if (text && text.length <= MAX_TEXT_LENGTH) {
    appLogger.info('[WechatChatRecord] 单条消息分享已还原为正文', { length: text.length })
    return { kind: 'text', text }
  }
  appLogger.info('[WechatChatRecord] 分享包不是单条内容，保留 zip', {
    size: file.size,
    txtPath: zip.txtPath,
    txtChars: zip.text.length,
    ...countWechatRecordLines(zip.text),
    mediaCount: media.length,
    hasText,
  })
  return null
}

/**
 * Forwarded messages arrive as an archive. If it contains a single message, or several files of one type, their content
 * is returned. Otherwise returns null, and the archive is kept.
 */
export async function unpackWechatSharePackage(file: File): Promise<WechatSharePackage | null> {
  if (!file.size) return null
  if (file.size > MAX_BYTES) {
    appLogger.info('[WechatChatRecord] 分享包超过解包上限，保留 zip', { size: file.size, limit: MAX_BYTES })
    return null
  }
  try {
    return await unpack(file)
  } catch (failure) {
    appLogger.error('[WechatChatRecord] read record zip failed', { error: failureText(failure) })
    return null
  }
}
