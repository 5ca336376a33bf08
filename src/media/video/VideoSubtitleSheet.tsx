/*
 * Shows a video's subtitles in a VideoTextPanel and picks one of three bodies: a list of timed
 * lines, the plain text when there are no segments, or a placeholder with a spinner or an offer to
 * extract. It keeps no state of its own. The subtitle state and the playing position come in as
 * props, and a tapped line or an extraction request goes back out through the callbacks.
 */
import { Copy } from 'lucide-react'
import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { copyTextToClipboard } from '@/core/text/copyTextToClipboard'
import { Button } from '@/ui/form/Button'
import { Spinner } from '@/ui/page/Spinner'
import { MomentList } from './MomentList'
import { subtitleIndexAt } from './subtitleTextAt'
import type { VideoSubtitle } from './useVideoSubtitle'
import { VideoTextPanel } from './VideoTextPanel'

interface VideoSubtitleSheetProps {
  open: boolean
  onClose: () => void
  subtitle: VideoSubtitle
  onExtract: () => void
  currentSec: number
  onSeek: (seconds: number) => void
  /** Hides the button that extracts subtitles, because the server must not get a private video. */
  isPrivate: boolean
}

export function VideoSubtitleSheet(props: VideoSubtitleSheetProps) {
  const { open, onClose, subtitle, currentSec, onSeek } = props
  const { text, segments } = subtitle
  // A failed copy arrives here as a falsy result, which is logged and shown as a toast. It copies
  // `text` and not the segments, so the button is offered only while `text` isn't empty.
  const copy = async () => {
    if (await copyTextToClipboard(text)) toast.success('字幕全文已复制')
    else {
      appLogger.warn('[VideoSubtitleSheet] 复制失败')
      toast.error('复制失败')
    }
  }
  return (
    <VideoTextPanel
      open={open}
      onClose={onClose}
      title="字幕"
      count={segments.length ? `${segments.length} 句` : undefined}
      closeLabel="收起字幕"
      actions={
        text && (
          <Button variant="ghost" size="sm" aria-label="复制字幕全文" onClick={() => void copy()}>
            <Copy size={16} aria-hidden />
            复制
          </Button>
        )
      }
    >
      {segments.length > 0 ? (
        <MomentList
          follows
          moments={segments.map(({ startMs, text: said }) => ({ seconds: startMs / 1000, text: said }))}
          current={subtitleIndexAt(currentSec, segments)}
          onSelect={onSeek}
        />
      ) : text ? (
        <p className="whitespace-pre-line select-text">{text}</p>
      ) : (
        <NoSubtitle {...props} />
      )}
    </VideoTextPanel>
  )
}

function NoSubtitle({ subtitle, isPrivate, onExtract }: VideoSubtitleSheetProps) {
  const { loading, loaded, failed, extracting } = subtitle
  // Before the first request all four flags are false. That state counts as loading, or the panel
  // would briefly claim that the video has no subtitles. While `extracting` is true the code goes
  // on to the button below, which shows the progress itself.
  if (loading || !(loaded || failed || extracting))
    return (
      <p className="flex items-center justify-center gap-2 py-10 text-muted-foreground">
        <Spinner />
        加载中…
      </p>
    )
  return (
    <div className="grid justify-items-center gap-3 py-8 text-center">
      <p>{failed ? '字幕加载/提取失败' : '这个视频还没有字幕'}</p>
      {!isPrivate && (
        <>
          <Button variant="secondary" busy={extracting} onClick={onExtract}>
            {extracting ? '正在提取字幕…' : '提取字幕'}
          </Button>
          <p className="max-w-68 text-xs text-balance break-keep text-muted-foreground">
            提取会识别视频里的语音生成带时间轴的字幕，长视频需要一会儿
          </p>
        </>
      )}
    </div>
  )
}
