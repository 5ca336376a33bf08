import { shouldUseLocalFallback } from '@/core/http/classifyError'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { getCurrentUserId } from '@/localdata/currentUser'
import type { SendOutboxItem } from '@/localdata/outbox/offlineWriteEntities'
import { enqueueOfflineWrite } from '@/localdata/outbox/outbox'
import { AiApi, type NewCallRecord } from '@/services/AiApi'
import type { CallAudioEngine } from '../sound/CallAudioEngine'
import type { CallWebSocketClient } from './CallWebSocketClient'
import { uploadCallRecording } from './uploadCallRecording'

interface FinishedCall {
  /** Who has called. Signing out ends a call too, and the next user must not find it among theirs. */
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

/** Closes the call and keeps what was said. The recording follows by itself. */
export async function finishCallRecord({ userId, engine, client, record }: FinishedCall): Promise<void> {
  const recording = await engine?.stopRecording()
  client?.close()
  engine?.dispose()
  if (getCurrentUserId() !== userId) return
  try {
    await saveCall({ record, recording })
  } catch (failure) {
    appLogger.warn('[CallPage] 保存通话记录失败', { error: failureText(failure) })
    if (shouldUseLocalFallback(failure)) await keepForLater({ record, recording })
  }
}

/** Most calls that a lost link ends could not be saved at once, and would be gone with all that was said. */
async function keepForLater({ record, recording }: WaitingCall): Promise<void> {
  const payload: WaitingCall = { record: { ...record, endedAt: new Date().toISOString() }, recording }
  try {
    await enqueueOfflineWrite({
      entity: 'call-record',
      action: 'create',
      payload,
      idempotencyKey: `call-record:${record.clientId}`,
    })
  } catch (failure) {
    appLogger.error('[CallPage] 通话记录无法留在本机', { error: failureText(failure) })
  }
}

export const sendWaitingCall: SendOutboxItem = ({ payload }) => saveCall(payload as WaitingCall)

async function saveCall({ record, recording }: WaitingCall): Promise<void> {
  const userId = getCurrentUserId()
  const { callRecordId } = await AiApi.saveCallRecord(record)
  announce()
  const isOwn = () => getCurrentUserId() === userId
  if (recording && isOwn()) void attachRecording(callRecordId, recording, record.durationSec, isOwn)
}

async function attachRecording(id: string, recording: Blob, durationSec: number, isOwn: () => boolean): Promise<void> {
  const audioFileId = await uploadCallRecording(recording, durationSec)
  if (!audioFileId || !isOwn()) return
  try {
    await AiApi.attachCallAudio(id, audioFileId)
    announce()
  } catch (failure) {
    appLogger.warn('[CallPage] 上传并关联通话录音失败', { error: failureText(failure) })
  }
}
