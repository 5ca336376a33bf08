import { createStore, type StoreApi } from 'zustand/vanilla'
import { appLogger } from '@/core/log/appLogger'
import { ItemLocks } from '@/core/storage/ItemLocks'
import { getCurrentUserId } from '@/localdata/currentUser'
import { withDatabaseTimeout } from '@/localdata/withDatabaseTimeout'
import { isVideoFile } from '@/media/files/isVideoFile'
import type { ComposedMessage } from '../Conversation'
import type { PrivacyChange } from '../history/privacyScrub'
import { withoutQuotedContent, type QuotePreview } from '../summaries/buildQuotePreview'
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
 * The attachments and the quote of one composer, as they are stored in the device's database until they are sent.
 * Folders are never stored. Images and files are not stored if they are larger than `MAX_BYTES` together.
 */
export interface StoredAttachments {
  key: string
  userId: string
  updatedAt: number
  images: readonly PendingImage[]
  files: readonly PendingFile[]
  references: SentAttachments['references']
  quoted?: ComposedMessage['quoted']
}

/**
 * A message with attachments or a quote that is being sent. The device keeps this copy until the server has everything,
 * because the page may be closed before that.
 */
export interface StoredTurn extends StoredAttachments {
  text: string
  /** The key of the draft that the text comes from. */
  textScope: string
  /** Ids of the messages that the server has stored. The text, images and files are sent as separate messages. */
  storedIds: readonly string[]
}

const MAX_BYTES = 200_000_000
const MAX_AGE_MS = 604_800_000

/** The attachments that wait to be sent with one draft. Composers with the same draft key share them. */
export interface DraftAttachments extends SentAttachments {
  /** The attachments are being uploaded. They stay here until the message is shown in the list. */
  isSending: boolean
  /** The message that the user quotes. */
  quoted: QuotePreview | null
}

/** Loaded lazily: the composer must be able to take text before the database code has arrived. */
const openDatabase = async () => (await import('./attachmentDatabase')).attachmentDatabase

const stores = new Map<string, StoreApi<DraftAttachments>>()
/** Writes run one after the other, so that the newest state is stored last. */
let writing = Promise.resolve()

const keyOf = (scope: string): string | undefined => {
  const userId = getCurrentUserId()
  return userId && scope ? `${userId}:${scope}` : undefined
}

const createDraftAttachments = () =>
  createStore<DraftAttachments>(() => ({
    images: [],
    files: [],
    directories: [],
    references: [],
    isSending: false,
    quoted: null,
  }))

/** Removes attached drive files when they are deleted or become private. Returns a function that stops this. */
export function followPrivacy(store: StoreApi<DraftAttachments>): () => void {
  const follow = (event: Event) => {
    const { fileIds, privacy, isDeleted } = (event as CustomEvent<PrivacyChange>).detail
    const { references } = store.getState()
    const left = references.filter(({ fileId }) => !fileIds.includes(fileId))
    if ((privacy || isDeleted) && left.length < references.length) store.setState({ references: left })
  }
  window.addEventListener('privacy:vault-changed', follow)
  return () => window.removeEventListener('privacy:vault-changed', follow)
}

/**
 * Returns the store for the draft key `scope`. If the key is empty, each call creates a new store that is neither
 * shared nor stored on the device.
 */
export function draftAttachmentsOf(scope: string): StoreApi<DraftAttachments> {
  const key = keyOf(scope)
  const known = key && stores.get(key)
  if (known) return known
  const store = createDraftAttachments()
  if (key) {
    stores.set(key, store)
    followPrivacy(store)
    void fillAndFollow(key, store)
  }
  return store
}

/** Removes the quotes of deleted messages from all composers. */
export function forgetQuotesOf(messageIds: readonly string[]): void {
  for (const store of stores.values())
    if (messageIds.includes(store.getState().quoted?.id ?? '')) store.setState({ quoted: null })
}

const isEmpty = (state: DraftAttachments): boolean => !state.quoted && !attachmentIds(state).length

/** Loads the attachments that were stored before the last reload, then stores every change. */
async function fillAndFollow(key: string, store: StoreApi<DraftAttachments>): Promise<void> {
  try {
    const row = await (await openDatabase()).waiting.get(key)
    if (row && Date.now() - row.updatedAt < MAX_AGE_MS)
      store.setState((now) => ({ ...joinAttachments(revive(row), now), quoted: now.quoted ?? row.quoted ?? null }))
  } catch (failure) {
    appLogger.warn('[ChatAttachments] 读取附件草稿失败', { error: String(failure) })
  }
  const keep = (now: DraftAttachments) =>
    write('附件未能留底', async () => {
      const { waiting } = await openDatabase()
      // The quoted text is not stored, because it may become private. It is read from the message list again.
      const quoted = now.quoted && withoutQuotedContent(now.quoted)
      return isEmpty(now) ? waiting.delete(key) : waiting.put({ ...toRow(key, now), quoted })
    })
  if (!isEmpty(store.getState())) void keep(store.getState())
  store.subscribe((now, before) => {
    if (now.isSending === before.isSending) void keep(now)
  })
}

/** Merges two lists without duplicates. The items of `one` come first. */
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

/** Returns the names of the attachments that would be lost on a reload. */
export const namesOfUnstoredAttachments = (attachments: SentAttachments): string[] =>
  attachmentNames({ ...attachments, ...(!isTooMuch(attachments) && { images: [], files: [] }), references: [] })

function toRow(key: string, attachments: SentAttachments): StoredAttachments {
  const { images, files, references } = attachments
  const areKept = !isTooMuch(attachments)
  return {
    key,
    userId: key.slice(0, key.indexOf(':')),
    updatedAt: Date.now(),
    // Object URLs are valid only until the page is closed, so they are not stored.
    images: areKept ? images.map((image) => ({ ...image, url: '' })) : [],
    files: areKept ? files.map((file) => ({ ...file, previewUrl: undefined })) : [],
    references,
  }
}

const revive = ({ images, files, references }: StoredAttachments): SentAttachments => ({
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

const turnsUnderWay = new ItemLocks('velmorine:chat-turn:')

export interface TurnStorage {
  /**
   * Resolves when the text is stored on the device, with all attachments that can be stored. Stays pending if the
   * browser refuses to store it.
   */
  saved: Promise<void>
  /**
   * Remembers on the device that the server has stored the text, an image or a file as the message `messageId`. Wait
   * for this before you send the next part of the message; the wait has a time limit.
   */
  onStored: (messageId: string) => Promise<unknown>
  /** Deletes the stored copy. Called when the server has the whole message, or when the composer has it back. */
  end: () => void
}

function endTurn(key: string): void {
  if (!turnsUnderWay.isHere(key)) return
  void write('附件留底未能清除', async () => (await openDatabase()).turns.delete(key)).then(() =>
    turnsUnderWay.end(key),
  )
}

/** Stores a message on the device while its files are uploaded. */
export function storeTurn(
  scope: string,
  attachments: SentAttachments,
  text: string,
  textScope: string,
  quoted?: StoredTurn['quoted'],
): TurnStorage {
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
      return withDatabaseTimeout(
        write('附件留底未能更新', async () => (await openDatabase()).turns.update(key, { storedIds })),
      )
    },
    end: () => endTurn(key),
  }
}

export type AbandonedTurn = SentAttachments &
  Pick<StoredTurn, 'text' | 'textScope' | 'quoted' | 'storedIds'> &
  Pick<TurnStorage, 'end'>

/**
 * Returns the messages of this composer that were not sent completely because their page was closed. Each is returned
 * only once, but stays stored until its `end` is called, in case the page is reloaded again before that.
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

/** Counts the user's messages that have not been sent completely. */
export const countStoredTurns = async (userId: string): Promise<number> =>
  (await openDatabase()).turns.where({ userId }).count()

/** Deletes everything that is stored for this user. Called at sign-out. */
export async function deleteStoredAttachments(userId: string): Promise<void> {
  for (const key of stores.keys()) if (key.startsWith(`${userId}:`)) stores.delete(key)
  const { waiting, turns } = await openDatabase()
  await waiting.where({ userId }).delete()
  await turns.where({ userId }).delete()
}
