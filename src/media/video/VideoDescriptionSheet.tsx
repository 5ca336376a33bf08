/*
 * Shows the AI description of a video in a panel, with its chapters as rows that seek on a tap.
 * The state comes in through `about` and none is kept here: the text is cut at the time axis, the
 * chapters become moments for `MomentList`, and `chapterIndexAt` picks the highlighted row from
 * `currentSec`. With neither text nor chapters, a status line chosen by `state` takes their place.
 */
import { Clock, RefreshCw } from 'lucide-react'
import { ReadonlyMarkdownView } from '@/media/descriptions/ReadonlyMarkdownView'
import { Button } from '@/ui/form/Button'
import { Spinner } from '@/ui/page/Spinner'
import { MomentList } from './MomentList'
import type { VideoDescription } from './useVideoDescription'
import { chapterIndexAt } from './videoChapters'
import { VideoTextPanel } from './VideoTextPanel'

interface VideoDescriptionSheetProps {
  open: boolean
  onClose: () => void
  about: VideoDescription
  currentSec: number
  onSeek: (seconds: number) => void
  isPrivate: boolean
}

/**
 * The marker at which the description is cut once there are chapters: "A cat jumps.", the marker
 * and a list of times leave "A cat jumps.". Without the marker, `split` returns the whole text. A
 * description that starts with it leaves an empty string, and then no text block is rendered.
 */
const TIME_AXIS = '**时间轴**'

export function VideoDescriptionSheet(props: VideoDescriptionSheetProps) {
  const { open, onClose, about, currentSec, onSeek, isPrivate } = props
  const { description, chapters, state, askAgain } = about
  // The list below has the same times in rows that can be tapped, so the text leaves them out.
  const text = chapters.length ? description.split(TIME_AXIS)[0]!.trim() : description
  // While a new request runs, an existing description stays readable and the button is busy. The
  // spinner appears just when there is nothing to show yet.
  const isRequesting = state === 'requesting'
  return (
    <VideoTextPanel
      open={open}
      onClose={onClose}
      title="AI 内容描述"
      count={chapters.length ? `${chapters.length} 个片段` : undefined}
      closeLabel="收起描述"
    >
      {description || chapters.length ? (
        <>
          {text && <ReadonlyMarkdownView content={text} />}
          {chapters.length > 0 && (
            <>
              <p className="flex items-center gap-1.5 pt-4 pb-1 text-xs text-muted-foreground">
                <Clock size={14} aria-hidden />
                时间轴（点击跳转）
              </p>
              <MomentList
                moments={chapters.map((chapter) => ({ seconds: chapter.startSec, text: chapter.description }))}
                current={chapterIndexAt(currentSec, chapters)}
                onSelect={onSeek}
              />
            </>
          )}
          {!isPrivate && (
            <Button
              variant="ghost"
              size="sm"
              busy={isRequesting}
              onClick={askAgain}
              className="mt-3 -ml-3 text-xs font-normal text-muted-foreground"
            >
              {!isRequesting && <RefreshCw size={14} aria-hidden />}
              {isRequesting ? '正在重新识别…' : chapters.length ? '重新识别这段描述' : '重新识别以生成时间轴'}
            </Button>
          )}
        </>
      ) : (
        <p role="status" className="flex items-center justify-center gap-2 py-10 text-muted-foreground">
          {isRequesting && <Spinner />}
          {{ requesting: '正在识别视频内容…', failed: '识别失败，请稍后重试', idle: '暂无内容描述' }[state]}
        </p>
      )}
    </VideoTextPanel>
  )
}
