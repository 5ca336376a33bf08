import { useState, type ReactNode } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { FullscreenVideoPlayer } from '@/media/video/FullscreenVideoPlayer'
import { toPlayerProps } from '@/media/video/toPlayerProps'
import type { DriveItem } from '@/services/driveApi'
import type { DriveSpace } from '../files/DriveSpace'
import { useFileAddress } from './useFileAddress'

interface VideoOpener {
  play: (item: DriveItem) => Promise<void>
  /** Must be rendered by the caller. */
  player: ReactNode
  closeIfGone: (ids: readonly string[]) => void
}

/**
 * Plays a video of the drive on top of the page. `onGone` is called if the user moves the video into the private space
 * from the player.
 */
export function useVideoOpener(space: DriveSpace, onGone?: (ids: readonly string[]) => void): VideoOpener {
  const [playing, setPlaying] = useState<{ item: DriveItem; url: string }>()
  const addressOf = useFileAddress(space)
  const play = async (item: DriveItem) => {
    try {
      const url = await addressOf(item)
      if (url !== undefined) setPlaying({ item, url })
    } catch (failure) {
      appLogger.error('[Drive-Video] 解密隐私视频失败', { fileId: item.id, error: failureText(failure) })
    }
  }
  // Closes the player if it shows one of the removed videos. If the user has opened another video meanwhile, that one
  // stays open.
  const closeIfGone = (ids: readonly string[]) =>
    setPlaying((now) => (now && ids.includes(now.item.id) ? undefined : now))
  const { switchPrivacy, isPrivate } = space
  const moveIn = async (item: DriveItem) => {
    const moved = (await switchPrivacy?.([item])) ?? []
    onGone?.(moved)
    closeIfGone(moved)
    return moved.length > 0
  }
  const player = playing && (
    <FullscreenVideoPlayer
      {...toPlayerProps(playing.item)}
      src={playing.url}
      poster={playing.item.thumbnailUrl ?? undefined}
      privacy={isPrivate}
      privacyDisabled={isPrivate}
      onClose={() => setPlaying(undefined)}
      onAddToVault={switchPrivacy && !isPrivate ? () => moveIn(playing.item) : undefined}
    />
  )
  return { play, player, closeIfGone }
}
