/*
 * Shows the selection in figures and offers buttons for zooming, nudging its ends, previewing it,
 * selecting the whole video and replacing the source. It holds no state of its own: it reads the
 * range, the view and the playing position from the clip object and sends changes back through its
 * functions. The timeline in the middle gets the same object, so both show the same selection.
 */
import { Film, Pause, Play, Scan, ZoomIn, ZoomOut } from 'lucide-react'
import { Button } from '@/ui/form/Button'
import { ClipTimeline } from './ClipTimeline'
import { formatClipTime, shortestView, zoomView } from './clipView'
import type { ClipTrim } from './useClipTrim'

/**
 * Seconds by which one press moves an end of the selection.
 */
const NUDGE = 0.1
/**
 * Tolerance in seconds for comparing the view with its limits. At 59.995 of 60 seconds the view
 * counts as the whole video, so zooming out is disabled.
 */
const CLOSE = 0.01

export function ClipControlsPanel({ clip, onPickSource }: { clip: ClipTrim; onPickSource: () => void }) {
  const { trim, time, isPlaying, moveTo, setView } = clip
  const { duration, range, view } = trim
  // Zooms around the middle of the selection. For a selection from 20 to 30 in a view that shows
  // all 60 seconds, factor 2 halves the span to 30 and starts the view at 12.5, so that second 25
  // keeps its place on the screen.
  const zoom = (factor: number) => setView((now) => zoomView(now, factor, (range.start + range.end) / 2, duration))
  const ends = [
    { label: '起点', end: 'start' },
    { label: '终点', end: 'end' },
  ] as const
  return (
    <section className="grid gap-4 tabular-nums">
      <p className="flex items-baseline justify-between gap-3 text-sm">
        <b className="font-semibold">选区</b>
        <span>
          {formatClipTime(range.start)} → {formatClipTime(range.end)}
          <span className="ml-2 text-muted-foreground">共 {Math.max(0, range.end - range.start).toFixed(1)}s</span>
        </span>
      </p>
      <div className="flex items-center gap-3">
        <Button
          variant="secondary"
          size="icon-sm"
          aria-label="缩小时间线"
          disabled={view.span >= duration - CLOSE}
          onClick={() => zoom(0.5)}
        >
          <ZoomOut size={18} aria-hidden />
        </Button>
        <p className="grow text-center text-xs text-muted-foreground">
          一屏 {view.span.toFixed(1)}s · 全片 {formatClipTime(duration)}
        </p>
        <Button
          variant="secondary"
          size="icon-sm"
          aria-label="放大时间线"
          disabled={view.span <= shortestView(duration) + CLOSE}
          onClick={() => zoom(2)}
        >
          <ZoomIn size={18} aria-hidden />
        </Button>
      </div>
      <ClipTimeline clip={clip} />
      <div className="grid grid-cols-2 gap-3">
        {ends.map(({ label, end }) => (
          <div key={label} role="group" aria-label={label} className="flex items-center gap-2">
            <span className="grow text-sm text-muted-foreground">{label}</span>
            <Button variant="secondary" size="sm" onClick={() => moveTo(end, range[end] - NUDGE)}>
              −0.1s
            </Button>
            <Button variant="secondary" size="sm" onClick={() => moveTo(end, range[end] + NUDGE)}>
              +0.1s
            </Button>
          </div>
        ))}
      </div>
      <p className="text-xs text-balance wrap-anywhere break-keep text-muted-foreground">
        当前 {formatClipTime(time)} / 源视频 {formatClipTime(duration)} · 拖动轨道平移视图 · 双指缩放 · 轻点定位
      </p>
      <div className="grid grid-cols-3 gap-3">
        <Button variant="secondary" onClick={clip.preview}>
          {isPlaying ? <Pause size={16} aria-hidden /> : <Play size={16} aria-hidden />}
          预览选区
        </Button>
        <Button variant="secondary" onClick={clip.chooseAll}>
          <Scan size={16} aria-hidden />
          整段
        </Button>
        <Button variant="secondary" busy={clip.isUploading} onClick={onPickSource}>
          {!clip.isUploading && <Film size={16} aria-hidden />}
          换源
        </Button>
      </div>
    </section>
  )
}
