import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { getCurrentUserId } from '@/localdata/currentUser'
import { AiApi, type CallTurn } from '@/services/AiApi'
import type { CallAudioEngine } from '../sound/CallAudioEngine'
import type { CallWebSocketClient } from './CallWebSocketClient'
import { uploadCallRecording } from './uploadCallRecording'

interface FinishedCall {
  /** Who has called. Signing out ends a call too, and the next user must not find it among theirs. */
  userId: string | null
  engine?: CallAudioEngine
  client?: CallWebSocketClient
  sessionId?: string
  durationSec: number
  transcript: readonly CallTurn[]
}

const announce = () => window.dispatchEvent(new Event('chat-call-record-saved'))

/** Closes the call and keeps what was said. The recording follows by itself. */
export async function finishCallRecord({ userId, engine, client, ...said }: FinishedCall): Promise<void> {
  const recording = await engine?.stopRecording()
  client?.close()
  engine?.dispose()
  const isOwn = () => getCurrentUserId() === userId
  if (!isOwn()) return
  try {
    const { callRecordId } = await AiApi.saveCallRecord(said)
    announce()
    if (recording && isOwn()) void attachRecording(callRecordId, recording, said.durationSec, isOwn)
  } catch (failure) {
    appLogger.warn('[CallPage] 保存通话记录失败', { error: failureText(failure) })
  }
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
