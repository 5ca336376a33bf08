import { Image, Music, Video, type LucideIcon } from 'lucide-react'
import type { ComponentType } from 'react'
import { AudioTab } from './AudioTab'
import { ImageTab } from './ImageTab'
import type { DriveTabProps } from './MediaTab'
import { VideoTab } from './VideoTab'

export type DriveTabKey = 'images' | 'audios' | 'videos'

interface DriveTab {
  key: DriveTabKey
  label: string
  icon: LucideIcon
  Tab: ComponentType<DriveTabProps>
}

/** In the order shown. */
export const DRIVE_TABS: readonly DriveTab[] = [
  { key: 'images', label: '图片', icon: Image, Tab: ImageTab },
  { key: 'audios', label: '音频', icon: Music, Tab: AudioTab },
  { key: 'videos', label: '视频', icon: Video, Tab: VideoTab },
]

export const DEFAULT_DRIVE_TAB: DriveTabKey = 'images'
