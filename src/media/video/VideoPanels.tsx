/*
 * Turns the single value `panel` into the open state of the player's sheets and dialogs, and
 * builds the list of further actions. The parent owns `panel`: entries ask for another one through
 * `onOpen`, and closing goes through `onClosePanel`. The only state kept here is the action under
 * way. `privacyDisabled` decides which entries and sheets exist and from which address a download
 * reads.
 */
import { Download, Info, ShieldPlus } from 'lucide-react'
import { useState } from 'react'
import { openFileMessageExternally } from '@/media/files/fileActions'
import { VaultDownloadConfirmDialog } from '@/media/private/VaultDownloadConfirmDialog'
import { SHARE_SHEET_LAYERS, ShareDestinationSheet } from '@/media/share/ShareDestinationSheet'
import { GroupsApi } from '@/services/GroupsApi'
import { useIsMounted } from '@/ui/useIsMounted'
import { MoreActionsSheet } from '../viewer/MoreActionsSheet'
import type { ImageViewerAction } from '../viewer/useMoreActions'
import type { FullscreenVideoPlayerProps } from './FullscreenVideoPlayer'
import type { VideoDescription } from './useVideoDescription'
import type { VideoFacts } from './useVideoPlayback'
import type { VideoSubtitle } from './useVideoSubtitle'
import { downloadVideo } from './videoActions'
import { VideoDescriptionSheet } from './VideoDescriptionSheet'
import { videoDetails, VideoDetailsSheet } from './VideoDetailsSheet'
import { videoDownloadName } from './videoFileNames'
import { VideoSubtitleSheet } from './VideoSubtitleSheet'
import { VideoToolsSheet } from './VideoToolsSheet'

/**
 * "download" is the confirmation before a private video is saved. Other videos download straight
 * from the action list without a panel.
 */
export type VideoPanel = 'more' | 'details' | 'tools' | 'description' | 'subtitles' | 'share' | 'download'

interface VideoPanelsProps extends FullscreenVideoPlayerProps {
  panel: VideoPanel | undefined
  onOpen: (panel: VideoPanel) => void
  onClosePanel: () => void
  playingUrl: string
  seen?: VideoFacts
  currentSec: number
  about: VideoDescription
  subtitle: VideoSubtitle
  onExtract: () => void
  areCaptionsOn: boolean
  onToggleCaptions: () => void
  onPlayFrom: (seconds: number) => void
}

/** All sheets and dialogs of the player. Only one is open at a time. */
export function VideoPanels(props: VideoPanelsProps) {
  const { src, panel, onOpen, onClosePanel, fileId, privacyDisabled = false, about, onPlayFrom } = props
  // Names the action under way. Its entry in the list is disabled meanwhile, and the vault entry
  // also changes its label.
  const [running, setRunning] = useState<'download' | 'vault'>()
  const isShown = useIsMounted()
  // `finally` clears the name after a failure as well, otherwise the entry would stay disabled
  // until the component is mounted again.
  const run = async (name: 'download' | 'vault', act: () => Promise<unknown>) => {
    setRunning(name)
    await act().finally(() => setRunning(undefined))
  }
  // Serves both the action entry and the confirmation dialog. A private video is downloaded from
  // the address that is playing, any other from `src`.
  const download = () =>
    void run('download', () => downloadVideo(privacyDisabled ? props.playingUrl : src, props, privacyDisabled))
  // Shared by the description and the subtitles, so a tap on a time in either closes the sheet and
  // plays from there.
  const seek = (seconds: number) => {
    onClosePanel()
    onPlayFrom(seconds)
  }
  // Despite its name, this returns the `open` and `onClose` props that are spread into a sheet,
  // not a boolean.
  const isOpen = (name: VideoPanel) => ({ open: panel === name, onClose: onClosePanel })
  const { onAddToVault } = props
  // Entries that don't apply are false or undefined here and are filtered out before the sheet
  // gets them. For a private video the vault entry drops out, and the download entry opens the
  // confirmation, whose `onConfirm` then runs `download`.
  const actions: (ImageViewerAction | false | undefined)[] = [
    { key: 'info', label: '视频详情', ariaLabel: '视频详情', icon: Info, onSelect: () => onOpen('details') },
    !privacyDisabled &&
      onAddToVault && {
        key: 'vault',
        label: running === 'vault' ? '加入中…' : '加入隐私空间',
        ariaLabel: '加入隐私空间',
        icon: ShieldPlus,
        disabled: running === 'vault',
        // Closes the player when the video was moved, unless the user has opened another video meanwhile.
        onSelect: () => void run('vault', async () => (await onAddToVault()) && isShown() && props.onClose()),
      },
    {
      key: 'download',
      label: '下载视频',
      ariaLabel: '下载视频',
      icon: Download,
      disabled: running === 'download',
      onSelect: privacyDisabled ? () => onOpen('download') : download,
    },
  ]
  // A private video is never sent to the server for a new description. Its existing description can still be read.
  const hasDescription = Boolean(fileId && (!privacyDisabled || props.initialDescription))
  // Without a `fileId`, just the action list, the details and the download confirmation can
  // appear, because the other sheets work on a stored file. Sharing also requires that the video
  // isn't private. The confirmation and the share sheet get `onClosePanel` as `onOpenChange`, so
  // every change they report closes the panel, whatever its argument.
  return (
    <>
      <MoreActionsSheet
        {...isOpen('more')}
        actions={actions.filter((action) => action !== false && action !== undefined)}
      />
      <VideoDetailsSheet {...isOpen('details')} details={videoDetails(src, props, props.seen)} />
      <VaultDownloadConfirmDialog open={panel === 'download'} onOpenChange={onClosePanel} onConfirm={download} />
      {fileId && (
        <>
          <VideoToolsSheet
            {...isOpen('tools')}
            onOpenDescription={hasDescription ? () => onOpen('description') : undefined}
            areCaptionsOn={props.areCaptionsOn}
            onToggleCaptions={props.onToggleCaptions}
            subtitle={props.subtitle}
            onOpenSubtitles={() => onOpen('subtitles')}
          />
          <VideoDescriptionSheet
            {...isOpen('description')}
            about={about}
            currentSec={props.currentSec}
            onSeek={seek}
            isPrivate={privacyDisabled}
          />
          <VideoSubtitleSheet
            {...isOpen('subtitles')}
            subtitle={props.subtitle}
            onExtract={props.onExtract}
            currentSec={props.currentSec}
            onSeek={seek}
            isPrivate={privacyDisabled}
          />
        </>
      )}
      {fileId && !privacyDisabled && (
        <ShareDestinationSheet
          open={panel === 'share'}
          onOpenChange={onClosePanel}
          title="分享视频"
          description={props.filename}
          onShareToGroup={(groupId) => GroupsApi.sendMessage(groupId, { type: 'video', fileId })}
          onShareExternal={() => openFileMessageExternally(fileId, videoDownloadName(props.filename, src))}
          layerClassName={SHARE_SHEET_LAYERS.viewer}
        />
      )}
    </>
  )
}
