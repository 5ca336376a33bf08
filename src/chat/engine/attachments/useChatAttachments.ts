import { useEffect, useRef, useState } from 'react'
import { useStore } from 'zustand'
import { addressOfBytes } from '@/core/device/addressOfBytes'
import { capFileCount } from '@/media/picker/capFileCount'
import type { PickedImage } from '@/media/picker/PickedImage'
import type { DirectoryTree } from '@/services/uploads/folders/DirectoryTree'
import { releaseNativeDirectoryTree } from '@/services/uploads/folders/nativeFolders'
import { earlyToast } from '@/ui/overlays/earlyToast'
import { MAX_ATTACHMENTS_PER_SEND } from '../chatConstants'
import { checkAttachmentSize } from './attachmentKinds'
import type { AttachSource } from './attachSources'
import { followPrivacy, joinAttachments, namesOfUnkept, shelfOf } from './keptAttachments'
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
  /** For a host with skills of its own. */
  openSkills?: () => void
  /** The same for files of the drive. */
  openDrive?: () => void
  /** Where they belong: they are kept there as its draft is. Otherwise they go with the composer. */
  scope?: string
}

/** What waits in one composer to be sent along with its text, and the ways by which it got there. */
export function useChatAttachments(
  sources: readonly AttachSource[] = [],
  { openSkills, openDrive, scope = '' }: ChatAttachmentsOptions = {},
) {
  // Also when this composer is gone: its place has what arrives then.
  const [shelf] = useState(() => shelfOf(scope))
  const { isUnderWay, quoted: _, ...waiting } = useStore(shelf)
  const { images, files, directories } = waiting
  const [openSource, setOpenSource] = useState<AttachSource | null>(null)
  const fileInput = useRef<HTMLInputElement>(null)
  const folderInput = useRef<HTMLInputElement>(null)

  useEffect(() => {
    if (scope) return undefined
    const stopWatching = followPrivacy(shelf)
    return () => {
      stopWatching()
      const left = shelf.getState()
      releasePreviews([...left.images, ...left.files])
      left.directories.forEach(({ tree }) => void releaseNativeDirectoryTree(tree))
    }
  }, [scope, shelf])

  useEffect(() => {
    for (const { id, file } of images.filter(({ url }) => !url))
      void addressOfBytes(file).then((url) =>
        shelf.setState((all) => ({ images: all.images.map((each) => (each.id === id ? { ...each, url } : each)) })),
      )
  }, [images, shelf])

  /** Each gets its place as it comes, whatever it is. */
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
    shelf.setState((all) => ({ images: [...all.images, ...images], files: [...all.files, ...files] }))
  }
  const addDirectory = (tree: DirectoryTree) =>
    shelf.setState((all) => ({ directories: [...all.directories, toPendingDirectory(tree)] }))

  const letGo = (isGone: (id: string) => boolean) => {
    const stays = ({ id }: { id: string }) => !isGone(id)
    shelf.setState((all) => ({
      images: all.images.filter(stays),
      files: all.files.filter(stays),
      directories: all.directories.filter(stays),
      references: all.references.filter(({ fileId }) => !isGone(fileId)),
    }))
  }

  /** What has its previews already. It stands ahead of what is being gathered here. */
  const receive = (sent: SentAttachments) => shelf.setState((all) => joinAttachments(sent, all))

  return {
    sources,
    waiting,
    hasAny: attachmentIds(waiting).length > 0,
    /** Names of what a reload would cost. */
    unkept: scope ? namesOfUnkept(waiting) : attachmentNames(waiting),
    isUnderWay,
    setIsUnderWay: (next: boolean) => shelf.setState({ isUnderWay: next }),

    fileInput,
    folderInput,
    openSource,
    open: (source: AttachSource) => {
      // A browser opens its dialogs only while it handles the user's press.
      if (source === 'files') fileInput.current?.click()
      else if (source === 'folder') void pickFolder(folderInput.current, addDirectory)
      else if (source === 'skills' && openSkills) openSkills()
      else if (source === 'drive' && openDrive) openDrive()
      else setOpenSource(source)
    },
    close: () => setOpenSource(null),

    /** Files of any kind, as they were picked, pasted or dropped. */
    addPicked: (files: readonly File[]) => add(capFileCount(files, MAX_ATTACHMENTS_PER_SEND).map((file) => ({ file }))),
    addFromAlbum: (images: readonly PickedImage[]) => add(images),
    addDirectory,
    addReferences: (items: readonly ReferencedMedia[]) =>
      shelf.setState((all) => ({ references: mergeReferences(all.references, items) })),

    remove: (id: string) => {
      releasePreviews([...images, ...files].filter((item) => item.id === id))
      const directory = directories.find((item) => item.id === id)
      if (directory) void releaseNativeDirectoryTree(directory.tree)
      letGo((each) => each === id)
    },
    /** For a picture that this browser can't draw: it could not make it smaller either. */
    sendAsFile: (id: string) => {
      const image = images.find((each) => each.id === id)
      if (!image) return
      releasePreviews([image])
      shelf.setState((all) => ({
        images: all.images.filter((each) => each !== image),
        // At its own place: they go up as they stand in the list.
        files: [...all.files, { ...toPendingFile(image.file), order: image.order }].sort(
          (one, other) => (one.order ?? 0) - (other.order ?? 0),
        ),
      }))
    },
    handleReorderPendingEntries: (ids: readonly string[]) => {
      const arranged = reorderAttachmentEntries(images, files, ids)
      if (arranged) shelf.setState(arranged)
    },
    /** They are on their way. The list that shows them releases their previews. */
    handOver: (ids: readonly string[]) => letGo((id) => ids.includes(id)),
    /** What could not be sent waits again. Its failed message goes on showing the old preview. */
    takeBack: (sent: SentAttachments) =>
      receive({
        ...sent,
        images: sent.images.map((image) => ({ ...image, url: pictureUrl(image.file) })),
        files: sent.files.map((file) => ({ ...file, previewUrl: file.previewUrl && createPreviewUrl(file.file) })),
      }),
    receive,
  }
}
