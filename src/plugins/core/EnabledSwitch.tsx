import { startTransition, useOptimistic } from 'react'
import { Switch } from '@/ui/form/Switch'

interface EnabledSwitchProps {
  /** The accessible name. */
  label: string
  enabled: boolean
  disabled: boolean
  /** Must not resolve before `enabled` is updated: the switch would go back to the old state in between. */
  onToggle: (enabled: boolean) => Promise<unknown>
  hasCaption?: boolean
}

/** A switch that changes at once, and goes back if the server refuses. */
export function EnabledSwitch({ label, enabled, disabled, onToggle, hasCaption = true }: EnabledSwitchProps) {
  const [isOn, showOn] = useOptimistic(enabled)
  const toggle = (next: boolean) =>
    startTransition(async () => {
      showOn(next)
      await onToggle(next)
    })
  return (
    <span className="grid shrink-0 justify-items-center gap-1 text-2xs text-muted-foreground">
      <Switch aria-label={label} checked={isOn} disabled={disabled} onCheckedChange={toggle} />
      {hasCaption && <span aria-hidden>{isOn ? '已启用' : '已停用'}</span>}
    </span>
  )
}
