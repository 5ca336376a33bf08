/**
 * Voice messages that wait to be sent to groups. They are stored on the device, so they survive a lost connection and a
 * restart of the app, and are sent whichever page is open.
 */
import { toast } from 'sonner'
import { createStore } from 'zustand/vanilla'
import { chatScopeKey } from '@/chat/engine/scopeKeys'
import {
  isInVoiceOutbox,
  listOutboxVoices,
  removeOutboxVoice,
  type OutboxVoice,
} from '@/chat/engine/voiceMessages/voiceOutbox'
import { isRefusal } from '@/core/http/ApiError'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { endsWithSession } from '@/core/session/sessionEnd'
import { runExclusive } from '@/core/storage/runExclusive'
import { messageOf } from '@/core/text/messageOf'
import { GroupsApi, type GroupMessage } from '@/services/GroupsApi'
import { uploadOnce } from '@/services/uploads/uploadOnce'
import { lazyUploads } from '@/services/uploads/useMediaUpload'
import { askWithoutRoom } from '../data/groupQuestions'
import { openRooms } from '../data/openRooms'
import { forgetGroup, isGroupRefused } from '../data/useGroupDetail'
import { sendGroupVoice } from './groupSending'

export interface WaitingVoices {
  voices: readonly OutboxVoice[]
  unsent: NonNullable<GroupMessage['unsent']>
}

/** The waiting messages by group. Only contains groups whose messages were already loaded in this window. */
export const groupVoices = createStore<Readonly<Record<string, WaitingVoices>>>(() => ({}))
endsWithSession(groupVoices)

const isOnline = () => networkStatusMonitor.get().state === 'online'

/** Reloads the waiting messages of one group from the device. */
export async function showGroupVoices(
  groupId: string,
  unsent: WaitingVoices['unsent'] = isOnline() ? 'sending' : 'waiting',
): Promise<readonly OutboxVoice[]> {
  const voices = await listOutboxVoices(chatScopeKey({ groupId }))
  groupVoices.setState({ [groupId]: { voices, unsent } })
  return voices
}

/**
 * The last call of `sendWaiting` for each group. The next one waits for it: in browsers without the Web Locks API, two
 * at once would send a recording twice.
 */
const runs = new Map<string, Promise<void>>()

export function sendGroupVoices(groupId: string): Promise<void> {
  const send = () => sendWaiting(groupId)
  const run = (runs.get(groupId) ?? Promise.resolve()).then(send, send)
  runs.set(groupId, run)
  return run
}

async function sendWaiting(groupId: string): Promise<void> {
  await showGroupVoices(groupId)
  // Only one window sends the waiting messages at a time. Two would send the same recording twice.
  await runExclusive(`voice-outbox:${chatScopeKey({ groupId })}`, async () => {
    try {
      for (const voice of await showGroupVoices(groupId)) {
        if (!isOnline()) return
        const id = voice.localMessageId
        // The message was deleted meanwhile, or its user has signed out.
        if (!(await isInVoiceOutbox(id))) continue
        await deliver(groupId, voice)
        await showGroupVoices(groupId)
      }
    } catch (failure) {
      appLogger.warn('[Groups] 语音发送失败', { error: failureText(failure) })
      if (isRefusal(failure) && isOnline()) toast.error(messageOf(failure, '语音发送失败'), { id: 'group-voice' })
      if (isRefusal(failure)) await forgetIfGone(groupId)
      await showGroupVoices(groupId, isOnline() ? 'failed' : 'waiting')
    }
  })
}

/** Sends the waiting messages of all groups. A failure in one group doesn't stop the others. */
export async function sendAllGroupVoices(): Promise<void> {
  const groupIds = (await listOutboxVoices()).flatMap(({ sessionId }) => /^group:(.+)/.exec(sessionId ?? '')?.[1] ?? [])
  await Promise.all([...new Set(groupIds)].map(sendGroupVoices))
}

/**
 * If the group no longer exists, this deletes its data from the device. The user can't open its room any more to delete
 * the waiting messages there.
 */
async function forgetIfGone(groupId: string): Promise<void> {
  const failure = await GroupsApi.getGroup(groupId).then(
    () => undefined,
    (refusal: unknown) => refusal,
  )
  if (isGroupRefused(failure)) await forgetGroup(groupId)
}

const uploads = uploadOnce(lazyUploads(() => undefined))
/**
 * The recordings as they were first read from the device. A retry must use the same `Blob` object. Otherwise
 * `uploadOnce` would upload the recording again.
 */
const recordings = new Map<string, OutboxVoice>()

async function deliver(groupId: string, voice: OutboxVoice): Promise<void> {
  const first = recordings.get(voice.clientId) ?? voice
  recordings.set(voice.clientId, first)
  const { clientId, localMessageId, question, ...recording } = first
  const quotedMessageId = question?.quotedMessageId as string | undefined
  const words = await sendGroupVoice(recording, quotedMessageId, uploads, (message) => {
    const room = openRooms.get(groupId)
    return room ? room.sendMessage(message) : GroupsApi.sendMessage(groupId, message)
  })
  recordings.delete(clientId)
  await removeOutboxVoice(localMessageId)
  if (!question?.asksAssistant) return
  const room = openRooms.get(groupId)
  const about = { ...words, quotedMessageId }
  // `room.answer.ask` would abort a question that the assistant is still answering.
  if (room && !room.answer.isAsked) room.answer.ask(about)
  else askWithoutRoom(groupId, about)
}
