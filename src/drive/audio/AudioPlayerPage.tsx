/*
 * Shows the track requested in the page's query string and then follows whatever the shared player
 * store is playing. `AskedPlayer` waits for that track, or shows a message if it can't be found or
 * loaded, and then hands over to `Player`. `Player` combines swipes, controls, caption, download
 * and the playlist sheet around the store's current track. Since playback lives in the store and
 * not in these components, unmounting the page doesn't stop it.
 */
import { ArrowLeft, ChevronDown, ChevronUp, Download, RefreshCw } from 'lucide-react'
import { useEffect, useState, type ReactNode } from 'react'
import { useSearch } from 'wouter/use-browser-location'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { formatDurationClock } from '@/core/text/dateTexts'
import { isFadingOut, useAudioPlayerStore, type AudioTrack } from '@/media/audio/useAudioPlayerStore'
import { VaultDownloadConfirmDialog } from '@/media/private/VaultDownloadConfirmDialog'
import { SeekHint } from '@/media/video/VideoPlayerCore'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { DesktopPageHeader } from '@/ui/page/DesktopPageHeader'
import { StateNotice } from '@/ui/page/EmptyState'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { FailureIcon } from '@/ui/page/LoadFailed'
import { MobilePageHeader } from '@/ui/page/MobilePageHeader'
import { PageLayout } from '@/ui/page/PageLayout'
import { Spinner } from '@/ui/page/Spinner'
import { AudioControls } from './AudioControls'
import { AudioQueueSheet } from './AudioQueueSheet'
import { AudioSpectrum } from './AudioSpectrum'
import { AudioTrackInfo } from './AudioTrackInfo'
import { downloadTrack } from './downloadTrack'
import { useAskedTrack } from './useAskedTrack'
import { useSwipes } from './useSwipes'
import { useTrackCaption } from './useTrackCaption'

const HINT_MS = 4_000

/**
 * Shared by both page headers and by the button of messages that offer no retry.
 */
const goBack = () => navigateBack(appRouter)

/** The app's audio player as a full page. Playback continues when the user leaves it. */
export function AudioPlayerPage() {
  const search = useSearch()
  useMiniPlayerSuppression()
  const [attempt, setAttempt] = useState(0)
  // A new query string or a retry changes the key and remounts the whole subtree. This discards
  // `hasArrived` and the state of `useAskedTrack`, so the request starts from the beginning.
  return <AskedPlayer key={`${attempt} ${search}`} search={search} onRetry={() => setAttempt(attempt + 1)} />
}

/** If playback is paused when the user leaves the page, the floating mini player isn't shown. */
function useMiniPlayerSuppression(): void {
  // The work is in the cleanup function, and the empty dependency list makes it run when the page
  // unmounts rather than on each change of playback.
  useEffect(
    () => () => {
      // Read from the store at the moment of leaving. Values captured when the effect was set up
      // would date from the first render.
      const { current, isPlaying, setFloatingSuppressed } = useAudioPlayerStore.getState()
      // A fade-out counts as paused, although `isPlaying` may still be true while the sound dies
      // away.
      if (current && (!isPlaying || isFadingOut())) setFloatingSuppressed(true)
    },
    [],
  )
}

function AskedPlayer({ search, onRetry }: { search: string; onRetry: () => void }) {
  const { trackId, failure, reason, isListLoading } = useAskedTrack(search)
  const current = useAudioPlayerStore((store) => store.current)
  const isLoading = useAudioPlayerStore((store) => store.loading)
  const isOnline = useOnlineStatus()
  /** True once the player has the requested track. From then on the page shows whatever is playing. */
  const [hasArrived, setArrived] = useState(false)
  // Setting state during render makes React render again at once, before the browser paints. The
  // condition on `hasArrived` prevents a loop, and nothing sets it back to false, so a later track
  // change doesn't bring the first loading screen back.
  if (!hasArrived && trackId && current?.id === trackId) setArrived(true)

  // A retry is offered just for this kind of failure and while online. The same failure offline
  // falls through to the next line, which explains that the audio isn't cached.
  if (failure === 'unread' && isOnline) return <Message text="音频加载失败" reason={reason} onRetry={onRetry} />
  if (failure) return <Message text={isOnline ? '音频不存在或已删除' : NOT_CACHED} />
  // `isLoading` counts here until the requested track has arrived. After that, loading the next
  // track keeps the player on screen.
  if (!hasArrived && (!trackId || isLoading))
    return (
      <Frame>
        <div className="m-auto flex items-center gap-2 text-sm text-muted-foreground">
          <Spinner />
          加载中...
        </div>
      </Frame>
    )
  if (!current?.url) return <Message text={isOnline ? '音频加载失败' : NOT_CACHED} />
  return <Player track={current} isListLoading={isListLoading} />
}

/**
 * A constant declared below its first use works here because the components read it when they
 * render, after the module has been evaluated.
 */
const NOT_CACHED = '该音频还没有离线缓存，联网后可播放'

function Player({ track, isListLoading }: { track: AudioTrack; isListLoading: boolean }) {
  const {
    duration: known,
    currentTime,
    isPlaying,
    hasFailed,
    playlist,
    playlistIndex,
    ...player
  } = useAudioPlayerStore()
  const isOnline = useOnlineStatus()
  // One state for both overlays, so the playlist and the download confirmation can't be open
  // together.
  const [sheet, setSheet] = useState<'list' | 'download'>()
  // Direction of the last swipe that hasn't yet led to a new track: 1 for next, -1 for previous.
  const [swipe, setSwipe] = useState<1 | -1>()
  /** The current track, and whether the user reached it by swiping to the next one. */
  const [arrival, setArrival] = useState({ id: track.id, isNext: false })
  // Runs in the render in which a new track id appears. After a swipe to the next track, `swipe`
  // is 1 and `isNext` becomes true. It's then cleared, so if the following track starts by itself,
  // `isNext` is false again.
  if (arrival.id !== track.id) {
    setArrival({ id: track.id, isNext: swipe === 1 })
    setSwipe(undefined)
  }
  // Uses the player's own duration first. Until that is known, the length stored with the track is
  // used, and 0 stands for unknown.
  const duration = known || track.duration || 0
  // Switching needs a second track and a current position in the playlist. A negative index means
  // that the current track isn't in it.
  const canSwitch = playlist.length > 1 && playlistIndex >= 0
  const { bodyRef, seek, offset } = useSwipes({
    length: duration,
    position: currentTime,
    canSwitch,
    onSeek: player.seek,
    // The direction is recorded before the player switches, because the check on `arrival` reads
    // it as soon as the new track id arrives.
    onSwitch: (to) => {
      setSwipe(to)
      if (to === 1) player.playNext()
      else player.playPrev()
    },
  })
  const caption = useTrackCaption(track, currentTime)
  const download = () => void downloadTrack(track)
  const closeSheet = () => setSheet(undefined)
  // A track with `resolveUrl` asks for confirmation before it's downloaded, and other tracks
  // download at once. `downloadTrack` runs from the dialog's confirm button in the first case.
  return (
    <Frame onDownload={track.resolveUrl ? () => setSheet('download') : download}>
      <div
        ref={bodyRef}
        className="relative mx-auto flex min-h-0 w-full max-w-xl grow touch-none flex-col px-gutter pt-2 pb-[calc(var(--safe-area-bottom)+1.25rem)] tablet:py-6"
      >
        {seek && <SeekHint {...seek} write={formatDurationClock} />}
        <AudioSpectrum isPlaying={isPlaying} />
        <AudioTrackInfo track={track} duration={duration} caption={caption} offset={offset} isNext={arrival.isNext} />
        {hasFailed ? (
          <p role="status" className={cn(HINT_LINE, 'text-foreground')}>
            {isOnline ? '音频加载失败' : NOT_CACHED}
          </p>
        ) : (
          <SwipeHint key={`${canSwitch} ${playlistIndex}`} isOffered={canSwitch} />
        )}
        <AudioControls duration={duration} scrubTime={seek?.to} onOpenList={() => setSheet('list')} />
      </div>
      <AudioQueueSheet open={sheet === 'list'} onClose={closeSheet} isLoading={isListLoading} />
      <VaultDownloadConfirmDialog open={sheet === 'download'} onOpenChange={closeSheet} onConfirm={download} />
    </Frame>
  )
}

const HINT_LINE = 'mt-auto flex h-6 items-center justify-center gap-1.5 text-xs text-muted-foreground'

/** Hint for touch screens. It fades out but keeps its space, so the buttons don't move. */
function SwipeHint({ isOffered }: { isOffered: boolean }) {
  const [isOver, setOver] = useState(false)
  // The timer runs once per mount. `Player` keys this component by `canSwitch` and the playlist
  // index, so moving to another track mounts it again and shows the hint for another 4 seconds.
  useEffect(() => {
    const timer = setTimeout(() => setOver(true), HINT_MS)
    return () => clearTimeout(timer)
  }, [])
  return (
    <p
      className={cn(
        HINT_LINE,
        'transition-opacity duration-base not-any-pointer-coarse:invisible',
        (isOver || !isOffered) && 'invisible opacity-0',
      )}
    >
      <ChevronUp size={14} aria-hidden />
      上下滑动切换音频 · 左右滑动调进度
      <ChevronDown size={14} aria-hidden />
    </p>
  )
}

/**
 * Passing `onRetry` decides which button appears: retry if it's given, otherwise back. An empty
 * `reason` is treated like a missing one.
 */
const Message = ({ text, reason, onRetry }: { text: string; reason?: string; onRetry?: () => void }) => (
  <Frame>
    <StateNotice mark={<FailureIcon />} title={text} text={reason || undefined} className="m-auto">
      {onRetry ? (
        <Button variant="secondary" onClick={onRetry}>
          <RefreshCw size={16} aria-hidden />
          重试
        </Button>
      ) : (
        <Button variant="secondary" onClick={goBack}>
          <ArrowLeft size={16} aria-hidden />
          返回
        </Button>
      )}
    </StateNotice>
  </Frame>
)

/**
 * Without `onDownload`, both headers leave out the download button, as on the loading and message
 * screens.
 */
const Frame = ({ onDownload, children }: { onDownload?: () => void; children: ReactNode }) => (
  <PageLayout
    fullHeight
    header={
      <>
        <MobilePageHeader
          sticky
          title="音频"
          onBack={goBack}
          rightContent={
            onDownload && (
              <HeaderIconButton ariaLabel="下载音频" onClick={onDownload} className="mr-2 rounded-full bg-fill">
                <Download />
              </HeaderIconButton>
            )
          }
        />
        <DesktopPageHeader
          sticky
          title="音频"
          titleAlign="start"
          onBack={goBack}
          className="mx-auto w-full max-w-xl"
          actions={
            onDownload && (
              <Button variant="secondary" size="sm" aria-label="下载音频" onClick={onDownload} className="mr-2">
                <Download size={16} aria-hidden />
                下载
              </Button>
            )
          }
        />
      </>
    }
  >
    {children}
  </PageLayout>
)
