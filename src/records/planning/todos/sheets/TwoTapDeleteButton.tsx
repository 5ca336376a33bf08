import { Trash2 } from 'lucide-react'
import { useState } from 'react'
import { Button } from '@/ui/form/Button'
import { useBusy } from '@/ui/form/useBusy'

interface TwoTapDeleteButtonProps {
  label: string
  /** Deletes the item. If that fails, this function has to show the error message. */
  onDelete: () => Promise<unknown>
  onDeleted: () => void
}

/** A button that asks for confirmation at the first tap and deletes at the second. */
export function TwoTapDeleteButton({ label, onDelete, onDeleted }: TwoTapDeleteButtonProps) {
  const [isArmed, setArmed] = useState(false)
  const { isBusy, run } = useBusy()
  const press = async () => {
    if (!isArmed) return setArmed(true)
    if (await run(onDelete)) onDeleted()
  }
  return (
    <Button
      size="lg"
      variant={isArmed ? 'destructive' : 'ghost'}
      busy={isBusy}
      data-in-place={isArmed || undefined}
      onClick={() => void press()}
    >
      {!isBusy && <Trash2 size={18} aria-hidden />}
      {isArmed ? '再次点击确认删除' : label}
    </Button>
  )
}
