import { apiClient } from '@/core/http/apiClient'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { API_BASE_URL } from '@/core/platform/apiHost'

const TIMEOUT_MS = 180_000

/** The id under which the server keeps the recording; none when it did not arrive. */
export async function uploadCallRecording(recording: Blob, durationSec: number): Promise<string | undefined> {
  const form = new FormData()
  form.append('file', recording, `call-recording.${/mp4|m4a/.test(recording.type) ? 'm4a' : 'webm'}`)
  if (durationSec) form.append('duration', String(durationSec))
  form.append('purpose', 'recording')
  const timeout = new AbortController()
  const timer = setTimeout(() => timeout.abort(), TIMEOUT_MS)
  try {
    const answer = await fetch(`${API_BASE_URL}/upload/audio`, {
      method: 'POST',
      headers: { Authorization: `Bearer ${apiClient.getToken() ?? ''}` },
      body: form,
      signal: timeout.signal,
    })
    if (answer.ok) return ((await answer.json()) as { id?: string }).id
    appLogger.error('[CallRecording] 录音上传失败', { status: answer.status })
  } catch (failure) {
    appLogger.error('[CallRecording] 录音上传异常', { error: failureText(failure) })
  } finally {
    clearTimeout(timer)
  }
  return undefined
}
