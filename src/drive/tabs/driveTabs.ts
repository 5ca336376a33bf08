import { File, Globe, Image, Layers, Music, Video, type LucideIcon } from 'lucide-react'
import type { ComponentType } from 'react'
import { AllTab } from './AllTab'
import { AudioTab } from './AudioTab'
import { FileTab } from './FileTab'
import { ImageTab } from './ImageTab'
import type { DriveTabProps } from './MediaTab'
import { VideoTab } from './VideoTab'
import { WebPageTab } from './WebPageTab'

export type DriveTabKey = 'all' | 'images' | 'audios' | 'videos' | 'files' | 'webpages'

export interface DriveTab {
  key: DriveTabKey
  label: string
  icon: LucideIcon
  Tab: ComponentType<DriveTabProps>
}

/** In the displayed order. */
export const DRIVE_TABS: readonly DriveTab[] = [
  { key: 'all', label: '全部', icon: Layers, Tab: AllTab },
  { key: 'images', label: '图片', icon: Image, Tab: ImageTab },
  { key: 'audios', label: '音频', icon: Music, Tab: AudioTab },
  { key: 'videos', label: '视频', icon: Video, Tab: VideoTab },
  { key: 'files', label: '文档', icon: File, Tab: FileTab },
  { key: 'webpages', label: '网页', icon: Globe, Tab: WebPageTab },
]

export const DEFAULT_DRIVE_TAB: DriveTabKey = 'all'

export const isDriveTabKey = (key: string | null): key is DriveTabKey => DRIVE_TABS.some((tab) => tab.key === key)
