/*
 * Shows a confirmation whose text says that the files are decrypted, stay in the private space and
 * can be reached by other apps once saved. It keeps no state and downloads nothing: the parent
 * controls `open` and does the work in `onConfirm`.
 */
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from '@/ui/overlays/AlertDialog'

interface VaultDownloadConfirmDialogProps {
  open: boolean
  /**
   * Only a count above 1 appears in the text: 3 gives “这 3 个文件”, while 1 or a missing count gives
   * “该文件”.
   */
  count?: number
  onOpenChange: (open: boolean) => void
  onConfirm: () => void
}

/** Asks before private files are saved on the device without encryption. */
export const VaultDownloadConfirmDialog = ({
  open,
  count = 1,
  onOpenChange,
  onConfirm,
}: VaultDownloadConfirmDialogProps) => (
  <AlertDialog open={open} onOpenChange={onOpenChange}>
    <AlertDialogContent layerClassName="z-command">
      <AlertDialogHeader>
        <AlertDialogTitle>下载到本地？</AlertDialogTitle>
        <AlertDialogDescription className="grid gap-2">
          <span>下载前会先在本地解密{count > 1 ? `这 ${count} 个文件` : '该文件'}，然后保存到你的设备。</span>
          <span>
            下载<strong>不会把文件移出隐私空间</strong>，它仍保留在隐私空间中。
          </span>
          <span>解密后的文件会保存在设备本地，可能被其他应用访问，请妥善保管。</span>
        </AlertDialogDescription>
      </AlertDialogHeader>
      <AlertDialogFooter>
        <AlertDialogCancel>取消</AlertDialogCancel>
        <AlertDialogAction onClick={onConfirm}>解密并下载</AlertDialogAction>
      </AlertDialogFooter>
    </AlertDialogContent>
  </AlertDialog>
)
