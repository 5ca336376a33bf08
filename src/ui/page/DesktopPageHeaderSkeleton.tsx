import { cn } from '@/ui/cn'
import { useLayoutMode } from '@/ui/layout/useLayoutMode'
import { DesktopHeaderFrame, headerWidthClass, type HeaderWidth } from './DesktopPageHeader'
import { Skeleton } from './Skeleton'

export function DesktopPageHeaderSkeleton({
  sticky = true,
  width = 'content',
}: {
  sticky?: boolean
  width?: HeaderWidth
}) {
  if (useLayoutMode().modeByWidth === 'phone') return null
  return (
    <DesktopHeaderFrame sticky={sticky}>
      <div className={cn('flex h-header items-center gap-3', headerWidthClass(width))}>
        <Skeleton className="size-8" />
        <Skeleton className="h-4 w-24" />
      </div>
    </DesktopHeaderFrame>
  )
}
