import { useEffect, useEffectEvent } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { nextAttachmentOrder, toPendingFile, type PendingFile, type PendingImage } from './pendingAttachments'
import { useChatShareImportStore, type ShareImportItem } from './shareImportStores'
import type { ChatAttachments } from './useChatAttachments'

interface ShareImportOptions extends Pick<ChatAttachments, 'receive'> {
  /** Only the assistant's own chat takes what other apps share. */
  enabled: boolean
  setInput: (change: (input: string) => string) => void
}

/** Puts what other apps shared into the composer. Sending it stays with the user. */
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
    // In the next turn: by then the composer has its draft back, and an effect that React only tries out is over.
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
