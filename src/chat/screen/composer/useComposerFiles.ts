import { useEffect, useEffectEvent, useRef, useState, type DragEvent, type RefObject } from 'react'
import { toast } from 'sonner'
import { checkAttachmentSize, isFolderPlaceholderFile } from '@/chat/engine/attachments/attachmentKinds'
import { capAttachmentCount, type ChatAttachments } from '@/chat/engine/attachments/useChatAttachments'
import { usePageActivity } from '@/core/activity/PageActivity'

type TakeFiles = Pick<ChatAttachments, 'handlePasteImage' | 'handlePasteFile'>

const isImage = ({ type }: File): boolean => type.startsWith('image/')

function addFiles(files: readonly File[], { handlePasteImage, handlePasteFile }: TakeFiles): void {
  for (const file of files) (isImage(file) ? handlePasteImage : handlePasteFile)(file)
}

function withoutFolders(files: File[]): File[] {
  const kept = files.filter((file) => !isFolderPlaceholderFile(file))
  if (kept.length < files.length) toast.info('当前输入框不支持粘贴文件夹')
  return kept
}

/** Pictures and files pasted anywhere on the page wait in the composer. Pasted text stays with the browser. */
export function useFilePaste(pending: TakeFiles | undefined, composer: RefObject<HTMLElement | null>): void {
  const { visible } = usePageActivity()
  const isListening = visible && pending !== undefined
  const take = useEffectEvent((event: ClipboardEvent) => {
    // A dialog, or the composer of another chat, keeps what is pasted into it.
    const place = event.target instanceof Element && event.target.closest('[role="dialog"], [data-chat-dock]')
    if (event.defaultPrevented || (place && !place.contains(composer.current))) return
    const accepted = withoutFolders([...(event.clipboardData?.files ?? [])]).filter((file) => {
      const refusal = checkAttachmentSize(file)
      if (refusal) toast.error(refusal)
      return !refusal
    })
    if (!accepted.length) return
    event.preventDefault()
    addFiles(capAttachmentCount(accepted), pending!)
  })
  useEffect(() => {
    if (!isListening) return
    const listener = (event: ClipboardEvent) => take(event)
    document.addEventListener('paste', listener)
    return () => document.removeEventListener('paste', listener)
  }, [isListening])
}

const hasFiles = ({ dataTransfer }: DragEvent): boolean => dataTransfer.types.includes('Files')

/** Files may be dropped on the field. */
export function useFileDrop(pending: TakeFiles | undefined) {
  const [isDragOver, setIsDragOver] = useState(false)
  /** Every child that is entered and left reports as well. */
  const depth = useRef(0)
  const enter = (change: number) => {
    depth.current = Math.max(0, depth.current + change)
    setIsDragOver(depth.current > 0)
  }
  const handlers = {
    onDragEnter: (event: DragEvent) => {
      if (!hasFiles(event)) return
      event.preventDefault()
      enter(1)
    },
    onDragOver: (event: DragEvent) => {
      if (!hasFiles(event)) return
      event.preventDefault()
      event.dataTransfer.dropEffect = 'copy'
    },
    onDragLeave: (event: DragEvent) => hasFiles(event) && enter(-1),
    onDrop: (event: DragEvent) => {
      if (!hasFiles(event)) return
      event.preventDefault()
      enter(-depth.current)
      addFiles(withoutFolders([...event.dataTransfer.files]), pending!)
    },
  }
  return { isDragOver, dropHandlers: pending && handlers }
}
