/*
 * Shows one web page of the private space in a modal dialog that covers the screen. The dialog is
 * open for as long as the component is mounted, so closing depends on the parent, which has to
 * stop rendering it after `onClose`. The HTML is read through the space when the viewer opens. Its
 * asset references are resolved before it goes into the frame.
 */
import { X } from 'lucide-react'
import { Dialog } from 'radix-ui'
import { useUncachedRequest } from '@/core/activity/useUncachedRequest'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { WebPageFrame } from '@/previews/webpages/WebPageFrame'
import { resolveWebPageAssetRefs } from '@/previews/webpages/webPageLinks'
import type { DriveItem } from '@/services/driveApi'
import { useOverlayClose } from '@/ui/overlays/useOverlayClose'
import { StateNotice } from '@/ui/page/EmptyState'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { FailureIcon } from '@/ui/page/LoadFailed'
import { Spinner } from '@/ui/page/Spinner'
import type { DriveSpace } from '../files/DriveSpace'

interface PrivateWebPageViewerProps {
  page: DriveItem
  /**
   * Must have a `readPage`, because the viewer calls it without checking for it.
   */
  space: DriveSpace
  /**
   * Called by the close button, and also when the dialog itself asks to close.
   */
  onClose: () => void
}

/** A full-screen viewer for a page of the private space. Its content is discarded when the viewer closes. */
export const PrivateWebPageViewer = (props: PrivateWebPageViewerProps) => (
  <Dialog.Root open onOpenChange={props.onClose}>
    <Dialog.Portal>
      <Viewer {...props} />
    </Dialog.Portal>
  </Dialog.Root>
)

function Viewer({ page, space, onClose }: PrivateWebPageViewerProps) {
  const { guards, closer } = useOverlayClose()
  const { data, hasFailed, isLoading } = useUncachedRequest({
    key: page.id,
    ask: () => space.readPage!(page),
    // The failure's text only goes to the log. The user sees the general notice below.
    onFailure: (failure) => appLogger.error('[Drive] 加载隐私网页失败', { error: failureText(failure) }),
  })
  return (
    <Dialog.Content
      aria-describedby={undefined}
      className="fade fixed inset-0 z-sheet flex flex-col bg-background pt-safe-top outline-none"
      {...guards}
    >
      {closer}
      <header className="flex h-header shrink-0 items-center gap-2 px-2">
        <HeaderIconButton ariaLabel="关闭" onClick={onClose}>
          <X />
        </HeaderIconButton>
        <Dialog.Title className="min-w-0 truncate text-lg font-semibold">{page.filename}</Dialog.Title>
      </header>
      {isLoading && <Spinner className="m-auto" />}
      {hasFailed && <StateNotice mark={<FailureIcon />} title="网页加载失败，请重试" className="m-auto" />}
      {data && <WebPageFrame title={page.filename} html={resolveWebPageAssetRefs(data.html)} />}
    </Dialog.Content>
  )
}
