import { useEffect, useEffectEvent } from 'react'
import { toast } from 'sonner'
import { usePageActivity } from '@/core/activity/PageActivity'
import { registerBackInterceptor } from '@/core/navigation/BackInterceptorStack'

interface ExitOnBackOptions {
  active: boolean
  onCancel: () => void
}

/** The back action first ends a selection; the page stays. */
export function useExitMultiSelectOnBack({ active, onCancel }: ExitOnBackOptions): void {
  const { pageActive, segmentActive } = usePageActivity()
  const isSelecting = active && pageActive && segmentActive
  const cancel = useEffectEvent(() => {
    onCancel()
    toast.info('已退出多选')
    return true
  })
  useEffect(() => (isSelecting ? registerBackInterceptor(() => cancel()) : undefined), [isSelecting])
}
