/*
 * Shows an uploaded folder as a card in a chat message and opens its content in a sheet on a
 * click. The card switches for good to its deleted form when the sheet reports through `onGone`
 * that the folder no longer exists.
 */
import { ChevronRight, Folder, FolderX } from 'lucide-react'
import { useState } from 'react'
import { CardHead } from '@/chat/cards/CardParts'
import type { ChatCardProps } from '@/chat/cards/ChatCard'
import { IconTile } from '@/chat/cards/content/IconTile'
import { MessageCardShell } from '@/chat/cards/MessageCardShell'
import { formatFileSize } from '@/core/text/formatFileSize'
import { lazySheet } from '@/ui/overlays/lazySheet'

/**
 * Loaded through a dynamic import, so a chat with such cards doesn't need the code of the drive
 * browser until a card is opened.
 */
const DriveFolderSheet = lazySheet(async () => (await import('./DriveFolderSheet')).DriveFolderSheet)

interface DriveDirectory {
  id: string
  name: string
  fileCount: number
  folderCount: number
  totalSize: number
}

/** The card of a folder that was uploaded to the drive. */
export function DirectoryCard({ card, inChat }: ChatCardProps<DriveDirectory>) {
  const { id, name, fileCount, folderCount, totalSize } = card
  const [isOpen, setOpen] = useState(false)
  const [isGone, setGone] = useState(false)
  // Either sign is enough: `isGone` is known only to this mounted card, while `card.deleted` comes
  // with the card's data and also holds after a remount.
  if (isGone || card.deleted === true)
    return (
      <MessageCardShell inChat={inChat} className="text-muted-foreground">
        <CardHead icon={<IconTile icon={FolderX} />} title="文件夹已删除" line="该文件夹已移入回收站" />
      </MessageCardShell>
    )
  // Missing numbers count as 0, so a card with only `folderCount: 1` starts with "1 个文件夹 · 0 个文件".
  const counts = [`${folderCount || 0} 个文件夹`, `${fileCount || 0} 个文件`, formatFileSize(totalSize || 0)]
  return (
    <>
      <MessageCardShell inChat={inChat} onClick={() => setOpen(true)}>
        <CardHead
          icon={<IconTile icon={Folder} />}
          title={name}
          line={counts.join(' · ')}
          end={<ChevronRight size={16} className="shrink-0 text-muted-foreground" aria-hidden />}
        />
      </MessageCardShell>
      {isOpen && (
        <DriveFolderSheet folderId={id} title={name} onClose={() => setOpen(false)} onGone={() => setGone(true)} />
      )}
    </>
  )
}
