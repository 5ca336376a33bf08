import { Plus } from 'lucide-react'
import { Suspense, useState } from 'react'
import { cn } from '@/ui/cn'
import { lazyOrElse } from '@/ui/page/lazyOrElse'
import { CapsuleButton } from '../CapsuleButton'
import type { AttachMenuItem } from './attachMenuItems'

const AttachMenu = lazyOrElse(async () => (await import('./AttachMenu')).AttachMenu)

interface AttachButtonProps {
  items: readonly AttachMenuItem[]
  disabled: boolean
  /** The menu of a phone, which opens below the field. */
  menu?: { isOpen: boolean; toggle: () => void }
}

/** Opens the ways to add something. Where files are the only one, their dialog opens at once. */
export function AttachButton({ items, disabled, menu }: AttachButtonProps) {
  const [isAwaited, setAwaited] = useState(false)
  const files = items.find(({ id }) => id === 'files')
  // Their dialog has the pictures too.
  const areAllFiles = items.every(({ id }) => id === 'files' || id === 'album')
  const button = (label: string, onClick?: () => void) => (
    <CapsuleButton
      testId="chat-attach-button"
      label={label}
      isExpanded={menu?.isOpen}
      disabled={disabled}
      onClick={onClick}
    >
      <Plus size={20} className={cn('transition-transform duration-base', menu?.isOpen && 'rotate-45')} />
    </CapsuleButton>
  )
  if (menu) return button(menu.isOpen ? '收起' : '添加附件', menu.toggle)
  if (files && areAllFiles) return button('上传文件或图片', files.run)
  return (
    <Suspense fallback={button('添加附件', () => setAwaited(true))}>
      <AttachMenu items={items} disabled={disabled} defaultOpen={isAwaited} />
    </Suspense>
  )
}
