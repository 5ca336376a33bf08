import { Trash2 } from 'lucide-react'
import { useState } from 'react'
import { Button } from '@/ui/form/Button'
import { useBusy } from '@/ui/form/useBusy'

interface TwoTapDeleteButtonProps {
  label: string
  /** It tells the user of a failure itself. */
  onDelete: () => Promise<unknown>
  onDeleted: () => void
}

/** Deletes at the second tap. Armed by the first, it says so. */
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
