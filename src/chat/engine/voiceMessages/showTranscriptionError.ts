import { ApiError } from '@/core/http/ApiError'
import { messageOf } from '@/core/text/messageOf'
import { earlyToast } from '@/ui/overlays/earlyToast'

/** How long the user can retry a failed transcription. */
const KEPT_MS = 60_000

/** True if the server has no speech recognition, so that retrying is useless. */
export const isRecognitionMissing = (failure: unknown): boolean => failure instanceof ApiError && failure.status === 501

/**
 * Shows why a transcription has failed, with a button to retry, so that the user needn't speak again. There is no
 * button if the server has no speech recognition.
 */
export function showTranscriptionError(failure: unknown, otherwise: string, again: () => void): void {
  const offer = { duration: KEPT_MS, action: { label: '重试', onClick: again } }
  earlyToast.error(messageOf(failure, otherwise), isRecognitionMissing(failure) ? undefined : offer)
}
