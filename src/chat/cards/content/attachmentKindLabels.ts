import { Clapperboard, FileText, Music, type LucideIcon } from 'lucide-react'
import type { AttachmentKind } from '@/chat/engine/attachments/attachmentKinds'

export const ATTACHMENT_KIND_LABELS: Record<AttachmentKind, { label: string; icon: LucideIcon }> = {
  video: { label: '视频', icon: Clapperboard },
  audio: { label: '音频', icon: Music },
  document: { label: '文档', icon: FileText },
}
