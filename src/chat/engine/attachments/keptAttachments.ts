import { createStore, type StoreApi } from 'zustand/vanilla'
import { appLogger } from '@/core/log/appLogger'
import { UnderWay } from '@/core/storage/UnderWay'
import { getCurrentUserId } from '@/localdata/currentUser'
import { inTime } from '@/localdata/inTime'
import { isVideoFile } from '@/media/files/isVideoFile'
import type { ComposedMessage } from '../Conversation'
import type { PrivacyChange } from '../history/privacyScrub'
import { withoutWhatWasQuoted, type QuotePreview } from '../summaries/buildQuotePreview'
import {
  createPreviewUrl,
  nextAttachmentOrder,
  pictureUrl,
  type PendingFile,
  type PendingImage,
} from './pendingAttachments'
import { mergeReferences } from './referencedMedia'
import { attachmentIds, attachmentNames, type SentAttachments } from './sentAttachments'

/**
 * What waits beside a text to be sent, for each place. It outlives its page in memory, and the browser on the device:
 * there without folders, and only up to a size.
 */
export interface KeptAttachments {
  key: string
  userId: string
  updatedAt: number
  images: readonly PendingImage[]
  files: readonly PendingFile[]
  references: SentAttachments['references']
  quoted?: ComposedMessage['quoted']
}

/** A message with attachments or a quote, from the press until the assistant is asked. */
export interface KeptTurn extends KeptAttachments {
  text: string
  /** Whose draft the text is. */
  textScope: string
  /** Parts of it that stand in the conversation already. */
  storedIds: readonly string[]
}

const MAX_BYTES = 200_000_000
const MAX_AGE_MS = 604_800_000

/** What waits in the composers of one place, whichever of them is open. */
export interface Shelf extends SentAttachments {
  /** It goes up, and still waits here until the message stands in the list. */
  isUnderWay: boolean
  /** The message that the words answer. */
  quoted: QuotePreview | null
}

/** Its code comes after the composer, which takes text without it. */
const openDatabase = async () => (await import('./attachmentDatabase')).attachmentDatabase

const shelves = new Map<string, StoreApi<Shelf>>()
/** One write after the other: the last one counts. */
let writing = Promise.resolve()

const keyOf = (scope: string): string | undefined => {
  const userId = getCurrentUserId()
  return userId && scope ? `${userId}:${scope}` : undefined
}

const createShelf = () =>
  createStore<Shelf>(() => ({
    images: [],
    files: [],
    directories: [],
    references: [],
    isUnderWay: false,
    quoted: null,
  }))

/** Files of the drive that become private, or are deleted, are sent no more. Gives back what ends the watch. */
export function followPrivacy(shelf: StoreApi<Shelf>): () => void {
  const follow = (event: Event) => {
    const { fileIds, privacy, isDeleted } = (event as CustomEvent<PrivacyChange>).detail
    const { references } = shelf.getState()
    const left = references.filter(({ fileId }) => !fileIds.includes(fileId))
    if ((privacy || isDeleted) && left.length < references.length) shelf.setState({ references: left })
  }
  window.addEventListener('privacy:vault-changed', follow)
  return () => window.removeEventListener('privacy:vault-changed', follow)
}

/** Without a place it is one composer's own, and goes with it. */
export function shelfOf(scope: string): StoreApi<Shelf> {
  const key = keyOf(scope)
  const known = key && shelves.get(key)
  if (known) return known
  const shelf = createShelf()
  if (key) {
    shelves.set(key, shelf)
    followPrivacy(shelf)
    void fillAndFollow(key, shelf)
  }
  return shelf
}

const isEmpty = (shelf: Shelf): boolean => !shelf.quoted && !attachmentIds(shelf).length

/** Brings what the last run left there, and keeps what changes from then on. */
async function fillAndFollow(key: string, shelf: StoreApi<Shelf>): Promise<void> {
  try {
    const row = await (await openDatabase()).waiting.get(key)
    if (row && Date.now() - row.updatedAt < MAX_AGE_MS)
      shelf.setState((now) => ({ ...joinAttachments(revive(row), now), quoted: now.quoted ?? row.quoted ?? null }))
  } catch (failure) {
    appLogger.warn('[ChatAttachments] 读取附件草稿失败', { error: String(failure) })
  }
  const keep = (now: Shelf) =>
    write('附件未能留底', async () => {
      const { waiting } = await openDatabase()
      // The list has its words, unless they have become private meanwhile.
      const quoted = now.quoted && withoutWhatWasQuoted(now.quoted)
      return isEmpty(now) ? waiting.delete(key) : waiting.put({ ...toRow(key, now), quoted })
    })
  if (!isEmpty(shelf.getState())) void keep(shelf.getState())
  shelf.subscribe((now, before) => {
    if (now.isUnderWay === before.isUnderWay) void keep(now)
  })
}

/** Each once, those of the first list ahead. */
export function joinAttachments(one: SentAttachments, other: SentAttachments): SentAttachments {
  const known = new Set(attachmentIds(one))
  const isNew = ({ id }: { id: string }) => !known.has(id)
  return {
    images: [...one.images, ...other.images.filter(isNew)],
    files: [...one.files, ...other.files.filter(isNew)],
    directories: [...one.directories, ...other.directories.filter(isNew)],
    references: mergeReferences(one.references, other.references),
  }
}

const isTooMuch = ({ images, files }: SentAttachments): boolean =>
  [...images.flatMap(({ file, videoFile }) => [file, videoFile]), ...files].reduce(
    (sum, each) => sum + (each?.size ?? 0),
    0,
  ) > MAX_BYTES

/** Names of what would not be there any more after a reload. */
export const namesOfUnkept = (attachments: SentAttachments): string[] =>
  attachmentNames(isTooMuch(attachments) ? attachments : { ...attachments, images: [], files: [], references: [] })

function toRow(key: string, attachments: SentAttachments): KeptAttachments {
  const { images, files, references } = attachments
  const areKept = !isTooMuch(attachments)
  return {
    key,
    userId: key.slice(0, key.indexOf(':')),
    updatedAt: Date.now(),
    // Their addresses end with the page.
    images: areKept ? images.map((image) => ({ ...image, url: '' })) : [],
    files: areKept ? files.map((file) => ({ ...file, previewUrl: undefined })) : [],
    references,
  }
}

const revive = ({ images, files, references }: KeptAttachments): SentAttachments => ({
  images: images.map((image) => ({ ...image, url: pictureUrl(image.file) })),
  files: files.map((file) => ({ ...file, ...(isVideoFile(file.file) && { previewUrl: createPreviewUrl(file.file) }) })),
  directories: [],
  references,
})

function write(what: string, step: () => Promise<unknown>): Promise<void> {
  writing = writing.then(step).then(
    () => undefined,
    (failure: unknown) => appLogger.warn(`[ChatAttachments] ${what}`, { error: String(failure) }),
  )
  return writing
}

const turnsUnderWay = new UnderWay('velmorine:chat-turn:')

export interface TurnKeeper {
  /** Resolves when the device has it whole; never, where the browser refuses. */
  saved: Promise<void>
  /** A part of it stands in the conversation. Resolves when the device knows that, or takes too long. */
  onStored: (messageId: string) => Promise<unknown>
  /** All of it does, and from now on the server answers; or the composer has it back. */
  end: () => void
}

function endTurn(key: string): void {
  if (!turnsUnderWay.isHere(key)) return
  void write('附件留底未能清除', async () => (await openDatabase()).turns.delete(key)).then(() =>
    turnsUnderWay.end(key),
  )
}

/** Keeps a message while its files go up. */
export function keepTurn(
  scope: string,
  attachments: SentAttachments,
  text: string,
  textScope: string,
  quoted?: KeptTurn['quoted'],
): TurnKeeper {
  const key = keyOf(`${scope}#${nextAttachmentOrder()}`)
  if (!key) return { saved: new Promise(() => undefined), onStored: async () => undefined, end: () => undefined }
  turnsUnderWay.begin(key)
  let storedIds: string[] = []
  const saved = new Promise<void>((resolve) => {
    void write('附件未能留底，直接发送', async () => {
      await (await openDatabase()).turns.put({ ...toRow(key, attachments), text, textScope, quoted, storedIds })
      resolve()
    })
  })
  return {
    saved,
    onStored: (messageId) => {
      storedIds = [...storedIds, messageId]
      return inTime(write('附件留底未能更新', async () => (await openDatabase()).turns.update(key, { storedIds })))
    },
    end: () => endTurn(key),
  }
}

export type AbandonedTurn = SentAttachments &
  Pick<KeptTurn, 'text' | 'textScope' | 'quoted' | 'storedIds'> &
  Pick<TurnKeeper, 'end'>

/**
 * Messages of a place whose window was closed before the question was asked. They are given out once, and the device
 * keeps each until its `end`: the next reload may come sooner.
 */
export async function takeAbandonedTurns(scope: string): Promise<AbandonedTurn[]> {
  const prefix = keyOf(`${scope}#`)
  if (!prefix) return []
  try {
    const { turns } = await openDatabase()
    const rows = await turns.where('key').startsWith(prefix).toArray()
    if (!rows.length) return []
    const abandoned = await turnsUnderWay.abandoned(rows, ({ key }) => key)
    return abandoned.map((turn) => {
      const { key, text, textScope, quoted, storedIds } = turn
      turnsUnderWay.begin(key)
      return { ...revive(turn), text, textScope, quoted, storedIds, end: () => endTurn(key) }
    })
  } catch (failure) {
    appLogger.warn('[ChatAttachments] 读取未发完的附件失败', { error: String(failure) })
    return []
  }
}

/** Messages of a user that have not gone out with all their files. */
export const countKeptTurns = async (userId: string): Promise<number> =>
  (await openDatabase()).turns.where({ userId }).count()

/** At a sign-out. */
export async function forgetKeptAttachments(userId: string): Promise<void> {
  for (const key of shelves.keys()) if (key.startsWith(`${userId}:`)) shelves.delete(key)
  const { waiting, turns } = await openDatabase()
  await waiting.where({ userId }).delete()
  await turns.where({ userId }).delete()
}
