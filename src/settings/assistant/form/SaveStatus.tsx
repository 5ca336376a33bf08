import { useEffect } from 'react'
import { cn } from '@/ui/cn'
import { addStatusLine, useSettingsEdits } from '../data/settingsEdits'

/**
 * Shows whether settings are being saved, or why that failed. Place it where a longer text doesn't move other content.
 */
export function SaveStatus({ otherwise, className }: { otherwise?: string; className?: string }) {
  const { pending, error, notice } = useSettingsEdits()
  useEffect(addStatusLine, [])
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
