import { FileText, Folder, Image, LoaderCircle, Music, Plus, Video } from 'lucide-react'
import { useRef, type ReactNode } from 'react'
import { pickFolder } from '@/chat/engine/attachments/pickFolder'
import { CHAT_DOCUMENT_ACCEPT } from '@/chat/engine/chatConstants'
import { useIsOnView } from '@/core/activity/useIsOnView'
import { appRouter } from '@/core/navigation/appRouter'
import { buildDirectoryTree, type DirectoryTree } from '@/services/uploads/folders/DirectoryTree'
import { isOverlayOpen } from '@/ui/overlays/isOverlayOpen'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { ActionMenuSheet } from '@/ui/sheets/ActionMenuSheet'
import { useStableHandlers } from '@/ui/useStableHandlers'
import type { DrivePlace } from '../place/DrivePlace'
import { driveAddress } from '../place/useDriveAddress'
import type { DriveTabKey } from '../tabs/driveTabs'
import { uploadFolder, uploadPicked, useDriveUploading, type PickedTab } from './driveUploads'
import { useUploadedFileView } from './useUploadedFileView'

const KINDS = [
  { tab: 'images', label: '图片', icon: Image, accept: 'image/*' },
  {
    tab: 'audios',
    label: '音频',
    icon: Music,
    accept: 'audio/*,.mp3,.wav,.m4a,.aac,.ogg,.flac,.amr,application/ogg',
  },
  { tab: 'videos', label: '视频', icon: Video, accept: 'video/*' },
  { tab: 'files', label: '文档', icon: FileText, accept: CHAT_DOCUMENT_ACCEPT },
] as const

interface DriveUploadButtonProps {
  /** The open tab and folder. Files are uploaded into this folder. */
  place: DrivePlace
  /** Renders a header around the button. */
  children?: (button: ReactNode) => ReactNode
}

export function DriveUploadButton({ place, children = (button) => button }: DriveUploadButtonProps) {
  const { isUploading } = useDriveUploading()
  const { view, overlays } = useUploadedFileView()
  const inputs = useRef<Partial<Record<PickedTab | 'folder', HTMLInputElement | null>>>({})

  const isOnView = useIsOnView()
  // When an upload ends, these callbacks must use the tab and folder that are open then, not those from its start.
  const { onUploaded, onViewFolder } = useStableHandlers({
    onUploaded: (tab: DriveTabKey) => {
      // Switching the tab would close what the user has open there: a dialog, a selection or a playing video.
      if (place.tab !== 'all' && place.tab !== tab && !isOverlayOpen()) place.selectTab(tab)
    },
    onViewFolder: (folder: string) => {
      if (isOnView.current) place.openFolder(folder)
      else appRouter.push(driveAddress({ folder }))
    },
  })
  const takeFolder = (tree: DirectoryTree) =>
    void uploadFolder(tree, { folderId: place.folderId, onUploaded, onViewFolder })
  const items = [
    ...KINDS.map(({ tab, label, icon: Icon }) => ({
      id: tab,
      icon: <Icon />,
      label,
      onSelect: () => inputs.current[tab]?.click(),
    })),
    {
      id: 'folder',
      icon: <Folder />,
      label: '文件夹',
      onSelect: () =>
        void pickFolder(
          inputs.current.folder ?? null,
          takeFolder,
          '当前环境不支持选择文件夹，可在桌面浏览器拖拽或粘贴文件夹',
        ),
    },
  ]
  /**
   * Returns the chosen files and clears the input. Otherwise choosing the same file again would not fire a change
   * event.
   */
  const chosen = (field: HTMLInputElement): File[] => {
    const files = [...(field.files ?? [])]
    field.value = ''
    return files
  }
  return (
    <>
      <ActionMenuSheet
        sheetTitle="上传文件"
        items={items}
        renderTrigger={(open) =>
          children(
            <HeaderIconButton ariaLabel="上传文件" title="上传文件" busy={isUploading} onClick={open}>
              {isUploading ? <LoaderCircle className="animate-spin" /> : <Plus />}
            </HeaderIconButton>,
          )
        }
      />
      {KINDS.map(({ tab, label, accept }) => (
        <input
          key={tab}
          ref={(field) => void (inputs.current[tab] = field)}
          type="file"
          hidden
          accept={accept}
          aria-label={`选择${label}上传`}
          onChange={({ target }) => {
            const [file] = chosen(target)
            if (file) void uploadPicked(tab, file, { folderId: place.folderId, onUploaded, onView: view })
          }}
        />
      ))}
      <input
        ref={(field) => void (inputs.current.folder = field)}
        type="file"
        hidden
        multiple
        aria-label="选择文件夹上传"
        {...{ webkitdirectory: '' }}
        onChange={({ target }) => {
          const files = chosen(target)
          if (files.length) takeFolder(buildDirectoryTree(files))
        }}
      />
      {overlays}
    </>
  )
}
