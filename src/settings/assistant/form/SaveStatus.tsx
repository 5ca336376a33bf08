import { useEffect } from 'react'
import { cn } from '@/ui/cn'
import { forgetOutcome, useSettingsEdits } from '../data/settingsEdits'

/** How saving goes. It lies beside other things, so that nothing moves when it speaks. */
export function SaveStatus({ otherwise, className }: { otherwise?: string; className?: string }) {
  const { pending, error, notice } = useSettingsEdits()
  useEffect(() => forgetOutcome, [])
  const text = error || (pending ? '正在保存…' : notice || otherwise)
  return (
    <p
      role={error ? 'alert' : 'status'}
      className={cn(
        'text-xs break-keep wrap-anywhere',
        error ? 'text-destructive' : 'text-muted-foreground',
        className,
      )}
    >
      {text}
    </p>
  )
}
