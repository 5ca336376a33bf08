import { copyWithToast } from '@/ui/form/copyWithToast'

export const copyDraftText = async (text: string, what: string): Promise<boolean> =>
  copyWithToast(text, `已复制${what}`, '复制失败，请长按卡片内的文字复制')
