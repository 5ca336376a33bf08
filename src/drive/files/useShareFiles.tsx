import { useState, type ReactNode } from 'react'
import { toast } from 'sonner'
import { outcomeText } from '@/core/http/UnknownOutcome'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { isNativeApp } from '@/core/platform/platform'
import { messageOf } from '@/core/text/messageOf'
import { openFileMessageExternally } from '@/media/files/fileActions'
import { ShareDestinationSheet } from '@/media/share/ShareDestinationSheet'
import type { DriveItem } from '@/services/driveApi'
import { GroupsApi, type GroupMessageInput } from '@/services/GroupsApi'
import { APK_SHARE_BLOCKED_MESSAGE, hasApkExtension } from '@/shell/pane/installerPackages'
import type { DriveSpace } from './DriveSpace'
import { downloadAll } from './useDriveDownloadMany'

function messageFor({ id, category, duration = 0 }: DriveItem): GroupMessageInput {
  if (category === 'image') return { type: 'image', imageFileId: id }
  if (category === 'audio') return { type: 'voice', audioFileId: id, duration }
  return { type: category === 'video' ? 'video' : 'file', fileId: id }
}

/** Shares selected files to a group or to other apps. `onShared` is called when at least one has arrived in a group. */
export function useShareFiles(
  { save }: Pick<DriveSpace, 'save'>,
  onShared: () => void,
): {
  openShare: (items: readonly DriveItem[]) => void
  shareSheet: ReactNode
} {
  const [items, setItems] = useState<readonly DriveItem[]>([])
  /** Files that a group already has. A retry after a failure sends only the others. */
  const [sent] = useState(() => new Set<string>())

  const openShare = (chosen: readonly DriveItem[]) => {
    const shareable = chosen.filter(({ filename }) => !hasApkExtension(filename))
    if (shareable.length < chosen.length) toast.error(APK_SHARE_BLOCKED_MESSAGE)
    else if (!chosen.length) toast.error('没有可分享的内容')
    sent.clear()
    setItems(shareable)
  }
  const shareToGroup = async (groupId: string) => {
    const failures: unknown[] = []
    for (const item of items) {
      const delivery = `${groupId} ${item.id}`
      if (sent.has(delivery)) continue
      try {
        if (item.webPageToken) await GroupsApi.shareWebPage(groupId, { token: item.webPageToken })
        else await GroupsApi.sendMessage(groupId, messageFor(item))
        sent.add(delivery)
      } catch (failure) {
        appLogger.warn('[Drive] 分享素材到群失败', { fileId: item.id, error: failureText(failure) })
        failures.push(failure)
      }
    }
    if (failures.length < items.length) onShared()
    if (!failures.length) return
    const last = failures.at(-1)
    const reason = messageOf(last, '')
    throw new Error(outcomeText(last, `${failures.length} 项分享失败${reason && `：${reason}`}`))
  }
  const shareOutside = async () => {
    if (!isNativeApp()) return downloadAll(items, { save })
    for (const item of items)
      if (item.webPageToken) await save(item, item.filename)
      else await openFileMessageExternally(item.id, item.filename)
  }
  return {
    openShare,
    shareSheet: (
      <ShareDestinationSheet
        open={items.length > 0}
        onOpenChange={() => setItems([])}
        title="分享"
        description={items.length > 1 ? `已选 ${items.length} 项` : items[0]?.filename}
        onShareToGroup={shareToGroup}
        onShareExternal={shareOutside}
      />
    ),
  }
}
