/*
 * Offers the tools of a video as rows in a bottom sheet: the description, the captions over the
 * picture and the subtitle list. It only reads the subtitle state, to choose labels, the spinner
 * and whether the list row can be pressed. A pressed row closes the sheet and then calls the
 * parent, which does the actual work.
 */
import { Captions, ChevronRight, ListVideo, LoaderCircle, Sparkles, type LucideIcon } from 'lucide-react'
import { Button } from '@/ui/form/Button'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { VIEWER_SHEET_PROPS } from '../viewer/viewerSheetProps'
import type { VideoSubtitle } from './useVideoSubtitle'

interface VideoToolsSheetProps {
  open: boolean
  onClose: () => void
  /**
   * Without this callback the description row is left out.
   */
  onOpenDescription?: () => void
  areCaptionsOn: boolean
  onToggleCaptions: () => void
  subtitle: VideoSubtitle
  onOpenSubtitles: () => void
}

export function VideoToolsSheet(props: VideoToolsSheetProps) {
  const { open, onClose, onOpenDescription, areCaptionsOn, subtitle } = props
  const { loading, loaded, extracting, hasSubtitle, segments } = subtitle
  // True only during the first read. If that read fails, `loading` and `loaded` are both false, so
  // the row can be pressed again.
  const isReading = loading && !loaded
  // Both are checked because an extraction sets `hasSubtitle` from the text alone. A result with
  // segments but an empty text still gets the list label.
  const listLabel = hasSubtitle || segments.length ? '字幕列表' : '生成字幕'
  /** Closes this sheet first, because the chosen tool may open another one. */
  const choose = (act: () => void) => () => {
    onClose()
    act()
  }
  return (
    <BottomSheet {...VIEWER_SHEET_PROPS} open={open} onClose={onClose} title="AI 与字幕" maskClassName="bg-transparent">
      <div className="-mx-2 grid">
        {onOpenDescription && (
          <Tool icon={Sparkles} title="AI 内容描述" opensSheet onClick={choose(onOpenDescription)} />
        )}
        <Tool
          icon={Captions}
          isBusy={loading || extracting}
          title="画面字幕"
          hint={areCaptionsOn ? '已开启' : '已关闭'}
          aria-label={areCaptionsOn ? '关闭画面字幕' : '显示画面字幕'}
          aria-pressed={areCaptionsOn}
          onClick={choose(props.onToggleCaptions)}
        />
        <Tool
          icon={ListVideo}
          title={isReading ? '字幕读取中…' : listLabel}
          aria-label={isReading ? '字幕读取中' : listLabel}
          disabled={isReading}
          opensSheet={!isReading}
          onClick={choose(props.onOpenSubtitles)}
        />
      </div>
      <Button variant="secondary" size="lg" className="mt-2 w-full" onClick={onClose}>
        取消
      </Button>
    </BottomSheet>
  )
}

interface ToolProps {
  icon: LucideIcon
  isBusy?: boolean
  title: string
  hint?: string
  /** The tool opens a sheet of its own. */
  opensSheet?: boolean
  disabled?: boolean
  'aria-label'?: string
  'aria-pressed'?: boolean
  onClick: () => void
}

/**
 * Props that aren't picked out here, such as `disabled`, the aria attributes and `onClick`, are
 * spread onto the button. A new prop that isn't a valid button attribute must be picked out too,
 * or it ends up in the DOM.
 */
const Tool = ({ icon, isBusy = false, title, hint, opensSheet = false, ...button }: ToolProps) => {
  // The spinner takes the place of the icon but doesn't disable the row: captions can still be
  // switched while subtitles load.
  const Icon = isBusy ? LoaderCircle : icon
  return (
    <button
      type="button"
      className="ui-control flex min-h-row items-center gap-3 rounded-control px-2 text-left hover:bg-fill disabled:text-muted-foreground"
      {...button}
    >
      <Icon size={20} aria-hidden className={isBusy ? 'animate-spin' : undefined} />
      <span className="flex-1">{title}</span>
      {hint && <span className="text-sm text-muted-foreground">{hint}</span>}
      {opensSheet && <ChevronRight size={18} aria-hidden className="text-muted-foreground" />}
    </button>
  )
}
