import { useState, type ReactNode } from 'react'
import { GroupsApi } from '@/services/GroupsApi'
import { hasApkExtension } from '@/shell/pane/installerPackages'
import { ShareDestinationSheet } from './ShareDestinationSheet'

export interface FileShare {
  canShare: boolean
  openShare: () => void
  /** The caller has to render this. */
  shareSheet: ReactNode
}

interface FileShareSheetOptions {
  fileId: string
  filename: string
  disabled?: boolean
  /** The sheet closes when this becomes false. */
  parentOpen?: boolean
  onShareExternal: () => unknown
  externalHint?: string
}

/** Shares a stored file into a group or out of the app. */
export function useFileShareSheet(options: FileShareSheetOptions): FileShare {
  const { fileId, filename, disabled = false, parentOpen = true, onShareExternal, externalHint } = options
  const canShare = !disabled && !hasApkExtension(filename)
  const [isOpen, setOpen] = useState(false)
  if (isOpen && !(canShare && parentOpen)) setOpen(false)
  return {
    canShare,
    openShare: () => setOpen(true),
    shareSheet: canShare && (
      <ShareDestinationSheet
        open={isOpen}
        onOpenChange={setOpen}
        title="分享文件"
        description={filename}
        onShareToGroup={(groupId) => GroupsApi.sendMessage(groupId, { type: 'file', fileId })}
        onShareExternal={onShareExternal}
        externalHint={externalHint}
      />
    ),
  }
}
