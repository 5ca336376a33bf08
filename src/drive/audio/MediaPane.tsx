import { useEffect, useState } from 'react'
import { InlineAudioPlayer } from '@/media/audio/InlineAudioPlayer'
import { InlineVideoPlayer } from '@/media/video/InlineVideoPlayer'
import { UploadApi } from '@/services/UploadApi'
import { detailPaneTitle, type DetailPaneEntry } from '@/shell/pane/paneEntry'
import { LoadFailed } from '@/ui/page/LoadFailed'
import { Spinner } from '@/ui/page/Spinner'

/** Plays a stored video or audio file in the detail pane. `entry.key` is the file's id. */
export function MediaPane({ entry }: { entry: Extract<DetailPaneEntry, { kind: 'media' }> }) {
  const [url, setUrl] = useState<string>()
  const [hasFailed, setFailed] = useState(false)
  const [attempt, setAttempt] = useState(0)
  useEffect(() => {
    let isWanted = true
    UploadApi.getFileUrl(entry.key).then(
      (answer) => isWanted && setUrl(answer.url),
      () => isWanted && setFailed(true),
    )
    return () => {
      isWanted = false
    }
  }, [entry.key, attempt])
  const retry = () => {
    setFailed(false)
    setAttempt(attempt + 1)
  }
  if (hasFailed) return <LoadFailed className="m-auto" onRetry={retry} />
  if (!url) return <Spinner className="m-auto text-muted-foreground" />
  const label = detailPaneTitle(entry)
  return (
    <div className="p-4">
      {entry.mediaKind === 'video' ? (
        <InlineVideoPlayer src={url} label={label} />
      ) : (
        <InlineAudioPlayer src={url} label={label} />
      )}
    </div>
  )
}
