import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { WECHAT_RECORD_MAX_BYTES } from '@/media/files/chatRecordNames'
import { TEXT_PREVIEW_MAX_BYTES } from '@/media/files/fileKinds'
import { readZipEntry } from '@/media/files/readZipEntry'
import { mediaTypeOfName } from '@/previews/media/mediaTypeOfName'
import {
  readWechatRecordZip,
  resolveWechatMediaEntry,
  type WechatRecordZip,
  type ZipFile,
} from '../readWechatRecordZip'
import { parseWechatRecordText, type ParsedWechatRecord } from '../WechatChatRecordText'

/**
 * Limit for all unpacked media of one archive. A small manipulated archive could otherwise fill the device's memory.
 */
const MEDIA_MAX_BYTES = 200 * 1024 * 1024

/** A conversation that is parsed on this device. It unpacks its media on demand. */
export class WechatRecordBundle {
  private readonly taken = new Map<ZipFile, Promise<Blob | null>>()
  private bytesLeft = MEDIA_MAX_BYTES

  constructor(
    readonly record: ParsedWechatRecord,
    private readonly zip: WechatRecordZip,
  ) {}

  find = (filename: string): ZipFile | undefined => resolveWechatMediaEntry(this.zip, filename)

  /** Unpacks each file only once, however often it is shown. Returns null if the file is too large or damaged. */
  extract(file: ZipFile): Promise<Blob | null> {
    let content = this.taken.get(file)
    if (!content) this.taken.set(file, (content = this.read(file)))
    return content
  }

  private async read({ path, entry }: ZipFile): Promise<Blob | null> {
    try {
      const allowance = { bytesLeft: Math.min(TEXT_PREVIEW_MAX_BYTES, this.bytesLeft) }
      const content = await readZipEntry(entry, allowance, mediaTypeOfName(path))
      this.bytesLeft -= content.size
      return content
    } catch (failure) {
      appLogger.error('[WechatChatRecord] extract media failed', { path, error: failureText(failure) })
      return null
    }
  }
}

/** Returns null if the archive contains no conversation or can't be read. */
export async function loadWechatRecordBundle(file: Blob): Promise<WechatRecordBundle | null> {
  if (!file.size || file.size > WECHAT_RECORD_MAX_BYTES) return null
  try {
    const zip = await readWechatRecordZip(file, { bytesLeft: WECHAT_RECORD_MAX_BYTES })
    const record = parseWechatRecordText(zip.text ?? '')
    return record && new WechatRecordBundle(record, zip)
  } catch (failure) {
    appLogger.error('[WechatChatRecord] read record zip failed', { error: failureText(failure) })
    return null
  }
}
