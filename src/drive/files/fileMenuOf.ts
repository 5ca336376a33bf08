import { appRouter } from '@/core/navigation/appRouter'
import { getAppOrigin } from '@/core/platform/getAppOrigin'
import { copyTextToClipboard } from '@/core/text/copyTextToClipboard'
import { webPageHref } from '@/previews/webpages/webPageLinks'
import type { DriveItem } from '@/services/driveApi'
import type { ContextAction } from '@/ui/overlays/ActionContextMenu'

/** The context menu of a file. */
export function fileMenuOf({ url, webPageToken }: DriveItem, onOpen: () => void): ContextAction[] {
  const address = webPageToken ? getAppOrigin() + webPageHref(webPageToken) : url
  return [
    { id: 'open', label: '打开', onSelect: onOpen },
    ...(webPageToken
      ? [{ id: 'open-full-page', label: '打开完整页面', onSelect: () => appRouter.push(webPageHref(webPageToken)) }]
      : []),
    ...(address ? [{ id: 'copy-link', label: '复制链接', onSelect: () => void copyTextToClipboard(address) }] : []),
  ]
}
