import { FileText, Globe, Image, Music, Video, type LucideIcon } from 'lucide-react'
import type { ReferencedMedia } from '@/chat/engine/attachments/referencedMedia'

/** Labels and icons of drive items that a message refers to. */
export const DRIVE_KINDS: Record<ReferencedMedia['type'], { label: string; icon: LucideIcon }> = {
  image: { label: '图片', icon: Image },
  video: { label: '视频', icon: Video },
  audio: { label: '音频', icon: Music },
  file: { label: '文档', icon: FileText },
  webpage: { label: '网页', icon: Globe },
}
