import { toast } from 'sonner'
import { describeMessage } from '@/chat/engine/summaries/messageTexts'
import type { ChatMessage } from '@/chat/engine/types'
import { appLogger } from '@/core/log/appLogger'
import { copyTextToClipboard } from '@/core/text/copyTextToClipboard'

/** Copied in place of a jotting without text. */
const LABELS: Partial<Record<ChatMessage['type'], string>> = {
  image: '[图片]',
  video: '[视频]',
  audio: '[音频]',
  file: '[文件]',
  location: '[位置]',
}

/** Copies jottings to the clipboard, one per line. False if nothing could be copied. */
export async function copyJottings(jottings: readonly ChatMessage[]): Promise<boolean> {
  const words = jottings.map((jotting) => describeMessage(jotting).trim() || LABELS[jotting.type])
  const text = words.filter(Boolean).join('\n')
  if (!text) {
    toast.info('所选随记没有可复制的文字')
    return false
  }
  if (!(await copyTextToClipboard(text))) {
    appLogger.error('[PersistentNotes] 复制所选随记失败')
    toast.error('复制失败，请重试')
    return false
  }
  toast.success(`已复制 ${jottings.length} 条随记`)
  return true
}
