import { toast } from 'sonner'
import { describeMessage } from '@/chat/engine/summaries/messageTexts'
import { readAloudText } from '@/chat/engine/summaries/readAloudText'
import type { ChatMessage } from '@/chat/engine/types'
import { copyTextToClipboard } from '@/core/text/copyTextToClipboard'
import { selectedTextIn } from './textSelection'

/**
 * Copies the selected text of a message, otherwise its whole text; a card without text is described in words. `held` is
 * what was selected when the menu was opened, because on phones a press on the menu ends the selection.
 */
export async function copyMessage(message: ChatMessage, box: Element, held = ''): Promise<boolean> {
  const selected = selectedTextIn(box)
  const text = selected || held || describeMessage(message).trim() || readAloudText(message).trim()
  if (!text) {
    toast.error('没有可复制的文字')
    return false
  }
  if (!(await copyTextToClipboard(text))) {
    toast.error('复制失败，请重试')
    return false
  }
  if (selected && selectedTextIn(box) === selected) getSelection()?.removeAllRanges()
  toast.success('已复制')
  return true
}
