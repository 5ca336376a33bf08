/*
 * Shows how an update ended, with a check or a cross, the message and one button; it doesn't hide
 * itself, so the caller must remove it when `onClose` is called.
 */
import { Check, X } from 'lucide-react'
import { Button } from '@/ui/form/Button'
import { UpdateButtons, UpdateHeading } from './UpdateOverlay'

export interface UpdateResultProps {
  success: boolean
  message: string
  onClose: () => void
}

export const UpdateResult = ({ success, message, closeLabel, onClose }: UpdateResultProps & { closeLabel: string }) => (
  <>
    <UpdateHeading
      icon={success ? Check : X}
      iconClassName={success ? 'text-success' : 'text-destructive'}
      title={message}
    />
    <UpdateButtons>
      <Button variant="secondary" onClick={onClose}>
        {closeLabel}
      </Button>
    </UpdateButtons>
  </>
)
