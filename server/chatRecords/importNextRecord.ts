/** Reads the archives of forwarded conversations, one at a time. */
import {
  readWechatRecordZip,
  resolveWechatMediaEntry,
  type WechatRecordZip,
  type ZipFile,
} from '../../src/drive/chatRecords/readWechatRecordZip.ts'
import {
  parseWechatRecordText,
  type ParsedWechatMessage,
  type WechatMediaMarker,
} from '../../src/drive/chatRecords/WechatChatRecordText.ts'
import { readZipEntry } from '../../src/media/files/readZipEntry.ts'
import { mediaTypeOfName } from '../../src/previews/media/mediaTypeOfName.ts'
import { isDiskFull } from '../http/errors.ts'
import { mediaOf, type MediaFields } from '../media.ts'
import { readBytes } from '../media/mediaFiles.ts'
import { userClock } from '../userClock.ts'
import type { World } from '../World.ts'
import {
  CHAT_RECORD_MEDIUM,
  chatRecordsOf,
  deleteRecordsWithoutSources,
  writeMessages,
  type ChatRecord,
  type ChatRecordFields,
  type ChatRecordMedia,
  type ChatRecordMessage,
} from './chatRecords.ts'

const MAX_MESSAGES = 20_000
const TEXT_BYTES = 20 * 1024 * 1024
const MEDIUM_BYTES = 10 * 1024 * 1024
/** The limit for all media of one archive. */
const MEDIA_BYTES = 200 * 1024 * 1024

class Unreadable extends Error {}

const working = new WeakSet<World>()

export async function importNextRecord(world: World, now: number): Promise<void> {
  if (working.has(world)) return
  void deleteRecordsWithoutSources(world)
  const records = chatRecordsOf(world)
  const record = records.ofAllUsers().find(({ status, dueAt }) => status === 'pending' && dueAt <= now)
  if (!record) return
  working.add(world)
  try {
    records.update(record, { ...(await readSources(world, record)), status: 'ready', error: null })
  } catch (failure) {
    const unreadable = isDiskFull(failure) ? '服务器的磁盘满了' : '来源文件损坏、已加密或解压后过大'
    const reason = failure instanceof Unreadable ? failure.message : unreadable
    records.update(record, { status: 'failed', error: reason })
  } finally {
    working.delete(world)
  }
}

async function readSources(world: World, record: ChatRecord): Promise<Partial<ChatRecordFields>> {
  const messages: ChatRecordMessage[] = []
  const participants = new Set<string>()
  let title = ''
  let isLonger = false
  const momentOf = momentsOf(world, record.userId)
  for (const fileId of record.sources) {
    const file = new Blob([await readBytes(world, fileId)])
    const zip = await readWechatRecordZip(file, { bytesLeft: TEXT_BYTES })
    const parsed = parseWechatRecordText(zip.text ?? '')
    if (!parsed) continue
    title ||= titleOf(zip.text!)
    const take = mediaTaker(world, record, fileId, zip)
    for (const message of parsed.messages) {
      isLonger = messages.length === MAX_MESSAGES
      if (isLonger) break
      const seq = messages.length + 1
      const { sender, timeText } = message
      if (sender) participants.add(sender)
      const own: ChatRecordMessage = {
        id: `${record.id}-${seq}`,
        seq,
        sender,
        sentAt: momentOf(message),
        timeText,
        blocks: [],
        media: [],
      }
      for (const block of message.blocks) {
        if (block.type === 'text') own.blocks.push(block)
        else {
          const { marker, filename } = block.media
          const id = `${own.id}-${own.media.length}`
          own.media.push({ id, ...(await take(block.media)) })
          own.blocks.push({ type: 'media', media: { id, marker, filename } })
        }
      }
      messages.push(own)
    }
  }
  if (!messages.length) throw new Unreadable('来源文件里没有聊天消息')
  await writeMessages(world, record.id, messages)
  const times = messages.flatMap(({ sentAt }) => sentAt ?? []).sort()
  return {
    title: title || [...participants].slice(0, 3).join('、'),
    participants: [...participants],
    messageCount: messages.length,
    mediaCount: messages.flatMap(({ media }) => media).filter(({ kind }) => kind !== 'other').length,
    startAt: times[0] ?? null,
    endAt: times.at(-1) ?? null,
    truncated: isLonger,
  }
}

/** The title above the first message, such as 「我们一家」的聊天记录. */
function titleOf(text: string): string {
  const [first = ''] = text
    .replace(/^\uFEFF/, '')
    .trimStart()
    .split(/[\r\n]/)
  return first.startsWith('·')
    ? ''
    : first
        .trim()
        .replace(/^「(.+)」[^]*$/, '$1')
        .slice(0, 60)
}

/**
 * Converts the times in the archive, which are in the user's time zone. Thousands of messages share an hour, so each
 * hour is converted only once.
 */
function momentsOf(world: World, userId: string) {
  const clock = userClock(world, userId)
  const hours = new Map<string, number>()
  return ({ timestamp, timeText }: ParsedWechatMessage): string | null => {
    if (!timestamp) return null
    const [year, month = '', day = '', hour = '', minute, second = 0] = timeText.match(/\d+/g)!
    const date = `${year}-${month.padStart(2, '0')}-${day.padStart(2, '0')}`
    const key = `${date} ${hour}`
    if (!hours.has(key)) hours.set(key, clock.at(date, `${hour.padStart(2, '0')}:00`))
    return new Date(hours.get(key)! + Number(minute) * 60_000 + Number(second) * 1000).toISOString()
  }
}

/** Extracts each media file once, into a file that is not listed in the drive. */
function mediaTaker(world: World, { userId, id: recordId }: ChatRecord, fileId: string, zip: WechatRecordZip) {
  const taken = new Map<ZipFile, Partial<ChatRecordMedia>>()
  let bytesLeft = MEDIA_BYTES

  async function takeOut(found: ZipFile, filename: string): Promise<Partial<ChatRecordMedia>> {
    const size = found.entry.uncompressedSize
    if (size > MEDIUM_BYTES) return { size, error: 'oversize' }
    try {
      const content = await readZipEntry(found.entry, { bytesLeft: Math.min(MEDIUM_BYTES, bytesLeft) })
      bytesLeft -= content.size
      const fields: MediaFields = {
        type: CHAT_RECORD_MEDIUM,
        filename,
        mimeType: mediaTypeOfName(found.path),
        size: content.size,
      }
      // With a fixed id, an import that was interrupted overwrites its files when it runs again.
      const id = `${recordId}-${fileId.slice(0, 8)}-${taken.size}`
      await world.files.write(id, new Uint8Array(await content.arrayBuffer()))
      mediaOf(world).insert(userId, { ...fields, id } as MediaFields)
      return { fileId: id, size: content.size }
    } catch (failure) {
      if (isDiskFull(failure)) throw failure
      return { size, error: 'skipped' }
    }
  }

  return async ({ kind, marker, filename }: WechatMediaMarker): Promise<Omit<ChatRecordMedia, 'id'>> => {
    const media = { kind, marker, filename, size: null }
    // Different names in the text may lead to the same file of the archive. So `taken` has the file as its key, not the
    // name. Otherwise the file would be extracted again for each name.
    const found = kind === 'other' ? undefined : resolveWechatMediaEntry(zip, filename)
    if (!found) return media
    if (!taken.has(found)) taken.set(found, await takeOut(found, filename))
    return { ...media, ...taken.get(found) }
  }
}
