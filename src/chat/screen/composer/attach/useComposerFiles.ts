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

/** Attaches the pasted or dropped folders, and the files beside them. */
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

/**
 * Office programs copy a text together with a picture of it. If the user pastes into a text field, only the text is
 * wanted.
 */
function isTextWithPicture({ target, clipboardData }: ClipboardEvent): boolean {
  const html = clipboardData!.getData?.('text/html')
  if (!html || !(target instanceof Element && target.matches('textarea, input'))) return false
  return Boolean(new DOMParser().parseFromString(html, 'text/html').body.textContent.trim())
}

/** Attaches pictures and files that are pasted anywhere on the page. Pasted text is left to the browser. */
export function useFilePaste(attachments: ChatAttachments | undefined, composer: RefObject<HTMLElement | null>): void {
  const { visible } = usePageActivity()
  const isListening = visible && attachments !== undefined
  const take = useEffectEvent((event: ClipboardEvent) => {
    const { clipboardData, target } = event
    // A paste into a dialog, or into the composer of another chat, is not meant for this composer.
    const place = target instanceof Element && target.closest('[role="dialog"], [data-chat-dock]')
    if (event.defaultPrevented || !clipboardData || (place && !place.contains(composer.current))) return
    // A hidden composer must not take the file, because the user wouldn't see it there.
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

/** Attaches files and folders that are dropped on the text field. */
export function useFileDrop(attachments: ChatAttachments | undefined) {
  const [isDragOver, setIsDragOver] = useState(false)
  /** How many nested elements the pointer is in: each of them sends its own `dragenter` and `dragleave`. */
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
