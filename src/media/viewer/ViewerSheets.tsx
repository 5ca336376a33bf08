import { toast } from 'sonner'
import { VaultDownloadConfirmDialog } from '@/media/private/VaultDownloadConfirmDialog'
import { SHARE_SHEET_LAYERS, ShareDestinationSheet } from '@/media/share/ShareDestinationSheet'
import { GroupsApi } from '@/services/GroupsApi'
import { useBusy } from '@/ui/form/useBusy'
import { DeleteConfirmDialog } from '@/ui/overlays/DeleteConfirmDialog'
import { MoreActionsSheet } from './MoreActionsSheet'
import { PhotoInfoSheet } from './PhotoInfoSheet'
import { deletePicture, type ShownPicture } from './pictureActions'
import { PictureDetailsSheet } from './PictureDetailsSheet'
import type { ImageViewerAction, ViewerSheet } from './useMoreActions'

interface ViewerSheetsProps {
  /** The sheet that is open for the current picture. */
  sheet: ViewerSheet | undefined
  picture: ShownPicture
  actions: readonly ImageViewerAction[]
  isDescribing: boolean
  onClose: () => void
  onShareOutside: () => Promise<void>
  onDownload: () => void
  onGone: () => void
}

/**
 * The viewer's sheets and dialogs. They are rendered outside of the lightbox, where an arrow key typed in a field would
 * change the picture.
 */
export function ViewerSheets(props: ViewerSheetsProps) {
  const { sheet, picture, onClose, onGone } = props
  const { metadata, vaultMode } = picture
  const { fileId } = metadata
  const { isBusy: isDeleting, run } = useBusy()

  const remove = async () => {
    if (!fileId) {
      toast.info('该图片暂不支持删除')
      onClose()
      return
    }
    await run(async () => {
      if (await deletePicture(fileId, vaultMode)) onGone()
    })
  }
  return (
    <>
      <MoreActionsSheet open={sheet === 'more'} onClose={onClose} actions={props.actions} />
      <PictureDetailsSheet
        open={sheet === 'details'}
        onClose={onClose}
        metadata={metadata}
        isDescribing={props.isDescribing}
      />
      <PhotoInfoSheet open={sheet === 'edit'} onClose={onClose} metadata={metadata} />
      <DeleteConfirmDialog
        open={sheet === 'delete'}
        onOpenChange={onClose}
        onConfirm={() => void remove()}
        isDeleting={isDeleting}
        title="删除这张照片？"
        description="删除后不可恢复"
      />
      <VaultDownloadConfirmDialog
        open={sheet === 'vault-download'}
        onOpenChange={onClose}
        onConfirm={props.onDownload}
      />
      {!vaultMode && (
        <ShareDestinationSheet
          open={sheet === 'share'}
          onOpenChange={onClose}
          title="分享图片"
          description={metadata.filename}
          onShareToGroup={
            fileId ? (groupId) => GroupsApi.sendMessage(groupId, { type: 'image', imageFileId: fileId }) : undefined
          }
          onShareExternal={props.onShareOutside}
          layerClassName={SHARE_SHEET_LAYERS.viewer}
        />
      )}
    </>
  )
}
