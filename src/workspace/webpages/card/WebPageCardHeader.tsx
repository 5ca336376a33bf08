import { AppWindow } from 'lucide-react'
import type { ReactNode } from 'react'
import { TOUCH_AREA } from '@/ui/form/touchArea'

interface WebPageCardHeaderProps {
  title: string
  isDeleted?: boolean
  isOpen?: boolean
  onToggle?: () => void
  rightSlot?: ReactNode
}

export function WebPageCardHeader({ title, isDeleted = false, isOpen, onToggle, rightSlot }: WebPageCardHeaderProps) {
  const name = (
    <>
      <AppWindow size={20} className="shrink-0 text-muted-foreground" aria-hidden />
      <span className="min-w-0">
        <span className="block truncate font-semibold">{isDeleted ? '网页已删除' : title || 'AI 生成网页'}</span>
        {isDeleted && <span className="block text-xs text-muted-foreground">该网页已移入回收站</span>}
      </span>
    </>
  )
  return (
    <header className="flex items-center gap-2">
      {onToggle && !isDeleted ? (
        <button
          type="button"
          aria-expanded={isOpen}
          onClick={onToggle}
          className={`${TOUCH_AREA} flex min-w-0 flex-1 items-center gap-2 text-left`}
        >
          {name}
        </button>
      ) : (
        <span className="flex min-w-0 flex-1 items-center gap-2">{name}</span>
      )}
      {!isDeleted && rightSlot}
    </header>
  )
}
