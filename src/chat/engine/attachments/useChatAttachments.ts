import { useEffect, useEffectEvent, useRef, useState, type ChangeEvent } from 'react'
import { toast } from 'sonner'
import { CHAT_DOCUMENT_ACCEPT, MAX_ATTACHMENTS_PER_SEND } from '../chatConstants'
import { checkAttachmentSize } from './attachmentKinds'
import {
  createPreviewUrl,
  releasePreviews,
  reorderAttachmentEntries,
  toPendingFile,
  toPendingImage,
  type PendingFile,
  type PendingImage,
} from './pendingAttachments'

export type ChatAttachments = ReturnType<typeof useChatAttachments>

/** What waits in one composer to be sent along with its text. */
export function useChatAttachments() {
  const [pendingImages, setPendingImages] = useState<PendingImage[]>([])
  const [pendingFiles, setPendingFiles] = useState<PendingFile[]>([])
  const fileInputRef = useRef<HTMLInputElement>(null)
  const fileInputRefForFile = useRef<HTMLInputElement>(null)

  const releaseAll = useEffectEvent(() => releasePreviews([...pendingImages, ...pendingFiles]))
  useEffect(() => () => releaseAll(), [])

  const handlePasteImage = (file: File) => {
    const image = toPendingImage(file)
    setPendingImages((images) => [...images, image])
  }
  const handlePasteFile = (file: File) => {
    const refusal = checkAttachmentSize(file)
    if (refusal) {
      toast.error(refusal)
      return
    }
    const pending = toPendingFile(file)
    setPendingFiles((files) => [...files, pending])
  }
  const handleFileChange = ({ target }: ChangeEvent<HTMLInputElement>) => {
    const files = capAttachmentCount([...(target.files ?? [])])
    // The same file may be chosen once more.
    target.value = ''
    for (const file of files) (file.type.startsWith('image/') ? handlePasteImage : handlePasteFile)(file)
  }

  return {
    pendingImages,
    setPendingImages,
    pendingFiles,
    setPendingFiles,
    fileInputRef,
    fileInputRefForFile,
    handleFileChange,
    handleImageUpload: () => fileInputRef.current?.click(),
    handleFileUpload: () => {
      const input = fileInputRefForFile.current
      if (!input) return
      input.accept = CHAT_DOCUMENT_ACCEPT
      input.click()
    },
    handlePasteImage,
    handlePasteFile,
    handleRemovePendingImage: (id: string) => {
      releasePreviews(pendingImages.filter((image) => image.id === id))
      setPendingImages((images) => images.filter((image) => image.id !== id))
    },
    handleRemovePendingFile: (id: string) => {
      releasePreviews(pendingFiles.filter((file) => file.id === id))
      setPendingFiles((files) => files.filter((file) => file.id !== id))
    },
    handleReorderPendingEntries: (ids: readonly string[]) => {
      const arranged = reorderAttachmentEntries(pendingImages, pendingFiles, ids)
      if (!arranged) return
      setPendingImages(arranged.images)
      setPendingFiles(arranged.files)
    },
    /** What could not be sent waits again. Its failed message goes on showing the old preview. */
    takeBack: (images: readonly PendingImage[], files: readonly PendingFile[]) => {
      const returnedImages = images.map((image) => ({ ...image, url: URL.createObjectURL(image.file) }))
      const returnedFiles = files.map((file) => ({
        ...file,
        previewUrl: file.previewUrl && createPreviewUrl(file.file),
      }))
      setPendingImages((waiting) => [...returnedImages, ...waiting])
      setPendingFiles((waiting) => [...returnedFiles, ...waiting])
    },
  }
}

export function capAttachmentCount(files: File[]): File[] {
  if (files.length > MAX_ATTACHMENTS_PER_SEND)
    toast.error(`一次最多添加 ${MAX_ATTACHMENTS_PER_SEND} 个文件，多余的已忽略`)
  return files.slice(0, MAX_ATTACHMENTS_PER_SEND)
}
