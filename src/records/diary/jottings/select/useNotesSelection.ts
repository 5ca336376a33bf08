import { useState } from 'react'
import { toast } from 'sonner'
import type { ChatMessage } from '@/chat/engine/types'
import { describeMessage } from '@/chat/screen/messages/messageTexts'
import { appLogger } from '@/core/log/appLogger'
import { copyTextToClipboard } from '@/core/text/copyTextToClipboard'
import { useExitMultiSelectOnBack } from './useExitMultiSelectOnBack'

/** What stands for a jotting without words. */
const LABELS: Partial<Record<ChatMessage['type'], string>> = {
  image: '[图片]',
  video: '[视频]',
  audio: '[音频]',
  file: '[文件]',
  location: '[位置]',
}

/** Several jottings at once, in the order of the list. */
export function useNotesSelection(messages: readonly ChatMessage[]) {
  const [selectedMessageIds, setSelectedMessageIds] = useState<readonly string[] | null>(null)
  const exitSelection = () => setSelectedMessageIds(null)
  useExitMultiSelectOnBack({ active: selectedMessageIds !== null, onCancel: exitSelection })
  const selectedMessages = messages.filter(({ id }) => selectedMessageIds?.includes(id))
  return {
    selectionMode: selectedMessageIds !== null,
    selectedMessageIds: selectedMessageIds ?? [],
    startMultiSelect: ({ id }: ChatMessage) => setSelectedMessageIds([id]),
    toggleSelectedMessage: (id: string) =>
      setSelectedMessageIds((ids) => (ids?.includes(id) ? ids.filter((each) => each !== id) : [...(ids ?? []), id])),
    exitSelection,
    handleCopySelected: async () => {
      const words = selectedMessages.map((message) => describeMessage(message).trim() || LABELS[message.type])
      const text = words.filter(Boolean).join('\n')
      if (!text) {
        toast.info('所选随记没有可复制的文字')
        return
      }
      if (await copyTextToClipboard(text)) {
        toast.success(`已复制 ${selectedMessages.length} 条随记`)
        exitSelection()
      } else {
        appLogger.error('[PersistentNotes] 复制所选随记失败')
        toast.error('复制失败，请重试')
      }
    },
  }
}
