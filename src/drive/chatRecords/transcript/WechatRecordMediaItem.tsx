/*
 * Chooses a view for one medium by its kind and by what the server supplied. With a usable URL,
 * videos and recordings get a player, and pictures get a thumbnail that opens the large picture.
 * What is left gets a button for the preview sheet if there is a `fileId`, or else a note on why
 * it is missing. The branches run from the most specific to the most general, and a picture that
 * fails to load moves on to the later ones.
 */
import { useState } from 'react'
import { isHttpUrl } from '@/localdata/files/mediaCacheRules'
import { InlineAudioPlayer } from '@/media/audio/InlineAudioPlayer'
import { formatPreviewSize } from '@/media/files/fileKinds'
import { OfflineAwareImage } from '@/media/images/OfflineAwareImage'
import { InlineVideoPlayer } from '@/media/video/InlineVideoPlayer'
import type { WechatRecordMedia } from '@/services/wechatRecordsApi'
import { lazySheet } from '@/ui/overlays/lazySheet'
import { FileButton } from './FileButton'
import { LargePicture } from './LargePicture'
import { Bubble, mediaMarkerLabel, MissingMedium } from './WechatRecordMessageRow'

const FilePreviewSheet = lazySheet(async () => (await import('@/previews/sheet/FilePreviewSheet')).FilePreviewSheet)

/** Explains why the server doesn't have the file. */
function describeMissingMedia({ marker, filename, error }: WechatRecordMedia): string {
  // Any other error, or none, gets the general text.
  const why =
    error === 'oversize' ? '超过大小上限未提取' : error === 'skipped' ? '已跳过提取' : '未包含在已导入的记录中'
  // For the marker `[图片]`, the name `a.jpg` and the error `oversize`, this gives
  // "「图片」超过大小上限未提取：a.jpg". An empty name also drops the colon.
  return `「${mediaMarkerLabel(marker)}」${why}${filename && `：${filename}`}`
}

/** Accepts only http(s) URLs, so no scripts and no addresses inside the app. */
const webAddress = (url: string | null | undefined): string | undefined => (url && isHttpUrl(url) ? url : undefined)

/**
 * A picture, video, recording or file that the server has extracted from the conversation. It isn't cached on the
 * device, because the messages around it aren't available offline either.
 */
export function WechatRecordMediaItem({ media, isOwn }: { media: WechatRecordMedia; isOwn: boolean }) {
  const { kind, marker, filename, fileId, size } = media
  const url = webAddress(media.url)
  // Never set back, so a picture that failed once isn't tried again until the component is mounted
  // anew.
  const [hasFailed, setFailed] = useState(false)
  // Only one of the two overlays can be open. The thumbnail sets `picture`, the file button sets
  // `file`.
  const [shown, setShown] = useState<'picture' | 'file'>()
  const close = () => setShown(undefined)
  const name = filename || mediaMarkerLabel(marker)
  // Either address is enough for a picture: the thumbnail falls back to the full file here, and
  // the large picture falls back to the thumbnail.
  const thumbnail = webAddress(media.thumbUrl) ?? url

  if (kind === 'other')
    return (
      <Bubble isOwn={isOwn}>{<span className="text-muted-foreground">{`${marker} ${filename}`.trim()}</span>}</Bubble>
    )
  if (kind === 'video' && url)
    return <InlineVideoPlayer src={url} label={filename || '视频'} className="w-72 max-w-full" />
  if (kind === 'audio' && url)
    return <InlineAudioPlayer src={url} label={filename || '音频'} className="w-64 max-w-full" />
  if (kind === 'image' && thumbnail && !hasFailed)
    return (
      <>
        <button type="button" aria-label={`查看大图：${name}`} onClick={() => setShown('picture')}>
          <OfflineAwareImage
            src={thumbnail}
            alt={filename || '图片'}
            loading="lazy"
            cacheable={false}
            placeholderSize="card"
            onError={() => setFailed(true)}
            className="max-h-64 min-h-12 max-w-48 min-w-12 rounded-bubble object-contain"
          />
        </button>
        {shown === 'picture' && (
          <LargePicture onClose={close}>
            <OfflineAwareImage
              src={url ?? thumbnail}
              alt={filename || '图片'}
              placeholderSize="block"
              cacheable={false}
            />
          </LargePicture>
        )}
      </>
    )
  // Videos and recordings only get here without a usable URL, and then a `fileId` doesn't help
  // them. A picture whose thumbnail failed still gets the button if it has a `fileId`.
  if (!fileId || kind === 'video' || kind === 'audio')
    return (
      <Bubble isOwn={isOwn}>
        <MissingMedium text={describeMissingMedia(media)} />
      </Bubble>
    )
  // The size is left out for pictures and when it is null. A size of 0 is still shown.
  return (
    <Bubble isOwn={isOwn}>
      <FileButton
        name={name}
        title={kind === 'image' ? `预览图片：${filename || '图片'}` : `预览：${name}`}
        size={size === null || kind === 'image' ? undefined : formatPreviewSize(size)}
        onOpen={() => setShown('file')}
      />
      {shown === 'file' && (
        <FilePreviewSheet
          open
          onClose={close}
          fileId={fileId}
          filename={name}
          fileUrl={url}
          fileSize={size ?? undefined}
        />
      )}
    </Bubble>
  )
}
