import {
  Calendar,
  Captions,
  Ellipsis,
  Headphones,
  LoaderCircle,
  Play,
  RefreshCw,
  Share2,
  Smartphone,
  Volume2,
  VolumeX,
  X,
} from 'lucide-react'
import { useEffect, useEffectEvent, useRef, useState, type ComponentProps } from 'react'
import { createPortal } from 'react-dom'
import { usePageActivity } from '@/core/activity/PageActivity'
import { useScreenOrientationLock } from '@/core/device/useScreenOrientationLock'
import { useBackInterceptor } from '@/core/navigation/useBackInterceptor'
import { corsMediaSource } from '@/core/platform/corsMedia'
import { isNativeApp } from '@/core/platform/platform'
import { formatDateTime } from '@/core/text/dateTexts'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { getPortalRoot } from '@/ui/overlays/portalRoot'
import { useOpenFile } from '../private/useOpenFile'
import { useModalLayer } from '../viewer/useModalLayer'
import { ROUND_BUTTON } from '../viewer/ViewerActionBar'
import { VIEWER_PALETTE } from '../viewer/viewerSheetProps'
import { ossVideoFrameUrl } from './ossVideoFrameUrl'
import { useOfflineMediaUrl } from './useOfflineMediaUrl'
import { usePlayAsAudio } from './usePlayAsAudio'
import { useVideoCaptions } from './useVideoCaptions'
import { useVideoDescription } from './useVideoDescription'
import type { VideoFacts, VideoPlayerHandle } from './useVideoPlayback'
import { useVideoSubtitle } from './useVideoSubtitle'
import type { VideoChapter } from './videoChapters'
import type { VideoFile } from './VideoDetailsSheet'
import { VideoPanels, type VideoPanel } from './VideoPanels'
import { VideoPlayerCore } from './VideoPlayerCore'

export interface FullscreenVideoPlayerProps extends VideoFile {
  src: string
  poster?: string
  /** The parent has to unmount the player. */
  onClose: () => void
  /** Moves the video into the private space. Resolves with false if it was not moved. */
  onAddToVault?: () => Promise<boolean>
  initialDescription?: string
  initialSegments?: readonly VideoChapter[]
  /** The video is in the private space: it can't be shared, and downloading needs a confirmation. */
  privacyDisabled?: boolean
  /** The video belongs to another member of a group, so the server makes no subtitles, description or audio for it. */
  isFromMember?: boolean
  /** Neither the video nor its cover is cached on the device. */
  privacy?: boolean
  autoPlay?: boolean
  startAt?: number
  muted?: boolean
  onToggleMuted?: () => void
  onPositionChange?: (seconds: number) => void
  /** Identifies a video whose `fileId` only becomes known while it plays, so that the player doesn't start again. */
  videoKey?: string
}

const NOT_CACHED = '该视频还没有离线缓存，联网播放一次后即可离线观看'
const WARM_AFTER_MS = 10_000
const CLOSE_PX = 120
/** Places the upper controls below the notch and the offline notice. */
const TOP = 'top-[calc(var(--safe-area-top)+var(--offline-strip-height,0px)+12px)]'

/** The app's only full-screen video player. For another video, a new player is mounted. */
export const FullscreenVideoPlayer = (props: FullscreenVideoPlayerProps) =>
  createPortal(<Player key={props.videoKey ?? props.fileId ?? props.src} {...props} />, getPortalRoot('video-player'))

function Player(props: FullscreenVideoPlayerProps) {
  const { onClose, fileId, privacy, privacyDisabled = false, onPositionChange } = props
  /**
   * The URL that is playing. `props.src` may change while the video plays, because a reloaded list has new temporary
   * URLs. That must not restart the video.
   */
  const [src, setSrc] = useState(props.src)
  const [hasFailed, setFailed] = useState(false)
  const core = useRef<VideoPlayerHandle>(null)
  const [panel, setPanel] = useState<VideoPanel>()
  const [seen, setSeen] = useState<VideoFacts>()
  const [currentSec, setCurrentSec] = useState(0)
  const [isChromeShown, setChromeShown] = useState(true)
  const [isLandscape, setLandscape] = useState(false)
  const [pulled, setPulled] = useState(0)
  useScreenOrientationLock(isLandscape ? 'landscape' : undefined)
  useOpenFile(fileId, { isPrivate: privacyDisabled, onGone: onClose })

  const playingUrl = useOfflineMediaUrl(src, {
    kind: 'video',
    notCachedMessage: NOT_CACHED,
    warmDelayMs: WARM_AFTER_MS,
    privacy,
    fileId,
  })
  const cover = useOfflineMediaUrl(props.poster ?? ossVideoFrameUrl(src, 1, 720), { kind: 'image', privacy })

  const subtitle = useVideoSubtitle(fileId)
  const captions = useVideoCaptions({ subtitle, isPrivate: privacyDisabled, onMissing: () => setPanel('subtitles') })
  const about = useVideoDescription({ ...props, isPrivate: privacyDisabled })
  const audio = usePlayAsAudio({ fileId, currentSec, pause: () => core.current?.pause(), onClose })

  const extract = async () => {
    const made = await subtitle.extract()
    // If the extraction has failed, the captions stay switched on, so that they appear when a later attempt succeeds.
    if (!made?.failed) captions.giveUpIfEmpty(made)
  }
  const openPanel = (next: VideoPanel) => {
    setPanel(next)
    // Both panels show whether there are subtitles, so these are loaded.
    if (next === 'tools' || next === 'subtitles') void subtitle.load()
    if (next === 'description') about.askOnce()
  }
  const closePanel = () => {
    if (panel === 'subtitles') captions.giveUpIfEmpty(subtitle)
    setPanel(undefined)
  }
  const leave = () => {
    if (panel) closePanel()
    else onClose()
  }
  useModalLayer(getPortalRoot('video-player'), leave)
  useBackInterceptor(() => {
    leave()
    return true
  })
  // Main pages stay mounted when the user leaves them. The player has to close, or it would cover the next page.
  const { pageActive, segmentActive } = usePageActivity()
  const isPlaceShown = pageActive && segmentActive
  const closeWithPlace = useEffectEvent(onClose)
  useEffect(() => {
    if (!isPlaceShown) closeWithPlace()
  }, [isPlaceShown])
  useEffect(() => {
    if (!panel) core.current?.showControls()
  }, [panel])
  // Moves the keyboard focus from the page below into the player.
  const room = useRef<HTMLDivElement>(null)
  useEffect(() => room.current?.focus({ preventScroll: true }), [])

  const fail = () => {
    // The URL may have expired. If the parent has a newer one by now, that one is tried.
    if (src !== props.src) return setSrc(props.src)
    setFailed(true)
    setChromeShown(true)
  }

  const more = (
    <RoundAction icon={Ellipsis} aria-label="更多" aria-expanded={panel === 'more'} onClick={() => openPanel('more')} />
  )
  const created = props.createdAt ? formatDateTime(props.createdAt) : ''
  const chrome = cn('absolute transition-opacity duration-300', !isChromeShown && 'pointer-events-none opacity-0')
  return (
    <div
      ref={room}
      tabIndex={-1}
      role="dialog"
      aria-modal="true"
      aria-label={props.filename ?? '视频'}
      data-palette-preview={VIEWER_PALETTE}
      data-preview-glass="on"
      onClick={(event) => event.stopPropagation()}
      style={pulled ? { transform: `translateY(${pulled}px)` } : undefined}
      className="pointer-events-auto fixed inset-0 z-alert bg-black text-white outline-none"
    >
      {hasFailed ? (
        <div className="grid size-full place-content-center justify-items-center gap-4">
          <p role="status">视频播放失败</p>
          {/* The video continues where it has stopped, for example after the connection was lost. */}
          <Button variant="secondary" onClick={() => setFailed(false)}>
            <RefreshCw size={16} aria-hidden />
            重试
          </Button>
          {more}
        </div>
      ) : playingUrl ? (
        <VideoPlayerCore
          key={playingUrl}
          ref={core}
          src={playingUrl}
          source={src}
          poster={cover}
          label={props.filename}
          autoPlay={props.autoPlay ?? true}
          startAt={currentSec || props.startAt}
          muted={props.muted}
          isFullscreen
          hideControls={panel !== undefined}
          chapters={about.markers}
          captions={captions.isOn ? subtitle.segments : undefined}
          onTimeUpdate={(seconds) => {
            setCurrentSec(seconds)
            onPositionChange?.(seconds)
          }}
          onMetadata={setSeen}
          onError={fail}
          onControlsVisibilityChange={setChromeShown}
          onPull={setPulled}
          onPullEnd={(offset) => {
            setPulled(0)
            if (offset > CLOSE_PX) onClose()
          }}
          extraActions={
            <>
              {props.onToggleMuted && (
                <RoundAction
                  icon={props.muted ? VolumeX : Volume2}
                  aria-label={props.muted ? '取消静音' : '静音'}
                  onClick={props.onToggleMuted}
                />
              )}
              {fileId && !privacyDisabled && (
                <RoundAction icon={Share2} aria-label="分享视频" onClick={() => openPanel('share')} />
              )}
              {fileId && !props.isFromMember && (
                <>
                  <RoundAction
                    icon={Captions}
                    aria-label="AI 与字幕"
                    aria-expanded={panel === 'tools'}
                    onClick={() => openPanel('tools')}
                  />
                  <RoundAction
                    icon={audio.isSwitching ? LoaderCircle : Headphones}
                    isBusy={audio.isSwitching}
                    aria-label="用音频播放（可锁屏听）"
                    disabled={audio.isSwitching || privacyDisabled}
                    onClick={audio.playAsAudio}
                  />
                </>
              )}
              {isNativeApp() && (
                <RoundAction
                  icon={Smartphone}
                  aria-label={isLandscape ? '切竖屏' : '切横屏'}
                  aria-pressed={isLandscape}
                  onClick={() => setLandscape(!isLandscape)}
                  className={cn(isLandscape ? 'bg-primary text-primary-foreground' : '[&_svg]:rotate-90')}
                />
              )}
            </>
          }
          trailingActions={more}
        />
      ) : (
        cover && <img {...corsMediaSource(cover)} alt="视频封面" className="size-full object-contain" />
      )}
      {created && (
        <p
          className={cn(
            chrome,
            TOP,
            'left-3 flex h-10 max-w-[70vw] items-center gap-1.5 rounded-full bg-muted/80 px-3.5 text-xs tabular-nums tablet:left-5',
          )}
        >
          <Calendar size={16} aria-hidden />
          {created}
        </p>
      )}
      <button
        type="button"
        aria-label="关闭全屏"
        onClick={onClose}
        className={cn(chrome, TOP, ROUND_BUTTON, 'absolute right-3 tablet:right-5')}
      >
        <X size={20} aria-hidden />
      </button>
      <VideoPanels
        {...props}
        panel={panel}
        onOpen={openPanel}
        onClosePanel={closePanel}
        playingUrl={playingUrl ?? src}
        seen={seen}
        currentSec={currentSec}
        about={about}
        subtitle={subtitle}
        onExtract={() => void extract()}
        areCaptionsOn={captions.isOn}
        onToggleCaptions={captions.toggle}
        onPlayFrom={(seconds) => core.current?.seekTo(seconds)}
      />
    </div>
  )
}

interface RoundActionProps extends ComponentProps<'button'> {
  icon: typeof Play
  isBusy?: boolean
}

const RoundAction = ({ icon: Icon, isBusy = false, className, ...button }: RoundActionProps) => (
  <button
    type="button"
    title={button['aria-label']}
    className={cn(ROUND_BUTTON, 'hover:bg-muted disabled:opacity-50', className)}
    {...button}
  >
    <Icon size={20} aria-hidden className={isBusy ? 'animate-spin' : undefined} />
  </button>
)
