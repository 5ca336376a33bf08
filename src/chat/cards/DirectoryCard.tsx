/*
 * Shows a folder's name with its counts and size, or a notice that it was deleted. `ChatCard`
 * leaves the deleted state of this type to the component, so the shell is not told about it.
 */
import { Folder, FolderX } from 'lucide-react'
import { formatFileSize } from '@/core/text/formatFileSize'
import type { ChatCardProps } from './ChatCard'
import { IconTile } from './content/IconTile'
import { MessageCardShell } from './MessageCardShell'

/** A folder that went into the drive. */
export function DirectoryCard({ card, inChat }: ChatCardProps) {
  // The values are untyped here, so each is checked or converted before it is shown.
  const { name, folderCount, fileCount, totalSize, deleted } = card as Partial<Record<string, unknown>>
  // A missing or zero folder count becomes `false` and is filtered out below, while a missing file
  // count is shown as 0.
  const counts = [
    Number(folderCount) > 0 && `${Number(folderCount)} 个文件夹`,
    `${Number(fileCount) || 0} 个文件`,
    formatFileSize(Number(totalSize)),
  ]
  const isDeleted = deleted === true
  return (
    <MessageCardShell inChat={inChat} className="flex items-center gap-3">
      <IconTile icon={isDeleted ? FolderX : Folder} />
      <span className="min-w-0">
        <span className="block truncate">
          {isDeleted ? '文件夹已删除' : typeof name === 'string' ? name : '文件夹'}
        </span>
        <span className="block text-xs text-muted-foreground tabular-nums">
          {isDeleted ? '该文件夹已移入回收站' : counts.filter(Boolean).join(' · ')}
        </span>
      </span>
    </MessageCardShell>
  )
}
