import { toast } from 'sonner'
import { copyTextToClipboard } from '@/core/text/copyTextToClipboard'

export async function copyDraftText(text: string, what: string): Promise<boolean> {
  const isCopied = await copyTextToClipboard(text)
  if (isCopied) toast.success(`已复制${what}`)
  else toast.error('复制失败，请长按卡片内的文字复制')
  return isCopied
}
