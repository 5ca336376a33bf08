import { Plus } from 'lucide-react'
import { startTransition, Suspense, useEffect, useState } from 'react'
import { cn } from '@/ui/cn'
import { lazyWithFallback } from '@/ui/page/lazyWithFallback'
import { CapsuleButton } from '../CapsuleButton'
import type { AttachMenuItem } from './attachMenuItems'

const loadMenu = async () => (await import('./AttachMenu')).AttachMenu
const AttachMenu = lazyWithFallback(loadMenu)

interface AttachButtonProps {
  items: readonly AttachMenuItem[]
  disabled: boolean
  /** On phones: the menu that opens below the field. */
  menu?: { isOpen: boolean; toggle: () => void }
}

/** The "+" button. It opens a menu, or the file dialog where files are the only thing to attach. */
export function AttachButton({ items, disabled, menu }: AttachButtonProps) {
  const [wasClicked, setWasClicked] = useState(false)
  const files = items.find(({ id }) => id === 'files')
  // The file dialog offers pictures too, so it can replace the entry for the album.
  const areAllFiles = items.every(({ id }) => id === 'files' || id === 'album')
  const needsMenu = !menu && !(files && areAllFiles)
  useEffect(() => {
    if (needsMenu) loadMenu().catch(() => undefined) // The first click tries again.
  }, [needsMenu])
  const button = (label: string, onClick?: () => void, isExpanded = menu?.isOpen) => (
    <CapsuleButton
      testId="chat-attach-button"
      label={label}
      isExpanded={isExpanded}
      disabled={disabled}
      onClick={onClick}
    >
      <Plus size={20} className={cn('transition-transform duration-base', menu?.isOpen && 'rotate-45')} />
    </CapsuleButton>
  )
  if (menu) return button(menu.isOpen ? '收起' : '添加附件', menu.toggle)
  if (files && areAllFiles) return button('上传文件或图片', files.run)
  // The button of `AttachMenu` replaces this one only after the first click. If the buttons were exchanged while the
  // user presses, the browser would send no click, and nothing would open.
  return (
    <Suspense>
      {wasClicked ? (
        <AttachMenu items={items} disabled={disabled} />
      ) : (
        button('添加附件', () => startTransition(() => setWasClicked(true)), false)
      )}
    </Suspense>
  )
}
