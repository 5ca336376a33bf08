import { Trash2 } from 'lucide-react'
import { useRef, useState } from 'react'
import { Button } from '@/ui/form/Button'

interface TwoTapDeleteButtonProps {
  label: string
  /** The user is told of a failure by whoever deletes. */
  onDelete: () => Promise<unknown>
  onDeleted: () => void
}

/** Deletes at the second tap. Armed by the first, it says so. */
export function TwoTapDeleteButton({ label, onDelete, onDeleted }: TwoTapDeleteButtonProps) {
  const [isArmed, setArmed] = useState(false)
  const [isBusy, setBusy] = useState(false)
  const button = useRef<HTMLButtonElement>(null)
  const press = async () => {
    if (!isArmed) return setArmed(true)
    setBusy(true)
    try {
      await onDelete()
      // Over a slow link the user may have closed the sheet, and opened it for another todo.
      if (button.current) onDeleted()
    } catch {
      // The todo is still there, and so is the button.
    } finally {
      setBusy(false)
    }
  }
  return (
    <Button
      ref={button}
      size="lg"
      variant={isArmed ? 'destructive' : 'ghost'}
      busy={isBusy}
      onClick={() => void press()}
    >
      {!isBusy && <Trash2 size={18} aria-hidden />}
      {isArmed ? '再次点击确认删除' : label}
    </Button>
  )
}
