import { CloudUpload, Folder } from 'lucide-react'
import { useEffect, useEffectEvent, useRef, useState, type DragEvent, type ReactNode } from 'react'
import { createPortal } from 'react-dom'
import { toast } from 'sonner'
import { usePageActivity } from '@/core/activity/PageActivity'
import { summarizeDirectoryTree } from '@/services/uploads/folders/DirectoryTree'
import {
  hasDraggedFiles,
  readDroppedItems,
  takesFiles,
  type DroppedItems,
} from '@/services/uploads/folders/readDroppedItems'
import { useLayoutMode } from '@/ui/layout/useLayoutMode'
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
import { getPortalRoot } from '@/ui/overlays/portalRoot'
import { useDriveFolders } from '../folders/useDriveFolders'
import { driveSpace } from '../tabs/driveSpace'
import { useDriveUploading } from './driveUploads'
import { uploadDropped } from './uploadDropped'

interface DriveDropZoneProps {
  /** The open folder, in which the files are saved. */
  folderId: string | null
  children: ReactNode
}

/** On a computer, files and folders can be dropped anywhere on `children` or pasted. */
export function DriveDropZone({ folderId, children }: DriveDropZoneProps) {
  const { listing } = useDriveFolders(driveSpace, folderId)
  const folderName = folderId ? (listing?.breadcrumb.at(-1)?.name ?? '当前文件夹') : '根目录'
  const { hasFinePointer } = useLayoutMode()
  const { pageActive, segmentActive } = usePageActivity()
  const { isUploading } = useDriveUploading()
  const [isOver, setIsOver] = useState(false)
  /**
   * The number of dragenter events minus the number of dragleave events. Child elements fire them too, so the dragged
   * files have only left the page when this is 0.
   */
  const depth = useRef(0)
  /** The pasted items, with the folder that was open at that time. */
  const [pasted, setPasted] = useState<{ items: DroppedItems; folderId: string | null; folderName: string }>()

  const take = async (data: DataTransfer, verb: '拖拽' | '粘贴'): Promise<DroppedItems | undefined> => {
    const items = await readDroppedItems(data)
    if (items.directories.length || items.files.length) return items
    if (items.unsupportedFolder) toast.error(`当前浏览器不支持${verb}文件夹，请用「+ → 文件夹」上传`)
    return undefined
  }
  const move = (change: number) => {
    depth.current = Math.max(0, depth.current + change)
    setIsOver(depth.current > 0)
  }
  const drop = async (data: DataTransfer) => {
    if (isUploading) {
      toast('正在上传，请稍候')
      return
    }
    const items = await take(data, '拖拽')
    if (items) await uploadDropped(items, folderId, folderName)
  }
  const handlers = hasFinePointer && {
    onDragEnter: (event: DragEvent) => takesFiles(event) && !isUploading && move(1),
    onDragOver: (event: DragEvent) => {
      // The drop is also accepted during an upload. Then `drop` tells the user to wait.
      if (takesFiles(event)) event.dataTransfer.dropEffect = 'copy'
    },
    onDragLeave: (event: DragEvent) => takesFiles(event) && move(-1),
    onDrop: (event: DragEvent) => {
      if (!takesFiles(event)) return
      move(-depth.current)
      void drop(event.dataTransfer)
    },
  }

  const paste = useEffectEvent((event: ClipboardEvent) => {
    const { clipboardData, target } = event
    const isField = target instanceof Element && target.closest(TEXT_FIELDS)
    if (isField || !clipboardData || !hasDraggedFiles(clipboardData)) return
    event.preventDefault()
    event.stopPropagation()
    if (isUploading) toast('正在上传，请稍候')
    else if (pasted) toast('请先在弹框中确认上传')
    else void take(clipboardData, '粘贴').then((items) => items && setPasted({ items, folderId, folderName }))
  })
  const isListening = hasFinePointer && pageActive && segmentActive
  useEffect(() => {
    if (!isListening) return undefined
    const listener = (event: ClipboardEvent) => paste(event)
    document.addEventListener('paste', listener, true)
    return () => document.removeEventListener('paste', listener, true)
  }, [isListening])

  return (
    <div className="contents" {...handlers}>
      {children}
      {isOver && createPortal(<DropHint folderName={folderName} />, getPortalRoot('drop-hint'))}
      <AlertDialog open={pasted !== undefined} onOpenChange={() => setPasted(undefined)}>
        <AlertDialogContent size="sm">
          <AlertDialogHeader>
            <AlertDialogTitle className="flex items-center gap-2">
              <Folder size={18} aria-hidden />
              粘贴到网盘？
            </AlertDialogTitle>
            <AlertDialogDescription>
              {pasted && `${describeDropped(pasted.items)} 将上传到「${pasted.folderName}」，文件夹会保留原有层级。`}
            </AlertDialogDescription>
          </AlertDialogHeader>
          <AlertDialogFooter>
            <AlertDialogCancel>取消</AlertDialogCancel>
            <AlertDialogAction
              onClick={() => pasted && void uploadDropped(pasted.items, pasted.folderId, pasted.folderName)}
            >
              上传
            </AlertDialogAction>
          </AlertDialogFooter>
        </AlertDialogContent>
      </AlertDialog>
    </div>
  )
}

const TEXT_FIELDS = 'input, textarea, [contenteditable=""], [contenteditable="true"]'
const NAMED = 3

/** Returns a text such as 「照片」「旅行」（7 个文件） + 1 个文件. */
export function describeDropped({ directories, files }: Pick<DroppedItems, 'directories' | 'files'>): string {
  const parts: string[] = []
  if (directories.length) {
    const names = directories.slice(0, NAMED).map(({ name }) => `「${name}」`)
    const more = directories.length > NAMED ? ` 等 ${directories.length} 个文件夹` : ''
    const count = directories.reduce((sum, tree) => sum + summarizeDirectoryTree(tree).fileCount, 0)
    parts.push(`${names.join('')}${more}（${count} 个文件）`)
  }
  if (files.length) parts.push(`${files.length} 个文件`)
  return parts.join(' + ') || '空内容'
}

const DropHint = ({ folderName }: { folderName: string }) => (
  <div role="status" className="fade pointer-events-none fixed inset-0 z-drag grid place-items-center bg-scrim p-6">
    <div
      data-surface="overlay"
      className="grid justify-items-center gap-1 rounded-panel border-2 border-dashed border-primary-line px-12 py-10"
    >
      <CloudUpload size={32} strokeWidth={1.5} aria-hidden className="mb-2 text-primary" />
      <p className="font-semibold">松开即可上传到网盘</p>
      <p className="text-sm text-muted-foreground">目标：{folderName} · 支持文件和文件夹</p>
    </div>
  </div>
)
