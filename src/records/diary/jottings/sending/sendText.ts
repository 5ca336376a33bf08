import { toast } from 'sonner'
import { forgetSentText, requestChatDraftRestore } from '@/chat/engine/drafts/chatDrafts'
import { isRefusal } from '@/core/http/ApiError'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { generateUuid } from '@/core/storage/generateUuid'
import { ItemLocks } from '@/core/storage/ItemLocks'
import { isWithinRetryTime } from '@/services/createOnce'
import { removeIfDeletedWhileSending, wasDeletedWhileSending } from '@/services/deletedWhileSending'
import { JottingsApi } from '@/services/JottingsApi'
import { NotesApi } from '@/services/NotesApi'
import type { Jotting, JottingPlace } from '../list/jotting'
import type { JottingHost } from './JottingHost'
import { dropUnsentText, keepUnsentText, readUnsentTexts, type UnsentText } from './unsentTexts'
import { waitingFields } from './waitingFields'

/**
 * Marks the texts that this window is sending, so that no other window sends them too. Otherwise a text that is deleted
 * here could still be sent from there.
 */
const sending = new ItemLocks('velmorine:jotting:')

/**
 * Texts that went back to the composer because no response came. The server may have them, so the same text sent again
 * uses the same `clientId` and is stored only once.
 */
const unanswered = new Map<string, { clientId: string; at: number }>()
const keyOf = (content: string, { date, goalId }: JottingPlace): string => JSON.stringify([content, date, goalId])

/** Shows a text in the list at once and stores it on the server, or on this device when offline. */
export async function sendText(host: JottingHost, content: string, place: JottingPlace = {}): Promise<void> {
  if (!content.trim()) return
  const before = unanswered.get(keyOf(content, place))
  const clientId = before && isWithinRetryTime(before.at) ? before.clientId : generateUuid()
  const text = { ...place, content, clientId, writtenAt: new Date().toISOString() }
  keepUnsentText(text)
  forgetSentText(host.draftKey, content)
  await deliver(host, text)
}

/** Sends the texts that were being sent when the app was closed. Their `clientId` prevents duplicates on the server. */
export async function sendUnsentTexts(host: JottingHost, { goalId, date }: JottingPlace = {}): Promise<void> {
  const isOwn = (text: UnsentText) => (!goalId || text.goalId === goalId) && (!date || text.date === date)
  const texts = readUnsentTexts().filter(isOwn)
  const abandoned = await sending.abandoned(texts, ({ clientId }) => clientId)
  for (const text of texts) {
    // If the user has left the page and opened it again, this window may still be sending the text. Then the text is
    // shown in the new list, but not sent a second time.
    if (sending.isHere(text.clientId)) showWaiting(host, text)
    else if (abandoned.includes(text)) await deliver(host, text)
  }
}

/**
 * Sends the texts that were being sent when the app was closed, even if no list of jottings is open. If the server
 * refuses a text, it is kept until the user opens its list, and then goes back to the composer.
 */
export async function sendAbandonedTexts(): Promise<void> {
  for (const text of await sending.abandoned(readUnsentTexts(), ({ clientId }) => clientId))
    try {
      const saved = await create(text)
      // The user may have opened the list meanwhile and deleted the text there.
      await removeIfDeletedWhileSending(waitingFields('user', text.clientId).id, () => JottingsApi.delete(saved.id))
      dropUnsentText(text.clientId)
    } catch (failure) {
      appLogger.warn('[Notes] Failed to send what was left on its way', { error: failureText(failure) })
    }
}

function showWaiting({ list }: JottingHost, { clientId, content, writtenAt }: UnsentText): Jotting {
  const fields = { ...waitingFields('user', clientId), clientId, content, timestamp: writtenAt, createdAt: writtenAt }
  const waiting: Jotting = { ...fields, type: 'text' }
  list.showMessage(waiting, waiting.id)
  return waiting
}

async function deliver(host: JottingHost, text: UnsentText): Promise<void> {
  const { clientId, content } = text
  sending.begin(clientId)
  const waiting = showWaiting(host, text)
  try {
    const saved = await create(text).catch((failure: unknown) => {
      if (isRefusal(failure)) throw failure
      return create(text)
    })
    unanswered.delete(keyOf(content, text))
    if (await removeIfDeletedWhileSending(waiting.id, () => JottingsApi.delete(saved.id))) return
    host.list.showMessage({ ...waiting, ...(saved as object), id: saved.id, clientId, sending: false }, waiting.id)
    dropUnsentText(clientId)
    host.reportSaved(saved)
  } catch (failure) {
    if (wasDeletedWhileSending(waiting.id)) {
      // Forgets the `clientId` of the deleted text. If the user writes the same text again, it is a new jotting.
      unanswered.delete(keyOf(content, text))
      return
    }
    appLogger.error('[Notes] Failed to send message', { error: failureText(failure) })
    if (requestChatDraftRestore(host.draftKey, content)) {
      if (!isRefusal(failure)) unanswered.set(keyOf(content, text), { clientId, at: Date.now() })
      host.list.removeMessage(waiting.id)
      dropUnsentText(clientId)
      toast.error('发送失败，内容已保留在输入框')
    } else {
      // The user has already written something new in the composer. So the failed text stays in the list, and is sent
      // again when the page is next opened.
      host.list.updateMessage(waiting.id, { sending: false, error: true })
      toast.error('发送失败，请重试')
    }
  } finally {
    sending.end(clientId)
  }
}

/** Jottings for another day can't be stored on this device, so when offline their text goes back to the composer. */
const create = ({ date, goalId, content, clientId, writtenAt }: UnsentText): Promise<{ id: string }> =>
  date
    ? NotesApi.createNote({ content, date, goalId, clientId })
    : JottingsApi.createText({ content, goalId, clientId, timestamp: writtenAt })
