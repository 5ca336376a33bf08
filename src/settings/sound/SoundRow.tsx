/*
 * Draws one row of a sound list as a native radio button with a preview button beside it. The
 * input is hidden visually but still takes focus and arrow keys, and the row draws the outline for
 * it. The label stretches over the whole row, so a click anywhere selects the sound. The preview
 * button lies outside the label and is positioned above it, which is why pressing it doesn't
 * select.
 */
import { Check, LoaderCircle, Play, Square } from 'lucide-react'
import type { ReactNode } from 'react'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'

interface SoundRowProps {
  /** The name of the radio group, within which the arrow keys change the selection. */
  group: string
  /**
   * Also the accessible name of the radio button, even when `children` replace the visible text.
   */
  name: string
  /**
   * The parent owns the selection. The row changes once the parent has handled `onChoose` and
   * passes a new value.
   */
  isChosen: boolean
  onChoose: () => void
  /** Shown instead of the plain name. */
  children?: ReactNode
  /**
   * Without `text` the button shrinks to an icon, so `label` has to describe the action to screen
   * readers. While `isBusy` is set a spinner replaces the icon, but the button can still be
   * pressed.
   */
  preview: { label: string; text?: string; isPlaying: boolean; isBusy?: boolean; onPress: () => void }
}

/** A sound that the user can select or preview. Previewing doesn't select it. */
export function SoundRow({ group, name, isChosen, onChoose, children, preview }: SoundRowProps) {
  const Icon = preview.isPlaying ? Square : Play
  return (
    <div
      className={cn(
        'relative flex min-h-row items-center gap-3 px-4 py-2.5 transition-colors before:absolute before:top-0 before:right-0 before:left-12 before:h-px before:bg-border first:before:hidden md:text-sm',
        'has-[input:focus-visible]:outline-2 has-[input:focus-visible]:-outline-offset-2 has-[input:focus-visible]:outline-ring',
        isChosen ? 'bg-primary-soft' : 'hover:bg-fill',
      )}
    >
      <label className="flex min-w-0 grow cursor-pointer items-center gap-3 after:absolute after:inset-0">
        <input type="radio" name={group} aria-label={name} checked={isChosen} onChange={onChoose} className="sr-only" />
        <span
          aria-hidden
          className={cn(
            'grid size-5 shrink-0 place-items-center rounded-full border-[1.5px] text-primary',
            isChosen ? 'border-transparent bg-primary-soft' : 'border-input',
          )}
        >
          {isChosen && <Check size={14} strokeWidth={2.75} />}
        </span>
        <span className="min-w-0 grow">{children ?? name}</span>
      </label>
      <Button
        variant="secondary"
        size={preview.text ? 'sm' : 'icon-sm'}
        aria-label={preview.label}
        aria-busy={preview.isBusy}
        className={cn('relative rounded-full', preview.isPlaying && 'text-primary')}
        onClick={preview.onPress}
      >
        {preview.isBusy ? (
          <LoaderCircle className="size-4 animate-spin" aria-hidden />
        ) : (
          <Icon className="size-4 fill-current" aria-hidden />
        )}
        {preview.text}
      </Button>
    </div>
  )
}
