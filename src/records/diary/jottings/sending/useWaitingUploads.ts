import { useEffect, useEffectEvent } from 'react'
import { toast } from 'sonner'
import {
  MEDIA_UPLOAD_FAILED_EVENT,
  MEDIA_UPLOAD_FLUSHED_EVENT,
  mediaUploadQueue,
  type MediaUploadFailed,
  type MediaUploadFlushed,
} from '@/services/uploads/MediaUploadQueue'
import type { JottingPlace } from '../list/jotting'
import type { NotesManager } from '../list/NotesManager'
import { listWaitingUploads } from './waitingUploads'

/** Shows the jottings whose files still have to be uploaded, and whether the upload succeeds or fails. */
export function useWaitingUploads(manager: NotesManager, place: JottingPlace, isActive: boolean): void {
  const mark = (ids: readonly string[], hasFailed: boolean) =>
    ids.forEach((id) => manager.updateMessage(id, { sending: !hasFailed, error: hasFailed }))

  const offerRetry = ({ taskIds, localMessageIds, message }: MediaUploadFailed) => {
    mark(localMessageIds, true)
    const retry = () => {
      mark(localMessageIds, false)
      void mediaUploadQueue.retryFailed(taskIds)
    }
    toast.error('随记媒体发送失败', {
      id: 'note-media-failed',
      description: message,
      action: { label: '重试', onClick: retry },
    })
  }

  const showWaiting = useEffectEvent(async () => {
    const waiting = await listWaitingUploads(place)
    // Adds only jottings that are not listed yet. Those that are being sent right now already show their progress.
    for (const jotting of waiting) if (!manager.find(jotting.id)) manager.showFound(jotting)
    // Sends the files from here, because the window that was sending them may have been closed.
    if (waiting.length) void mediaUploadQueue.flush()
    const failed = waiting.filter(({ error }) => error)
    if (failed.length)
      offerRetry({
        taskIds: failed.map(({ clientId }) => clientId!),
        localMessageIds: failed.map(({ id }) => id),
        message: '',
      })
  })
  const takeArrived = useEffectEvent(async ({ localMessageIds }: MediaUploadFlushed) => {
    // Loads the server's copies first: they replace the local rows, so that none disappears in between.
    await manager.open()
    localMessageIds.forEach(manager.removeMessage)
  })
  const takeFailed = useEffectEvent(offerRetry)

  useEffect(() => {
    if (!isActive) return
    void showWaiting()
    const arrived = ({ detail }: Event & { detail?: MediaUploadFlushed }) => void takeArrived(detail!)
    const failed = ({ detail }: Event & { detail?: MediaUploadFailed }) => takeFailed(detail!)
    window.addEventListener(MEDIA_UPLOAD_FLUSHED_EVENT, arrived)
    window.addEventListener(MEDIA_UPLOAD_FAILED_EVENT, failed)
    return () => {
      window.removeEventListener(MEDIA_UPLOAD_FLUSHED_EVENT, arrived)
      window.removeEventListener(MEDIA_UPLOAD_FAILED_EVENT, failed)
    }
  }, [isActive])
}
