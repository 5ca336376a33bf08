import { useEffect, useState } from 'react'
import { useObjectUrl } from '@/core/device/useObjectUrl'
import { InlineAudioPlayer } from '@/media/audio/InlineAudioPlayer'
import { openBlobExternally } from '@/media/files/fileActions'
import { InlineVideoPlayer } from '@/media/video/InlineVideoPlayer'
import type { ChatRecordPreviewProps } from '@/previews/archive/chatRecordPreview'
import { Spinner } from '@/ui/page/Spinner'
import { zipBaseName, type ZipFile } from '../readWechatRecordZip'
import { FileButton } from '../transcript/FileButton'
import { LargePicture } from '../transcript/LargePicture'
import { Bubble, mediaMarkerLabel, MissingMedium } from '../transcript/WechatRecordMessageRow'
import type { WechatMediaMarker } from '../WechatChatRecordText'
import type { WechatRecordBundle } from './WechatRecordBundle'

const UNREADABLE = '文件过大或已损坏，请下载后查看'

interface ZipMediumProps extends Pick<ChatRecordPreviewProps, 'isPrivate' | 'onOpenEntry'> {
  bundle: WechatRecordBundle
  media: WechatMediaMarker
  isOwn: boolean
}

/** A picture, video, recording or file, which is unpacked when it is shown. */
export function ZipMedium({ bundle, media, isOwn, isPrivate, onOpenEntry }: ZipMediumProps) {
  const { kind, marker, filename } = media
  const file = bundle.find(filename)
  if (kind !== 'other' && file && kind !== 'file')
    return <PlayedMedium {...{ bundle, file, kind, filename, isOwn, isPrivate }} />
  return (
    <Bubble isOwn={isOwn}>
      {kind === 'other' || !filename ? (
        <span className="text-muted-foreground">{`${marker} ${filename}`.trim()}</span>
      ) : file ? (
        <PackedFile {...{ bundle, file, isPrivate, onOpenEntry }} name={filename} />
      ) : (
        <MissingMedium text={`「${mediaMarkerLabel(marker)}」未包含在此文件中`} filename={filename} />
      )}
    </Bubble>
  )
}

interface PlayedMediumProps extends Pick<ZipMediumProps, 'bundle' | 'isOwn' | 'isPrivate'> {
  file: ZipFile
  kind: 'image' | 'video' | 'audio'
  filename: string
}

function PlayedMedium({ bundle, file, kind, filename, isOwn, isPrivate }: PlayedMediumProps) {
  const url = useZipEntryObjectUrl(bundle, file)
  const [isLarge, setLarge] = useState(false)
  if (url === null)
    return (
      <Bubble isOwn={isOwn}>
        <MissingMedium text={UNREADABLE} />
      </Bubble>
    )
  if (!url)
    return (
      <p className="flex h-36 w-48 max-w-full items-center justify-center gap-2 rounded-bubble bg-fill text-xs text-muted-foreground">
        <Spinner className="size-4" />
        正在读取...
      </p>
    )
  if (kind === 'video')
    return <InlineVideoPlayer src={url} label={filename || '视频'} isPrivate={isPrivate} className="w-72 max-w-full" />
  if (kind === 'audio') return <InlineAudioPlayer src={url} label={filename || '音频'} className="w-64 max-w-full" />
  const picture = (className?: string) => <img src={url} alt={filename || '图片'} className={className} />
  return (
    <>
      <button type="button" aria-label={`查看大图：${filename || '图片'}`} onClick={() => setLarge(true)}>
        {picture('max-h-64 min-h-12 max-w-48 min-w-12 rounded-bubble object-contain')}
      </button>
      {isLarge && <LargePicture onClose={() => setLarge(false)}>{picture()}</LargePicture>}
    </>
  )
}

/** Undefined while the file is being unpacked, null if that fails. The URL is revoked when the component unmounts. */
function useZipEntryObjectUrl(bundle: WechatRecordBundle, file: ZipFile): string | null | undefined {
  const [content, setContent] = useState<Blob | null>()
  useEffect(() => {
    let isOver = false
    void bundle.extract(file).then((unpacked) => {
      if (!isOver) setContent(unpacked)
    })
    return () => {
      isOver = true
    }
  }, [bundle, file])
  const url = useObjectUrl(content ?? undefined)
  return content && url
}

interface PackedFileProps extends Pick<ZipMediumProps, 'bundle' | 'isPrivate' | 'onOpenEntry'> {
  file: ZipFile
  name: string
}

function PackedFile({ bundle, file, name, isPrivate, onOpenEntry }: PackedFileProps) {
  const [state, setState] = useState<'busy' | 'failed'>()
  // A private file must not be opened in another app, which might keep a copy. So only its name is shown.
  if (isPrivate && !onOpenEntry) return name
  const open = async () => {
    setState('busy')
    const blob = await bundle.extract(file)
    setState(blob ? undefined : 'failed')
    if (!blob) return
    if (onOpenEntry) onOpenEntry({ path: file.path, blob })
    else await openBlobExternally(blob, zipBaseName(name))
  }
  return (
    <>
      <FileButton
        name={zipBaseName(name)}
        title={onOpenEntry ? `预览：${name}` : `用外部应用打开：${name}`}
        isBusy={state === 'busy'}
        opensHere={onOpenEntry !== undefined}
        onOpen={() => void open()}
      />
      {state === 'failed' && (
        <span role="alert" className="block text-xs text-muted-foreground">
          {UNREADABLE}
        </span>
      )}
    </>
  )
}
