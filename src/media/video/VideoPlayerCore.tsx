/*
 * Puts a video element, its overlays and its controls on one stage. `useVideoPlayback` holds the
 * playback state, which feeds the gestures, the caption and the control bar, and user input goes
 * back to it through `toggle`, `seek` and `setControlsOn`. Dragging on the progress bar sets
 * `scrubTime`, which changes the time shown but not the position of the video until the drag ends.
 * The tap handlers share `lastTap`, so that quick taps on the picture and on the central button
 * aren't counted twice.
 */
import { FastForward, Maximize, Pause, Play, Rewind } from 'lucide-react'
import { useEffect, useEffectEvent, useImperativeHandle, useRef, useState, type ReactNode, type Ref } from 'react'
import { corsMediaSource } from '@/core/platform/corsMedia'
import type { SubtitleCue } from '@/services/AiApi'
import { cn } from '@/ui/cn'
import { Spinner } from '@/ui/page/Spinner'
import { useCorsSource } from '../useCorsSource'
import { ROUND_BUTTON } from '../viewer/ViewerActionBar'
import { subtitleTextAt } from './subtitleTextAt'
import { useStageGestures } from './useStageGestures'
import { useVideoPlayback, type VideoPlaybackOptions, type VideoPlayerHandle } from './useVideoPlayback'
import type { VideoChapter } from './videoChapters'
import { VideoProgressBar } from './VideoProgressBar'
import { formatMediaClock } from './videoTexts'

/**
 * `retryWithoutCors` is left out because the component gets it from `useCorsSource` and passes it
 * to the playback itself.
 */
interface VideoPlayerCoreProps extends Omit<VideoPlaybackOptions, 'retryWithoutCors'> {
  ref?: Ref<VideoPlayerHandle>
  src: string
  /** The video's URL in the object store, if `src` is a copy on this device. */
  source?: string
  poster?: string
  label?: string
  muted?: boolean
  isFullscreen?: boolean
  /** Hides the controls while a panel is open. */
  hideControls?: boolean
  chapters?: readonly VideoChapter[]
  captions?: readonly SubtitleCue[]
  extraActions?: ReactNode
  trailingActions?: ReactNode
  onRequestFullscreen?: () => void
  onControlsVisibilityChange?: (visible: boolean) => void
  /** The user pulls the full-screen player down by `offset` pixels. */
  onPull?: (offset: number) => void
  onPullEnd?: (offset: number) => void
}

/**
 * Two taps closer together than this belong together: on the picture they toggle playback, and
 * around the central button the second is ignored.
 */
const DOUBLE_TAP_MS = 300
/**
 * One shared empty list, so that missing captions or chapters keep the same identity from render
 * to render.
 */
const NONE: readonly never[] = []

/** A video with its controls, within a page or in full screen. */
export function VideoPlayerCore(props: VideoPlayerCoreProps) {
  const { ref, src, isFullscreen = false, hideControls = false, captions = NONE, onControlsVisibilityChange } = props
  const stage = useRef<HTMLDivElement>(null)
  const { source, retryWithoutCors } = useCorsSource(src)
  const playback = useVideoPlayback({ ...props, retryWithoutCors })
  const { element, isPlaying, isWaiting, duration, currentTime, toggle } = playback
  // Undefined means that nobody is dragging on the progress bar. 0 is a real time, the start of
  // the video.
  const [scrubTime, setScrubTime] = useState<number>()
  // Comes after `useVideoPlayback` because the gestures act on its result. They are on in full
  // screen only, so within a page a drag is left to the page.
  const gestures = useStageGestures({ ...props, isOn: isFullscreen, stage, playback })
  // Without a dependency list the handle is set again after each render, so the parent's ref
  // follows the current `playback.handle`.
  useImperativeHandle(ref, () => playback.handle)

  // `hideControls` covers the playback's own setting without changing it. When the panel closes,
  // the controls are again as `areControlsOn` says.
  const areControlsShown = playback.areControlsOn && !hideControls
  // The effect event reads the latest callback, so the effect can depend on the visibility alone.
  // A parent that passes a new function on each render doesn't cause another report.
  const reportControls = useEffectEvent((shown: boolean) => onControlsVisibilityChange?.(shown))
  useEffect(() => reportControls(areControlsShown), [areControlsShown])
  // Space is off while a panel hides the controls, so that a key pressed there doesn't start or
  // pause the video.
  useSpaceKey(isFullscreen && !hideControls, toggle)

  // `at` is the time of the last tap that counted, and 0 means that the next tap starts afresh.
  // `isButton` tells whether that tap was on the central button.
  const lastTap = useRef({ at: 0, isButton: false })
  // A single tap flips the controls at once, without waiting for a possible second one. With taps
  // at 1000 and 1200 ms, the first flips the controls and the second toggles playback and resets
  // `at` to 0, so a third at 1350 ms counts as a first again. `takeTap` comes before everything
  // else: when it returns false, the tap changes nothing, not even `lastTap`.
  const tapPicture = () => {
    if (!gestures.takeTap()) return
    const { at, isButton } = lastTap.current
    const isSecond = Date.now() - at < DOUBLE_TAP_MS
    // The central button disappears once the video plays, so the second half of a double tap on it
    // lands on the picture. It is dropped here, otherwise it would flip the controls.
    if (isSecond && isButton) return
    lastTap.current = { at: isSecond ? 0 : Date.now(), isButton: false }
    if (isSecond) toggle()
    else playback.setControlsOn(!playback.areControlsOn)
  }
  // A quick second tap is ignored, otherwise a double tap on the button would start the video and
  // pause it again.
  const tapButton = () => {
    if (Date.now() - lastTap.current.at < DOUBLE_TAP_MS) return
    lastTap.current = { at: Date.now(), isButton: true }
    toggle()
  }

  // Looked up by the playing position, not by `shownTime`, so during a drag the caption still
  // matches the picture.
  const caption = subtitleTextAt(currentTime, captions)
  // The progress bar goes before a drag on the picture, and both go before the playing position.
  // With playback at 12 s and the finger on the bar at 40 s, 40 is shown. `??` keeps a target of
  // 0, which `||` would skip.
  const shownTime = scrubTime ?? gestures.seek?.to ?? currentTime
  // The spinner, the hints and the caption take no pointer events, so a tap on them reaches the
  // picture below. The central button does take them and has its own handler.
  return (
    <div
      ref={stage}
      onContextMenu={isFullscreen ? (event) => event.preventDefault() : undefined}
      className="relative size-full overflow-hidden bg-black text-white select-none"
    >
      <video
        ref={element}
        {...source}
        poster={props.poster && corsMediaSource(props.poster).src}
        aria-label={props.label ?? '视频'}
        muted={props.muted}
        autoPlay={props.autoPlay}
        playsInline
        preload="metadata"
        onClick={tapPicture}
        className="size-full object-contain"
        {...playback.events}
      />
      {isWaiting && (
        // The spinner appears after a delay, so a short wait shows nothing.
        <Spinner className="pointer-events-none absolute inset-0 m-auto size-8 animate-[fade-in_.2s_.4s_both]" />
      )}
      {!isPlaying && !isWaiting && !hideControls && (
        <button
          type="button"
          aria-label="播放"
          onClick={tapButton}
          className="absolute inset-0 m-auto grid size-14 place-items-center rounded-full bg-black/50"
        >
          <Play size={24} fill="currentColor" aria-hidden />
        </button>
      )}
      {gestures.isBoosting && (
        <p
          role="status"
          className="pointer-events-none absolute top-[calc(var(--safe-area-top)+64px)] left-1/2 -translate-x-1/2 rounded-full bg-black/60 px-3.5 py-1 text-sm"
        >
          2× 倍速播放中
        </p>
      )}
      {gestures.seek && <SeekHint {...gestures.seek} write={formatMediaClock} />}
      {caption && (
        <p
          className={cn(
            'pointer-events-none absolute left-1/2 w-max max-w-[calc(100%-3rem)] -translate-x-1/2 rounded-inner bg-black/60 px-3 py-1 text-center text-[0.9375rem]/6 text-balance whitespace-pre-line transition-[bottom] duration-base',
            captionPlace(isFullscreen, areControlsShown),
          )}
        >
          {caption}
        </p>
      )}
      <ControlBar
        {...props}
        isShown={areControlsShown}
        isPlaying={isPlaying}
        onToggle={toggle}
        shownTime={shownTime}
        duration={duration}
        bar={
          <VideoProgressBar
            source={props.source ?? src}
            duration={duration}
            shownTime={shownTime}
            chapters={props.chapters ?? NONE}
            onScrub={setScrubTime}
            onSeek={playback.seek}
          />
        }
      />
    </div>
  )
}

/**
 * Lifts the caption above the control bar while that is visible: in full screen from 24 to 160
 * pixels above the safe area. The class names are written out in full because Tailwind finds them
 * by scanning the source text.
 */
function captionPlace(isFullscreen: boolean, isAboveControls: boolean): string {
  if (!isFullscreen) return isAboveControls ? 'bottom-16' : 'bottom-3'
  return isAboveControls
    ? 'bottom-[calc(var(--safe-area-bottom)+160px)]'
    : 'bottom-[calc(var(--safe-area-bottom)+24px)]'
}

/**
 * Listens on the window, so the key works wherever the focus is, except in text fields and
 * selects. Combinations with Ctrl, Meta or Alt are left to the browser.
 */
function useSpaceKey(isOn: boolean, toggle: () => void): void {
  const press = useEffectEvent((event: KeyboardEvent) => {
    // `closest` also finds an editable element around the target. The `instanceof` check is needed
    // because the target of an event can be the window or the document, which have no `closest`.
    const isTyped =
      event.target instanceof Element && event.target.closest('input, textarea, select, [contenteditable]')
    if (event.key !== ' ' || event.ctrlKey || event.metaKey || event.altKey || isTyped) return
    // Keeps the browser from scrolling the page, its default for the space key.
    event.preventDefault()
    toggle()
  })
  // Depends on `isOn` alone: `press` is an effect event and calls the latest `toggle`, so a new
  // function doesn't attach the listener again.
  useEffect(() => {
    if (!isOn) return
    const listen = (event: KeyboardEvent) => press(event)
    window.addEventListener('keydown', listen)
    return () => window.removeEventListener('keydown', listen)
  }, [isOn])
}

/**
 * Both times are in seconds, and `write` turns them into text.
 */
interface SeekHintProps {
  from: number
  to: number
  write: (seconds: number) => string
}

/** Shows the time to which a horizontal drag leads, in the middle of the player. */
export function SeekHint({ from, to, write }: SeekHintProps) {
  // From 90 to 60 s this gives the rewind icon, the text for 60 and "-" with the text for 30.
  // Equal times count as forward.
  const Icon = to < from ? Rewind : FastForward
  return (
    <p
      role="status"
      className="pointer-events-none absolute inset-0 z-float m-auto grid h-fit w-fit min-w-32 content-start justify-items-center gap-1 rounded-card bg-black/70 px-5 py-3 text-white tabular-nums"
    >
      <Icon size={20} fill="currentColor" aria-hidden />
      <span className="text-2xl font-semibold">{write(to)}</span>
      <span className="text-xs">
        {to < from ? '-' : '+'}
        {write(Math.abs(to - from))}
      </span>
    </p>
  )
}

/**
 * `VideoPlayerCore` spreads all its props into the bar. The picked ones are those it reads.
 */
interface ControlBarProps extends Pick<
  VideoPlayerCoreProps,
  'isFullscreen' | 'extraActions' | 'trailingActions' | 'onRequestFullscreen'
> {
  isShown: boolean
  isPlaying: boolean
  onToggle: () => void
  shownTime: number
  duration: number
  bar: ReactNode
}

/** The controls at the bottom. Touches on elements with `data-video-controls` don't start the gestures of the video. */
function ControlBar({
  isFullscreen,
  isShown,
  isPlaying,
  onToggle,
  shownTime,
  duration,
  bar,
  ...props
}: ControlBarProps) {
  const Icon = isPlaying ? Pause : Play
  // Shared by both layouts. The label and the icon name what a tap will do, not the present state.
  // `as const` keeps the type at "button", since a plain string wouldn't fit the attribute.
  const playButton = { type: 'button' as const, 'aria-label': isPlaying ? '暂停' : '播放', onClick: onToggle }
  // A hidden bar stays mounted, so it can fade and the progress bar keeps its state. `invisible`
  // also takes its buttons out of the tab order, which opacity alone wouldn't do.
  const look = cn(
    'absolute inset-x-0 bottom-0 bg-linear-to-t from-black/70 transition-opacity duration-base',
    !isShown && 'pointer-events-none invisible opacity-0',
  )
  // The layout within a page is a single row. It has the button for full screen but no place for
  // `trailingActions`, which appear in the full-screen layout below.
  if (!isFullscreen)
    return (
      <div data-video-controls className={cn(look, 'flex items-center gap-2.5 px-2.5 pt-6 pb-2 text-xs tabular-nums')}>
        <button {...playButton} className={INLINE_BUTTON}>
          <Icon size={18} fill="currentColor" aria-hidden />
        </button>
        {formatMediaClock(shownTime)}
        {bar}
        {formatMediaClock(duration)}
        {props.extraActions}
        {props.onRequestFullscreen && (
          <button type="button" aria-label="全屏播放" onClick={props.onRequestFullscreen} className={INLINE_BUTTON}>
            <Maximize size={18} aria-hidden />
          </button>
        )}
      </div>
    )
  return (
    <div data-video-controls className={cn(look, 'px-gutter pt-16 pb-[calc(var(--safe-area-bottom)+40px)]')}>
      <div className="mx-auto max-w-3xl">
        <div className="flex items-center gap-3 text-xs tabular-nums">
          {formatMediaClock(shownTime)}
          {bar}
          {formatMediaClock(duration)}
        </div>
        <div className="grid grid-cols-[1fr_auto_1fr] items-center pt-3">
          <button {...playButton} className={ROUND_BUTTON}>
            <Icon size={20} fill="currentColor" aria-hidden />
          </button>
          <div className="flex gap-4 in-data-[font-scale=xlarge]:gap-1.5">{props.extraActions}</div>
          <div className="flex justify-end">{props.trailingActions}</div>
        </div>
      </div>
    </div>
  )
}

/** A small button with a larger touch area. */
export const INLINE_BUTTON = 'relative grid size-7 shrink-0 place-items-center after:absolute after:-inset-2'
