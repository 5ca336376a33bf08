import { useEffect, useEffectEvent, useRef, useState, type DragEvent, type RefObject } from 'react'
import { checkAttachmentSize } from '@/chat/engine/attachments/attachmentKinds'
import type { ChatAttachments } from '@/chat/engine/attachments/useChatAttachments'
import { usePageActivity } from '@/core/activity/PageActivity'
import {
  filesBesideFolders,
  hasFolder,
  readDroppedItems,
  takesFiles,
} from '@/services/uploads/folders/readDroppedItems'
import { earlyToast } from '@/ui/overlays/earlyToast'

const takesFolders = ({ sources }: ChatAttachments): boolean => sources.includes('folder')

/** With the files that lay beside them. */
async function addFolders(data: DataTransfer, attachments: ChatAttachments): Promise<void> {
  const { directories, files } = await readDroppedItems(data)
  directories.forEach(attachments.addDirectory)
  attachments.addPicked(files)
  if (!directories.length) earlyToast.info('当前浏览器不支持粘贴文件夹，请用「文件夹」按钮选择')
}

function withoutFolders(data: DataTransfer, attachments: ChatAttachments): File[] {
  const kept = filesBesideFolders(data)
  if (kept.length < data.files.length)
    earlyToast.info(`当前输入框不支持粘贴文件夹${takesFolders(attachments) ? '，请用「文件夹」按钮选择' : ''}`)
  return kept
}

/** Office programs add a picture of the words that were copied. In a field the words are meant. */
function isTextWithPicture({ target, clipboardData }: ClipboardEvent): boolean {
  const html = clipboardData!.getData?.('text/html')
  if (!html || !(target instanceof Element && target.matches('textarea, input'))) return false
  return Boolean(new DOMParser().parseFromString(html, 'text/html').body.textContent.trim())
}

/** Pictures and files pasted anywhere on the page wait in the composer. Pasted text stays with the browser. */
export function useFilePaste(attachments: ChatAttachments | undefined, composer: RefObject<HTMLElement | null>): void {
  const { visible } = usePageActivity()
  const isListening = visible && attachments !== undefined
  const take = useEffectEvent((event: ClipboardEvent) => {
    const { clipboardData, target } = event
    // A dialog, or the composer of another chat, keeps what is pasted into it.
    const place = target instanceof Element && target.closest('[role="dialog"], [data-chat-dock]')
    if (event.defaultPrevented || !clipboardData || (place && !place.contains(composer.current))) return
    // One that only waits for its place to be shown again would take the file out of sight.
    if (composer.current?.closest('[hidden], [inert]')) return
    if (isTextWithPicture(event)) return
    if (place && takesFolders(attachments!) && hasFolder(clipboardData)) {
      event.preventDefault()
      void addFolders(clipboardData, attachments!)
      return
    }
    const files = withoutFolders(clipboardData, attachments!)
    const isTaken = files.some((file) => checkAttachmentSize(file) === null)
    if (isTaken) event.preventDefault()
    attachments!.addPicked(files)
  })
  useEffect(() => {
    if (!isListening) return
    const listener = (event: ClipboardEvent) => take(event)
    document.addEventListener('paste', listener)
    return () => document.removeEventListener('paste', listener)
  }, [isListening])
}

/** Files and folders may be dropped on the field. */
export function useFileDrop(attachments: ChatAttachments | undefined) {
  const [isDragOver, setIsDragOver] = useState(false)
  /** Every child that is entered and left reports as well. */
  const depth = useRef(0)
  const enter = (change: number) => {
    depth.current = Math.max(0, depth.current + change)
    setIsDragOver(depth.current > 0)
  }
  const handlers = {
    onDragEnter: (event: DragEvent) => takesFiles(event) && enter(1),
    onDragOver: (event: DragEvent) => {
      if (takesFiles(event)) event.dataTransfer.dropEffect = 'copy'
    },
    onDragLeave: (event: DragEvent) => takesFiles(event) && enter(-1),
    onDrop: (event: DragEvent) => {
      if (!takesFiles(event)) return
      const { dataTransfer } = event
      enter(-depth.current)
      if (takesFolders(attachments!) && hasFolder(dataTransfer)) void addFolders(dataTransfer, attachments!)
      else attachments!.addPicked(withoutFolders(dataTransfer, attachments!))
    },
  }
  return { isDragOver, dropHandlers: attachments && handlers }
}
