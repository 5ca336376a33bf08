import { shouldSendLater } from '@/core/http/classifyError'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { getCurrentUserId } from '@/localdata/currentUser'
import { dropQueuedFields } from '@/localdata/outbox/dropQueuedFields'
import type { SendOutboxItem } from '@/localdata/outbox/offlineWriteEntities'
import { enqueueOfflineWrite } from '@/localdata/outbox/outbox'
import { withDatabaseTimeout } from '@/localdata/withDatabaseTimeout'
import { AiApi, type NewCallRecord } from '@/services/AiApi'
import type { CallAudioEngine } from '../sound/CallAudioEngine'
import type { CallWebSocketClient } from './CallWebSocketClient'
import { uploadCallRecording } from './uploadCallRecording'

interface FinishedCall {
  /** The user who made the call. The call is saved only if this user is still signed in. */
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

/** Ends the call and stores its transcript and recording on the device. The upload runs in the background. */
export async function finishCallRecord({ userId, engine, client, record }: FinishedCall): Promise<void> {
  const recording = await engine?.stopRecording()
  client?.close()
  engine?.dispose()
  if (getCurrentUserId() !== userId) return
  const call: WaitingCall = { record, recording }
  await withDatabaseTimeout(keep(call))
  // The user may have signed out meanwhile. The record must not be sent to the account of the next user.
  if (getCurrentUserId() === userId) void deliver(call)
}

const keyOf = ({ record }: WaitingCall): string => `call-record:${record.clientId}`

/** Stores the call on the device, as the app may be closed or the connection lost before the server has answered. */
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
    if (shouldSendLater(failure)) return
  }
  await dropQueuedFields(keyOf(call), Object.keys(call)).catch(() => undefined)
}

export const sendWaitingCall: SendOutboxItem = ({ payload }) => saveOnce(payload as WaitingCall)

const underWay = new Map<string, Promise<void>>()

/** Prevents a second upload if the outbox tries to send a call that is already being sent. */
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

/**
 * Throws if there is no response or the session has ended. The call then stays on the device, which has the only copy
 * of the recording.
 */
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
    if (shouldSendLater(failure)) throw failure
  }
}
