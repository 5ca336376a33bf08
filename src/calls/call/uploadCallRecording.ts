import { shouldSendLater } from '@/core/http/classifyError'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { postForm } from '@/core/upload/uploadCalls'
import { uploadRefused } from '@/core/upload/uploadErrors'
import { withNetworkRetry } from '@/core/upload/withNetworkRetry'

/**
 * Returns the id of the uploaded recording, or undefined if the server has refused it. Throws if there is no response
 * or the session has ended; the upload can then be repeated with the same `requestId`.
 */
export async function uploadCallRecording(
  recording: Blob,
  durationSec: number,
  requestId?: string,
): Promise<string | undefined> {
  const form = new FormData()
  form.append('file', recording, `call-recording.${/mp4|m4a/.test(recording.type) ? 'm4a' : 'webm'}`)
  if (durationSec) form.append('duration', String(durationSec))
  form.append('purpose', 'recording')
  try {
    const answer = await withNetworkRetry((newId) =>
      postForm('/upload/audio', form, { timeoutMs: 180_000, requestId: requestId ?? newId }),
    )
    if (!answer.ok) throw uploadRefused(answer.status, await answer.text())
    return ((await answer.json()) as { id?: string }).id
  } catch (failure) {
    appLogger.error('[CallRecording] 录音上传失败', { error: failureText(failure) })
    if (shouldSendLater(failure)) throw failure
    return undefined
  }
}
