/** Forwarded conversations that were read from archives. The messages of each are stored in a file of their own. */
import { mediaOf } from '../media.ts'
import { isNotDeleted } from '../resources/trash.ts'
import type { Stored } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'

export interface ChatRecordFields {
  title: string
  participants: string[]
  messageCount: number
  mediaCount: number
  /** The ids of the files that the record was read from. */
  sources: string[]
  startAt: string | null
  endAt: string | null
  truncated: boolean
  status: 'pending' | 'ready' | 'failed'
  error: string | null
  beganAt: number
  dueAt: number
}
export type ChatRecord = ChatRecordFields & Stored

export interface ChatRecordMedia {
  id: string
  kind: string
  marker: string
  filename: string
  fileId?: string
  size: number | null
  error?: 'oversize' | 'skipped'
}

type ChatRecordBlock =
  | { type: 'text'; text: string }
  | { type: 'media'; media: Pick<ChatRecordMedia, 'id' | 'marker' | 'filename'> }

export interface ChatRecordMessage {
  id: string
  seq: number
  sender: string
  sentAt: string | null
  timeText: string
  blocks: ChatRecordBlock[]
  media: ChatRecordMedia[]
}

/** The type of the media files that were extracted from an archive. The drive doesn't list files of this type. */
export const CHAT_RECORD_MEDIUM = 'chat-record'

export const chatRecordsOf = (world: World) => world.records.table<ChatRecordFields>('wechatRecords')

/** When a file was deleted permanently or became private, the record can't be read any more either. */
const hasSources = (world: World, { userId, sources }: ChatRecord) =>
  sources.every((id) => mediaOf(world).find(userId, id))

/** The newest first. */
export const readableRecords = (world: World, userId: string): ChatRecord[] =>
  chatRecordsOf(world)
    .all(userId)
    .filter((record) => hasSources(world, record))
    .reverse()

/** Leaves out records whose files are in the trash. They are listed again when the files are restored. */
export const listedRecords = (world: World, userId: string): ChatRecord[] =>
  readableRecords(world, userId).filter(({ sources }) =>
    sources.every((id) => isNotDeleted(mediaOf(world).find(userId, id)!)),
  )

const fileOf = (id: string) => `${id}.messages`

/** The last record that was read stays in memory, because a user loads it page by page. */
const lastRead = new WeakMap<World, { id: string; messages: ChatRecordMessage[] }>()

export async function readMessages(world: World, id: string): Promise<ChatRecordMessage[]> {
  const known = lastRead.get(world)
  if (known?.id === id) return known.messages
  const bytes = await world.files.read(fileOf(id))
  const messages = bytes ? (JSON.parse(new TextDecoder().decode(bytes)) as ChatRecordMessage[]) : []
  lastRead.set(world, { id, messages })
  return messages
}

export async function writeMessages(world: World, id: string, messages: ChatRecordMessage[]): Promise<void> {
  await world.files.write(fileOf(id), new TextEncoder().encode(JSON.stringify(messages)))
  lastRead.set(world, { id, messages })
}

/** Deletes records whose source files are gone or private. No readable copy of a private file may stay. */
export async function deleteRecordsWithoutSources(world: World): Promise<void> {
  const records = chatRecordsOf(world)
  for (const record of records.ofAllUsers()) {
    if (hasSources(world, record)) continue
    records.remove(record)
    lastRead.delete(world)
    const taken = mediaOf(world)
      .all(record.userId)
      .filter(({ type, id }) => type === CHAT_RECORD_MEDIUM && id.startsWith(record.id))
    taken.forEach((media) => mediaOf(world).remove(media))
    for (const name of [fileOf(record.id), ...taken.map(({ id }) => id)]) await world.files.remove(name)
  }
}

export const textOf = ({ blocks }: ChatRecordMessage): string =>
  blocks.map((block) => (block.type === 'text' ? block.text : `${block.media.marker}${block.media.filename}`)).join(' ')
