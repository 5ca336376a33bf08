import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { postForm } from '@/core/upload/uploadCalls'
import { withNetworkRetry } from '@/core/upload/withNetworkRetry'

/** The id under which the server keeps the recording; none when it did not arrive. */
export async function uploadCallRecording(recording: Blob, durationSec: number): Promise<string | undefined> {
  const form = new FormData()
  form.append('file', recording, `call-recording.${/mp4|m4a/.test(recording.type) ? 'm4a' : 'webm'}`)
  if (durationSec) form.append('duration', String(durationSec))
  form.append('purpose', 'recording')
  try {
    const answer = await withNetworkRetry((requestId) =>
      postForm('/upload/audio', form, { timeoutMs: 180_000, requestId }),
    )
    if (answer.ok) return ((await answer.json()) as { id?: string }).id
    appLogger.error('[CallRecording] 录音上传失败', { status: answer.status })
  } catch (failure) {
    appLogger.error('[CallRecording] 录音上传异常', { error: failureText(failure) })
  }
  return undefined
}
