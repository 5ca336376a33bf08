import type { DriveFolder } from '@/services/driveApi'
import type { VaultFileMeta } from '../files/VaultFileMeta'

/** A file of the private space as the server lists it. Its name and other details are encrypted. */
export interface VaultFile extends VaultFileMeta {
  id: string
  type: 'image' | 'audio' | 'video' | 'file'
  createdAt: string
  privacy?: boolean
  /** The message that contains the file also has text, which is deleted together with the message's last file. */
  hasWords?: boolean
  /** Only valid while the file isn't encrypted. */
  url?: string
  thumbnailUrl?: string | null
  /** The version of the encryption. It is 0 if the file isn't encrypted. */
  encVersion: number
  /** An encryption was started but not confirmed yet. */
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
