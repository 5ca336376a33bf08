import { Copy, Download, Info, Pencil, ShieldPlus, type LucideIcon } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import { isDesktopWeb } from '@/core/platform/platform'
import { copyImageToClipboard } from '@/media/images/copyImageToClipboard'
import { vaultFiles } from '@/media/private/vaultFiles'
import { downloadPicture, movePictureIntoVault, type ShownPicture } from './pictureActions'

export interface ImageViewerAction {
  key: 'info' | 'vault' | 'download' | 'copy' | 'edit'
  label: string
  ariaLabel: string
  icon: LucideIcon
  disabled?: boolean
  onSelect: () => void
}

export type ViewerSheet = 'more' | 'details' | 'edit' | 'delete' | 'share' | 'vault-download'

interface MoreActionsOptions {
  picture: ShownPicture
  openSheet: (sheet: ViewerSheet) => void
  /** Called when the picture was moved into the private space. */
  onGone: () => void
}

/** All actions except rotate and delete. Wide windows show them in the action bar, phones in a sheet. */
export function useMoreActions({ picture, openSheet, onGone }: MoreActionsOptions) {
  const { vaultMode, metadata } = picture
  const [running, setRunning] = useState<readonly string[]>([])
  const run = async (key: ImageViewerAction['key'], act: () => Promise<unknown>) => {
    setRunning((keys) => [...keys, key])
    await act()
    setRunning((keys) => keys.filter((each) => each !== key))
  }
  const download = () => void run('download', () => downloadPicture(picture))
  const isMoving = running.includes('vault')

  const actions: (ImageViewerAction | false)[] = [
    { key: 'info', label: '详情', ariaLabel: '查看详情', icon: Info, onSelect: () => openSheet('details') },
    !vaultMode &&
      Boolean(metadata.fileId && vaultFiles()) && {
        key: 'vault',
        label: isMoving ? '加入中…' : '加入隐私空间',
        ariaLabel: '加入隐私空间',
        icon: ShieldPlus,
        onSelect: () =>
          void run('vault', async () => {
            if (await movePictureIntoVault(picture)) onGone()
          }),
      },
    {
      key: 'download',
      label: '下载图片',
      ariaLabel: '下载图片',
      icon: Download,
      onSelect: () => (vaultMode ? openSheet('vault-download') : download()),
    },
    isDesktopWeb() && {
      key: 'copy',
      label: '复制图片',
      ariaLabel: '复制图片',
      icon: Copy,
      onSelect: () =>
        void run('copy', async () => {
          if (!(await copyImageToClipboard(picture.url))) toast.error('复制失败，请重试')
        }),
    },
    !vaultMode && {
      key: 'edit',
      label: '编辑照片信息',
      ariaLabel: '编辑信息',
      icon: Pencil,
      onSelect: () => (metadata.fileId ? openSheet('edit') : toast.info('该图片暂不支持编辑拍摄信息')),
    },
  ]
  return {
    download,
    actions: actions
      .filter((action): action is ImageViewerAction => action !== false)
      .map((action) => ({ ...action, disabled: running.includes(action.key) })),
  }
}
