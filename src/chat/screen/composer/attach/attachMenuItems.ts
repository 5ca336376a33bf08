import { Camera, FileText, FolderUp, HardDrive, Image, Phone, Sparkles, type LucideIcon } from 'lucide-react'
import type { AttachSource } from '@/chat/engine/attachments/attachSources'
import type { ChatAttachments } from '@/chat/engine/attachments/useChatAttachments'

/** An entry that the page around the chat adds to the menu. */
export interface AttachEntry {
  label: string
  icon: LucideIcon
  run: () => void
}

export interface AttachMenuItem extends AttachEntry {
  id: string
}

interface MenuAdditions {
  entries?: readonly AttachEntry[]
  onStartCall?: () => void
}

const SOURCES: Record<AttachSource, Pick<AttachMenuItem, 'label' | 'icon'>> = {
  album: { label: '相册', icon: Image },
  camera: { label: '拍摄', icon: Camera },
  files: { label: '文件', icon: FileText },
  folder: { label: '文件夹', icon: FolderUp },
  drive: { label: '网盘', icon: HardDrive },
  skills: { label: '技能', icon: Sparkles },
}

/** The entries of the "+" menu in this composer. */
export const attachMenuItems = (
  { sources, open }: ChatAttachments,
  { entries = [], onStartCall }: MenuAdditions,
): AttachMenuItem[] => [
  ...sources.map((source) => ({ id: source, ...SOURCES[source], run: () => open(source) })),
  ...entries.map((entry) => ({ id: `extra-${entry.label}`, ...entry })),
  ...(onStartCall ? [{ id: 'call', label: '打电话', icon: Phone, run: onStartCall }] : []),
]
