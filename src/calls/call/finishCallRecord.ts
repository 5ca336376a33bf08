import { shouldUseLocalFallback } from '@/core/http/classifyError'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { getCurrentUserId } from '@/localdata/currentUser'
import { inTime } from '@/localdata/inTime'
import { dropQueuedFields } from '@/localdata/outbox/dropQueuedFields'
import type { SendOutboxItem } from '@/localdata/outbox/offlineWriteEntities'
import { enqueueOfflineWrite } from '@/localdata/outbox/outbox'
import { AiApi, type NewCallRecord } from '@/services/AiApi'
import type { CallAudioEngine } from '../sound/CallAudioEngine'
import type { CallWebSocketClient } from './CallWebSocketClient'
import { uploadCallRecording } from './uploadCallRecording'

interface FinishedCall {
  /** The caller. Signing out ends a call too, and the next user must not find it among theirs. */
  userId: string | null
  engine?: CallAudioEngine
  client?: CallWebSocketClient
  record: NewCallRecord
}

interface WaitingCall {
  record: NewCallRecord
  recording?: Blob
}

const announce = () => window.dispatchEvent(new Event('chat-call-record-saved'))

/** Closes the call and keeps what was said on the device. The server gets it in the background, then the recording. */
export async function finishCallRecord({ userId, engine, client, record }: FinishedCall): Promise<void> {
  const recording = await engine?.stopRecording()
  client?.close()
  engine?.dispose()
  if (getCurrentUserId() !== userId) return
  const call: WaitingCall = { record, recording }
  await inTime(keep(call))
  // Signing out ends a call too.
  if (getCurrentUserId() === userId) void deliver(call)
}

const keyOf = ({ record }: WaitingCall): string => `call-record:${record.clientId}`

/** The app may be closed, or the link be gone, before the server has answered. */
async function keep(call: WaitingCall): Promise<void> {
  try {
    await enqueueOfflineWrite({ entity: 'call-record', action: 'create', payload: call, idempotencyKey: keyOf(call) })
  } catch (failure) {
    appLogger.error('[CallPage] 通话记录无法留在本机', { error: failureText(failure) })
  }
}

async function deliver(call: WaitingCall): Promise<void> {
  try {
    await saveOnce(call)
  } catch (failure) {
    appLogger.warn('[CallPage] 保存通话记录失败', { error: failureText(failure) })
    if (shouldUseLocalFallback(failure)) return
  }
  await dropQueuedFields(keyOf(call), Object.keys(call)).catch(() => undefined)
}

export const sendWaitingCall: SendOutboxItem = ({ payload }) => saveOnce(payload as WaitingCall)

const underWay = new Map<string, Promise<void>>()

/** The outbox may come upon a call that is just being sent; its recording must not go up twice. */
function saveOnce(call: WaitingCall): Promise<void> {
  const key = keyOf(call)
  const known = underWay.get(key)
  if (known) return known
  const saving = saveCall(call).finally(() => underWay.delete(key))
  underWay.set(key, saving)
  return saving
}

async function saveCall({ record, recording }: WaitingCall): Promise<void> {
  const userId = getCurrentUserId()
  const { callRecordId } = await AiApi.saveCallRecord(record)
  announce()
  const isOwn = () => getCurrentUserId() === userId
  if (recording && isOwn()) await attachRecording(callRecordId, { record, recording }, isOwn)
}

/** Fails without an answer: the call then waits on the device, for there is no other copy of its recording. */
async function attachRecording(
  id: string,
  { record: { clientId, durationSec }, recording }: Required<WaitingCall>,
  isOwn: () => boolean,
): Promise<void> {
  const audioFileId = await uploadCallRecording(recording, durationSec, clientId)
  if (!audioFileId || !isOwn()) return
  try {
    await AiApi.attachCallAudio(id, audioFileId)
    announce()
  } catch (failure) {
    appLogger.warn('[CallPage] 上传并关联通话录音失败', { error: failureText(failure) })
    if (shouldUseLocalFallback(failure)) throw failure
  }
}
