import { Folder } from 'lucide-react'
import type { DriveFolder } from '@/services/driveApi'
import { DriveGridCard } from '../files/DriveGrid'
import { DriveItemRow } from '../files/DriveItemRow'
import { shortDate } from '../files/fileTexts'

/** Folders and files share one list, so the ids of folders get a prefix. */
export const folderEntryId = (id: string): string => `folder:${id}`

export const formatFolderCounts = ({ folderCount = 0, fileCount }: DriveFolder): string =>
  [folderCount > 0 && `${folderCount} 个文件夹`, fileCount > 0 && `${fileCount} 个文件`].filter(Boolean).join(' · ') ||
  '空文件夹'

interface DriveFolderProps {
  folder: DriveFolder
  onOpen: () => void
}

const FolderIcon = ({ size }: { size: number }) => (
  <Folder
    aria-hidden
    style={{ width: size, height: size }}
    className="fill-(--fill-hover) stroke-[1.25] text-foreground"
  />
)

export const DriveFolderCard = ({ folder, onOpen }: DriveFolderProps) => (
  <DriveGridCard
    id={folderEntryId(folder.id)}
    choice="alone"
    name={folder.name}
    meta={formatFolderCounts(folder)}
    onOpen={onOpen}
    picture={<FolderIcon size={32} />}
  />
)

export const DriveFolderRow = ({ folder, onOpen }: DriveFolderProps) => (
  <DriveItemRow
    id={folderEntryId(folder.id)}
    choice="alone"
    name={folder.name}
    meta={`${shortDate(folder.createdAt)} · ${formatFolderCounts(folder)}`}
    onOpen={onOpen}
    picture={<FolderIcon size={22} />}
  />
)
