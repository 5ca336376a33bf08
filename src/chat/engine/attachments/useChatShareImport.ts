import { useEffect, useEffectEvent } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { nextAttachmentOrder, toPendingFile, type PendingFile, type PendingImage } from './pendingAttachments'
import { useChatShareImportStore, type ShareImportItem } from './shareImportStores'
import type { ChatAttachments } from './useChatAttachments'

interface ShareImportOptions extends Pick<ChatAttachments, 'receive'> {
  /** Only true in the chat with the assistant, which receives content shared from other apps. */
  enabled: boolean
  setInput: (change: (input: string) => string) => void
}

/** Puts content shared from other apps into the composer. The user decides when to send it. */
export function useChatShareImport({ enabled, setInput, receive }: ShareImportOptions): void {
  const isWaiting = useChatShareImportStore(({ pendingImport, pendingText }) => Boolean(pendingImport ?? pendingText))

  const take = useEffectEvent(() => {
    const shared = useChatShareImportStore.getState()
    const items = shared.consumePendingImport() ?? []
    const text = shared.consumePendingText()
    if (!items.length && !text) return
    const images = items.filter(({ type }) => type === 'image').map(toImage)
    const files = items.filter(({ type }) => type !== 'image').map(toFile)
    receive({ images, files, directories: [], references: [] })
    if (text) {
      setInput((input) => (input.trim() ? `${input}\n${text}` : text))
      appLogger.info('[ChatShareImport] 单条消息分享已写入输入框', { length: text.length })
    }
    const counts = { images: images.length, files: files.length, text: text ? 1 : 0 }
    appLogger.info('[ChatShareImport] 系统分享内容已合入聊天页', counts)
  })

  useEffect(() => {
    if (!enabled || !isWaiting) return
    // Wait until the composer has restored its draft. Otherwise the draft or the shared text could be lost.
    const timer = setTimeout(() => take())
    return () => clearTimeout(timer)
  }, [enabled, isWaiting])
}

const toImage = ({ id, url, file, videoFile, exif }: ShareImportItem): PendingImage => ({
  id,
  url,
  file,
  videoFile,
  exif,
  order: nextAttachmentOrder(),
})

const toFile = ({ id, name, size, file }: ShareImportItem): PendingFile => ({ ...toPendingFile(file), id, name, size })
