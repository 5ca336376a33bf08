import { Camera, FileText, FolderUp, HardDrive, Image, Phone, Sparkles, type LucideIcon } from 'lucide-react'
import type { AttachSource } from '@/chat/engine/attachments/attachSources'
import type { ChatAttachments } from '@/chat/engine/attachments/useChatAttachments'

export interface AttachMenuItem {
  id: string
  label: string
  icon: LucideIcon
  run: () => void
}

const SOURCES: Record<AttachSource, Pick<AttachMenuItem, 'label' | 'icon'>> = {
  album: { label: '相册', icon: Image },
  camera: { label: '拍摄', icon: Camera },
  files: { label: '文件', icon: FileText },
  folder: { label: '文件夹', icon: FolderUp },
  drive: { label: '网盘', icon: HardDrive },
  skills: { label: '技能', icon: Sparkles },
}

/** What the attachment menu offers in this composer. */
export const attachMenuItems = ({ sources, open }: ChatAttachments, onStartCall?: () => void): AttachMenuItem[] => [
  ...sources.map((source) => ({ id: source, ...SOURCES[source], run: () => open(source) })),
  ...(onStartCall ? [{ id: 'call', label: '打电话', icon: Phone, run: onStartCall }] : []),
]
