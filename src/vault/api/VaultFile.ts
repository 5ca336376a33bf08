import type { DriveFolder } from '@/services/driveApi'
import type { VaultFileMeta } from '../files/VaultFileMeta'

/** A file of the private space as the server lists it. What it is called and shows, only the device can read. */
export interface VaultFile extends VaultFileMeta {
  id: string
  type: 'image' | 'audio' | 'video' | 'file'
  createdAt: string
  privacy?: boolean
  /** A message that shows it says something too. */
  hasWords?: boolean
  /** Mean something only while the file is stored in the clear. */
  url?: string
  thumbnailUrl?: string | null
  /** 0 while it is stored in the clear. */
  encVersion: number
  /** An encryption was begun and not yet confirmed. */
  encPending?: boolean
  encFileKey?: string
  encHeader?: string
  encMeta?: string
  encThumbKey?: string
  encThumbHeader?: string
  livePhotoVideo?: VaultFile | null
}

export interface VaultFileListPage {
  files: VaultFile[]
  total: number
  page: number
  totalPages: number
}

export interface VaultFolderListing {
  parentId: string | null
  folders: DriveFolder[]
  breadcrumb: { id: string; name: string; encrypted?: boolean }[]
}
