import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { toast } from 'sonner'
import { capFileCount } from '@/media/picker/capFileCount'
import type { PickedImage } from '@/media/picker/PickedImage'
import type { DirectoryTree } from '@/services/uploads/folders/DirectoryTree'
import { releaseNativeDirectoryTree } from '@/services/uploads/folders/nativeFolders'
import { MAX_ATTACHMENTS_PER_SEND } from '../chatConstants'
import { checkAttachmentSize } from './attachmentKinds'
import type { AttachSource } from './attachSources'
import {
  createPreviewUrl,
  releasePreviews,
  reorderAttachmentEntries,
  toPendingDirectory,
  toPendingFile,
  toPendingImage,
  type PendingDirectory,
  type PendingFile,
  type PendingImage,
} from './pendingAttachments'
import { pickFolder } from './pickFolder'
import { mergeReferences, type ReferencedMedia } from './referencedMedia'
import { attachmentIds, type SentAttachments } from './sentAttachments'

export type ChatAttachments = ReturnType<typeof useChatAttachments>

/**
 * What waits in one composer to be sent along with its text, and the ways by which it got there. `openSkills` is for a
 * host with skills of its own.
 */
export function useChatAttachments(sources: readonly AttachSource[] = [], openSkills?: () => void) {
  const [pendingImages, setPendingImages] = useState<PendingImage[]>([])
  const [pendingFiles, setPendingFiles] = useState<PendingFile[]>([])
  const [pendingDirectories, setPendingDirectories] = useState<PendingDirectory[]>([])
  const [referencedMedia, setReferencedMedia] = useState<ReferencedMedia[]>([])
  const [openSource, setOpenSource] = useState<AttachSource | null>(null)
  const fileInput = useRef<HTMLInputElement>(null)
  const folderInput = useRef<HTMLInputElement>(null)

  const releaseAll = useEffectEvent(() => {
    releasePreviews([...pendingImages, ...pendingFiles])
    pendingDirectories.forEach(({ tree }) => void releaseNativeDirectoryTree(tree))
  })
  useEffect(() => () => releaseAll(), [])

  /** Each gets its place as it comes, whatever it is. */
  const add = (picked: readonly (Pick<PickedImage, 'file'> & Partial<PickedImage>)[]) => {
    const images: PendingImage[] = []
    const files: PendingFile[] = []
    for (const image of picked) {
      const { file } = image
      const refusal = file.type.startsWith('image/') ? null : checkAttachmentSize(file)
      if (refusal) toast.error(refusal)
      else if (file.type.startsWith('image/')) images.push(toPendingImage(image))
      else files.push(toPendingFile(file))
    }
    setPendingImages((all) => [...all, ...images])
    setPendingFiles((all) => [...all, ...files])
  }
  const addDirectory = (tree: DirectoryTree) => setPendingDirectories((all) => [...all, toPendingDirectory(tree)])

  const waiting: SentAttachments = {
    images: pendingImages,
    files: pendingFiles,
    directories: pendingDirectories,
    references: referencedMedia,
  }

  const letGo = (isGone: (id: string) => boolean) => {
    setPendingImages((all) => all.filter(({ id }) => !isGone(id)))
    setPendingFiles((all) => all.filter(({ id }) => !isGone(id)))
    setPendingDirectories((all) => all.filter(({ id }) => !isGone(id)))
    setReferencedMedia((all) => all.filter(({ fileId }) => !isGone(fileId)))
  }

  /** What has its previews already. It stands ahead of what is being gathered here. */
  const receive = ({ images, files, directories, references }: SentAttachments) => {
    setPendingImages((all) => [...images, ...all])
    setPendingFiles((all) => [...files, ...all])
    setPendingDirectories((all) => [...directories, ...all])
    setReferencedMedia((all) => mergeReferences(references, all))
  }

  return {
    sources,
    pendingImages,
    setPendingImages,
    pendingFiles,
    setPendingFiles,
    pendingDirectories,
    referencedMedia,
    waiting,
    hasAny: attachmentIds(waiting).length > 0,

    fileInput,
    folderInput,
    openSource,
    open: (source: AttachSource) => {
      // A browser opens its dialogs only while it handles the user's press.
      if (source === 'files') fileInput.current?.click()
      else if (source === 'folder') void pickFolder(folderInput.current, addDirectory)
      else if (source === 'skills' && openSkills) openSkills()
      else setOpenSource(source)
    },
    close: () => setOpenSource(null),

    /** Files of any kind, as they were picked, pasted or dropped. */
    addPicked: (files: readonly File[]) => add(capFileCount(files, MAX_ATTACHMENTS_PER_SEND).map((file) => ({ file }))),
    addFromAlbum: (images: readonly PickedImage[]) => add(images),
    addDirectory,
    addReferences: (items: readonly ReferencedMedia[]) => setReferencedMedia((all) => mergeReferences(all, items)),

    remove: (id: string) => {
      releasePreviews([...pendingImages, ...pendingFiles].filter((item) => item.id === id))
      const directory = pendingDirectories.find((item) => item.id === id)
      if (directory) void releaseNativeDirectoryTree(directory.tree)
      letGo((each) => each === id)
    },
    /** For a picture that this browser can't draw: it could not make it smaller either. */
    sendAsFile: (id: string) => {
      const image = pendingImages.find((each) => each.id === id)
      if (!image) return
      releasePreviews([image])
      setPendingImages((all) => all.filter((each) => each !== image))
      setPendingFiles((all) => [...all, { ...toPendingFile(image.file), order: image.order }])
    },
    handleReorderPendingEntries: (ids: readonly string[]) => {
      const arranged = reorderAttachmentEntries(pendingImages, pendingFiles, ids)
      if (!arranged) return
      setPendingImages(arranged.images)
      setPendingFiles(arranged.files)
    },
    /** They are on their way, and whoever shows them there releases their previews. */
    handOver: (ids: readonly string[]) => letGo((id) => ids.includes(id)),
    /** What could not be sent waits again. Its failed message goes on showing the old preview. */
    takeBack: (sent: SentAttachments) =>
      receive({
        ...sent,
        images: sent.images.map((image) => ({ ...image, url: URL.createObjectURL(image.file) })),
        files: sent.files.map((file) => ({ ...file, previewUrl: file.previewUrl && createPreviewUrl(file.file) })),
      }),
    receive,
  }
}
