import { Check } from 'lucide-react'
import type { ReactNode } from 'react'
import { cn } from '@/ui/cn'

interface PictureChoiceProps {
  label: string
  ariaLabel?: string
  isChosen: boolean
  onChoose: () => void
  children: ReactNode
}

/** An option that is shown as a picture with a label. */
export const PictureChoice = ({ label, ariaLabel, isChosen, onChoose, children }: PictureChoiceProps) => (
  <button
    type="button"
    aria-label={ariaLabel}
    aria-pressed={isChosen}
    onClick={onChoose}
    className={cn(
      'ui-control relative grid min-w-0 justify-items-center gap-1.5 rounded-inner border px-1 py-2 text-xs',
      isChosen ? 'border-primary-line bg-primary-soft' : 'border-transparent hover:bg-fill',
    )}
  >
    {children}
    {label}
    {isChosen && (
      <span className="absolute top-1 right-1 grid size-4 place-items-center rounded-full bg-primary text-primary-foreground">
        <Check size={11} strokeWidth={3} />
      </span>
    )}
  </button>
)
