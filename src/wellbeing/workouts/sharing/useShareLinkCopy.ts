/*
 * Adds success and failure toasts to `useCopied`, and passes its `copied` and `copy` through
 * unchanged.
 */
import { toast } from 'sonner'
import { useCopied } from '@/ui/form/useCopied'

export function useShareLinkCopy() {
  const { copied, copy } = useCopied()
  return {
    copied,
    copy,
    copyAndTell: async (link: string) => {
      if (await copy(link)) toast.success('分享链接已复制')
      else toast.error('复制失败，请手动复制')
    },
  }
}
