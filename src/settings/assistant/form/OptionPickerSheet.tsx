import { Check } from 'lucide-react'
import type { ReactNode } from 'react'
import { cn } from '@/ui/cn'
import { SettingsSheet } from './SettingsSheet'

export interface SettingOption<Value extends string = string> {
  value: Value
  label: string
  description: string
  icon?: ReactNode
}

interface OptionPickerSheetProps<Value extends string> {
  open: boolean
  title: string
  options: readonly SettingOption<Value>[]
  value: string | undefined
  onSelect: (value: Value) => void
  onClose: () => void
}

/** A sheet with a list of options. Choosing one closes it. */
export function OptionPickerSheet<Value extends string>(props: OptionPickerSheetProps<Value>) {
  const { open, title, options, value, onSelect, onClose } = props
  return (
    <SettingsSheet open={open} onOpenChange={onClose} title={title} layerClassName="z-picker">
      <div role="group" aria-label={title} className="grid gap-2">
        {options.map((option) => {
          const isChosen = option.value === value
          return (
            <button
              key={option.value}
              type="button"
              aria-pressed={isChosen}
              onClick={() => {
                onSelect(option.value)
                onClose()
              }}
              className={cn(
                'ui-control flex min-h-row items-center gap-3 rounded-control border px-4 py-2.5 text-left',
                isChosen ? 'border-primary-line bg-primary-soft' : 'border-transparent bg-fill hover:bg-fill-hover',
              )}
            >
              {option.icon && (
                <span className={cn('shrink-0', isChosen ? 'text-primary' : 'text-muted-foreground')}>
                  {option.icon}
                </span>
              )}
              <span className="min-w-0 grow">
                <span className={cn('block', isChosen && 'font-semibold')}>{option.label}</span>
                <span className="mt-0.5 block text-xs text-muted-foreground">{option.description}</span>
              </span>
              {isChosen && <Check size={20} aria-hidden className="shrink-0 text-primary" />}
            </button>
          )
        })}
      </div>
    </SettingsSheet>
  )
}
