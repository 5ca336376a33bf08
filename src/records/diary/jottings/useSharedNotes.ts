import { useEffect, useEffectEvent } from 'react'
import { nextAttachmentOrder, toPendingFile } from '@/chat/engine/attachments/pendingAttachments'
import { useNotesShareImportStore } from '@/chat/engine/attachments/shareImportStores'
import { MAX_ATTACHMENTS_PER_SEND } from '@/chat/engine/chatConstants'
import { useComposer } from '@/chat/screen/composer/ComposerContext'
import { appLogger } from '@/core/log/appLogger'

/** Puts texts and files that other apps share into the surrounding composer. The user decides whether to send them. */
export function useSharedNotes(): void {
  const { text, setText, attachments } = useComposer()
  const isWaiting = useNotesShareImportStore(({ pendingImport, pendingText }) => Boolean(pendingImport ?? pendingText))

  const take = useEffectEvent(() => {
    const shared = useNotesShareImportStore.getState()
    // A jotting can hold a limited number of files, and the others are left out. Files that are already in the composer
    // count too.
    const waiting = (attachments?.waiting.images.length ?? 0) + (attachments?.waiting.files.length ?? 0)
    const items = (shared.consumePendingImport() ?? []).slice(0, Math.max(0, MAX_ATTACHMENTS_PER_SEND - waiting))
    const words = shared.consumePendingText()
    const images = items.flatMap(({ type, name: _name, size: _size, ...image }) =>
      type === 'image' ? [{ ...image, order: nextAttachmentOrder() }] : [],
    )
    const files = items.flatMap(({ type, id, name, file }) =>
      type === 'image' ? [] : [{ ...toPendingFile(file), id, name }],
    )
    attachments?.receive({ images, files, directories: [], references: [] })
    if (words) setText(text.trim() ? `${text}\n${words}` : words)
    const counts = { images: images.length, files: files.length, text: words ? 1 : 0 }
    appLogger.info('[NotesShareImport] 系统分享内容已合入随记页', counts)
  })

  useEffect(() => useNotesShareImportStore.getState().setImportReady(), [])
  useEffect(() => {
    if (!isWaiting) return
    // Waits until the composer has restored its draft. Otherwise the draft would replace the shared text.
    const timer = setTimeout(() => take())
    return () => clearTimeout(timer)
  }, [isWaiting])
}
