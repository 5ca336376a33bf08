import { formatWechatRecordStats } from '@/media/files/chatRecordStats'
import { formatPreviewSize } from '@/media/files/fileKinds'
import type { WechatRecordFileSummary } from '@/services/chatRecordSummaries'

/** The line below the title on the card of an exported chat record. */
export function chatRecordDetails(
  summary: WechatRecordFileSummary | null,
  size: number | undefined,
  isTooLarge: boolean,
): string {
  if (isTooLarge) return `${formatPreviewSize(size!)} · 仅支持下载`
  switch (summary?.status) {
    case 'ready':
      return formatWechatRecordStats(summary)
    case 'pending':
    case 'processing':
      return '正在整理聊天记录…'
    case 'failed':
      return '整理失败，已按原文件预览'
    default:
      return size ? `${formatPreviewSize(size)} · 点击查看聊天记录` : '点击查看聊天记录'
  }
}
