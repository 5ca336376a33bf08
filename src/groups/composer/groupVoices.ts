/**
 * Voice messages on their way into groups. They wait on the device, so that they outlive a lost link and the end of the
 * app, and go out whichever page is open.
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
import { lateUploads } from '@/services/uploads/useMediaUpload'
import { askWithoutRoom } from '../data/groupQuestions'
import { openRooms } from '../data/openRooms'
import { forgetGroup, isGroupRefused } from '../data/useGroupDetail'
import { sendGroupVoice } from './groupSending'

export interface WaitingVoices {
  voices: readonly OutboxVoice[]
  unsent: NonNullable<GroupMessage['unsent']>
}

/** What waits in each group, as far as this window has looked. */
export const groupVoices = createStore<Readonly<Record<string, WaitingVoices>>>(() => ({}))
endsWithSession(groupVoices)

const isOnline = () => networkStatusMonitor.get().state === 'online'

/** Reads anew what waits in one group. */
export async function showGroupVoices(
  groupId: string,
  unsent: WaitingVoices['unsent'] = isOnline() ? 'sending' : 'waiting',
): Promise<readonly OutboxVoice[]> {
  const voices = await listOutboxVoices(chatScopeKey({ groupId }))
  groupVoices.setState({ [groupId]: { voices, unsent } })
  return voices
}

/** The last run for each group: where the browser has no locks, two at once would send a recording twice. */
const runs = new Map<string, Promise<void>>()

export function sendGroupVoices(groupId: string): Promise<void> {
  const send = () => sendWaiting(groupId)
  const run = (runs.get(groupId) ?? Promise.resolve()).then(send, send)
  runs.set(groupId, run)
  return run
}

async function sendWaiting(groupId: string): Promise<void> {
  await showGroupVoices(groupId)
  // Another window may be sending them.
  await runExclusive(`voice-outbox:${chatScopeKey({ groupId })}`, async () => {
    try {
      for (const voice of await showGroupVoices(groupId)) {
        if (!isOnline()) return
        const id = voice.localMessageId
        // Deleted meanwhile, or its user has signed out.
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

/** Those of all groups. One that refuses holds up no other. */
export async function sendAllGroupVoices(): Promise<void> {
  const groupIds = (await listOutboxVoices()).flatMap(({ sessionId }) => /^group:(.+)/.exec(sessionId ?? '')?.[1] ?? [])
  await Promise.all([...new Set(groupIds)].map(sendGroupVoices))
}

/** Nobody can open such a room any more, where what waits could be taken away. */
async function forgetIfGone(groupId: string): Promise<void> {
  const failure = await GroupsApi.getGroup(groupId).then(
    () => undefined,
    (refusal: unknown) => refusal,
  )
  if (isGroupRefused(failure)) await forgetGroup(groupId)
}

const uploads = uploadOnce(lateUploads(() => undefined))
/** As they were first read from the device: a second try finds the same blob uploaded. */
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
  // The room follows one question at a time: a second one would end the first.
  if (room && !room.answer.isAsked) room.answer.ask(about)
  else askWithoutRoom(groupId, about)
}
