import { toast } from 'sonner'
import { copyTextToClipboard } from '@/core/text/copyTextToClipboard'

/** Copies a text, and shows in a toast whether that has worked. */
export async function copyWithToast(text: string, copied = '已复制', failed = '复制失败'): Promise<boolean> {
  const isCopied = await copyTextToClipboard(text)
  if (isCopied) toast.success(copied)
  else toast.error(failed)
  return isCopied
}
