import { useEffect, useRef, useState } from 'react'
import { useStore } from 'zustand'
import { createSafeObjectUrl } from '@/core/device/createSafeObjectUrl'
import { capFileCount } from '@/media/picker/capFileCount'
import type { PickedImage } from '@/media/picker/PickedImage'
import type { DirectoryTree } from '@/services/uploads/folders/DirectoryTree'
import { releaseNativeDirectoryTree } from '@/services/uploads/folders/nativeFolders'
import { earlyToast } from '@/ui/overlays/earlyToast'
import { MAX_ATTACHMENTS_PER_SEND } from '../chatConstants'
import { checkAttachmentSize } from './attachmentKinds'
import type { AttachSource } from './attachSources'
import { followPrivacy, joinAttachments, namesOfUnstoredAttachments, draftAttachmentsOf } from './draftAttachments'
import {
  createPreviewUrl,
  pictureUrl,
  releasePreviews,
  reorderAttachmentEntries,
  toPendingDirectory,
  toPendingFile,
  toPendingImage,
  type PendingFile,
  type PendingImage,
} from './pendingAttachments'
import { pickFolder } from './pickFolder'
import { mergeReferences, type ReferencedMedia } from './referencedMedia'
import { attachmentIds, attachmentNames, type SentAttachments } from './sentAttachments'

export type ChatAttachments = ReturnType<typeof useChatAttachments>

interface ChatAttachmentsOptions {
  /** Called instead of opening the default skill picker. */
  openSkills?: () => void
  /** Called instead of opening the default picker for drive files. */
  openDrive?: () => void
  /** The draft key under which the attachments are stored. Without it, they are lost when the composer unmounts. */
  scope?: string
}

/** The attachments in one composer, with the functions that add, remove and reorder them. */
export function useChatAttachments(
  sources: readonly AttachSource[] = [],
  { openSkills, openDrive, scope = '' }: ChatAttachmentsOptions = {},
) {
  // If `scope` is set, this store stays when the composer is closed. The next composer then shows its attachments.
  const [store] = useState(() => draftAttachmentsOf(scope))
  const { isSending, quoted: _, ...waiting } = useStore(store)
  const { images, files, directories } = waiting
  const [openSource, setOpenSource] = useState<AttachSource | null>(null)
  const fileInput = useRef<HTMLInputElement>(null)
  const folderInput = useRef<HTMLInputElement>(null)

  useEffect(() => {
    if (scope) return undefined
    const stopWatching = followPrivacy(store)
    return () => {
      stopWatching()
      const left = store.getState()
      releasePreviews([...left.images, ...left.files])
      left.directories.forEach(({ tree }) => void releaseNativeDirectoryTree(tree))
    }
  }, [scope, store])

  useEffect(() => {
    for (const { id, file } of images.filter(({ url }) => !url))
      void createSafeObjectUrl(file).then((url) =>
        store.setState((all) => ({ images: all.images.map((each) => (each.id === id ? { ...each, url } : each)) })),
      )
  }, [images, store])

  /** Images and other files share one order: the order in which they were picked. */
  const add = (picked: readonly (Pick<PickedImage, 'file'> & Partial<PickedImage>)[]) => {
    const images: PendingImage[] = []
    const files: PendingFile[] = []
    for (const image of picked) {
      const { file } = image
      const refusal = file.type.startsWith('image/') ? null : checkAttachmentSize(file)
      if (refusal) earlyToast.error(refusal)
      else if (file.type.startsWith('image/')) images.push(toPendingImage(image))
      else files.push(toPendingFile(file))
    }
    store.setState((all) => ({ images: [...all.images, ...images], files: [...all.files, ...files] }))
  }
  const addDirectory = (tree: DirectoryTree) =>
    store.setState((all) => ({ directories: [...all.directories, toPendingDirectory(tree)] }))

  const removeWhere = (isGone: (id: string) => boolean) => {
    const stays = ({ id }: { id: string }) => !isGone(id)
    store.setState((all) => ({
      images: all.images.filter(stays),
      files: all.files.filter(stays),
      directories: all.directories.filter(stays),
      references: all.references.filter(({ fileId }) => !isGone(fileId)),
    }))
  }

  /** Adds attachments that already have previews. */
  const receive = (sent: SentAttachments) => store.setState((all) => joinAttachments(sent, all))

  return {
    sources,
    waiting,
    hasAny: attachmentIds(waiting).length > 0,
    /** Names of the attachments that would be lost on a reload. */
    unkept: scope ? namesOfUnstoredAttachments(waiting) : attachmentNames(waiting),
    isSending,
    setIsSending: (next: boolean) => store.setState({ isSending: next }),

    fileInput,
    folderInput,
    openSource,
    open: (source: AttachSource) => {
      // The file dialog has to open directly in the click handler. After an `await`, browsers may refuse to open it.
      if (source === 'files') fileInput.current?.click()
      else if (source === 'folder') void pickFolder(folderInput.current, addDirectory)
      else if (source === 'skills' && openSkills) openSkills()
      else if (source === 'drive' && openDrive) openDrive()
      else setOpenSource(source)
    },
    close: () => setOpenSource(null),

    /** Adds files of any type that were picked, pasted or dropped. */
    addPicked: (files: readonly File[]) => add(capFileCount(files, MAX_ATTACHMENTS_PER_SEND).map((file) => ({ file }))),
    addFromAlbum: (images: readonly PickedImage[]) => add(images),
    addDirectory,
    addReferences: (items: readonly ReferencedMedia[]) =>
      store.setState((all) => ({ references: mergeReferences(all.references, items) })),

    remove: (id: string) => {
      releasePreviews([...images, ...files].filter((item) => item.id === id))
      const directory = directories.find((item) => item.id === id)
      if (directory) void releaseNativeDirectoryTree(directory.tree)
      removeWhere((each) => each === id)
    },
    /** Turns an image that this browser can't decode, and so can't compress for the upload, into a plain file. */
    sendAsFile: (id: string) => {
      const image = images.find((each) => each.id === id)
      if (!image) return
      releasePreviews([image])
      store.setState((all) => ({
        images: all.images.filter((each) => each !== image),
        // Files are uploaded in the order of this list, so the image has to keep its position.
        files: [...all.files, { ...toPendingFile(image.file), order: image.order }].sort(
          (one, other) => (one.order ?? 0) - (other.order ?? 0),
        ),
      }))
    },
    handleReorderPendingEntries: (ids: readonly string[]) => {
      const arranged = reorderAttachmentEntries(images, files, ids)
      if (arranged) store.setState(arranged)
    },
    /**
     * Removes attachments from the composer when the message list shows them. Unlike `remove`, doesn't revoke their
     * preview URLs, because the list uses them.
     */
    handOver: (ids: readonly string[]) => removeWhere((id) => ids.includes(id)),
    /**
     * Shows attachments in the composer again, after they could not be sent. They get new preview URLs, because
     * the failed message in the list still uses the old ones, and `remove` would revoke them.
     */
    takeBack: (sent: SentAttachments) =>
      receive({
        ...sent,
        images: sent.images.map((image) => ({ ...image, url: pictureUrl(image.file) })),
        files: sent.files.map((file) => ({ ...file, previewUrl: file.previewUrl && createPreviewUrl(file.file) })),
      }),
    receive,
  }
}
