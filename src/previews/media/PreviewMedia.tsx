import { use, useState } from 'react'
import { useObjectUrl } from '@/core/device/useObjectUrl'
import { InlineAudioPlayer } from '@/media/audio/InlineAudioPlayer'
import { InlineVideoPlayer } from '@/media/video/InlineVideoPlayer'
import { PreviewedFileContext } from '../frame/PreviewedFileContext'
import { PreviewFailed, PreviewSpinner } from '../frame/PreviewNotices'

interface PreviewMediaProps {
  kind: 'image' | 'video' | 'audio'
  url?: string
  blob?: Blob
  name: string
}

const FAILURES = {
  image: '图片预览失败，请下载后查看',
  video: '视频播放失败，请下载后查看',
  audio: '音频播放失败，请下载后查看',
}

/** A picture, video or sound from its URL or from its bytes. */
export function PreviewMedia({ kind, url, blob, name }: PreviewMediaProps) {
  const own = useObjectUrl(url ? undefined : blob)
  const src = url ?? own
  const [failedSrc, setFailedSrc] = useState<string>()
  const isPrivate = use(PreviewedFileContext)?.vaultMode
  if (!src) return <PreviewSpinner />
  if (failedSrc === src) return <PreviewFailed text={FAILURES[kind]} />
  const onError = () => setFailedSrc(src)
  if (kind === 'image')
    return <img src={src} alt={name} onError={onError} className="m-auto max-h-[70vh] max-w-full object-contain" />
  return (
    <figure className="m-auto grid w-full gap-3 text-center text-sm">
      {kind === 'video' && (
        <InlineVideoPlayer
          src={src}
          label={name}
          isPrivate={isPrivate}
          onError={onError}
          className="h-[min(70vh,40rem)]"
        />
      )}
      <figcaption className="wrap-anywhere text-muted-foreground">{name}</figcaption>
      {kind === 'audio' && <InlineAudioPlayer src={src} label={name} onError={onError} />}
    </figure>
  )
}
