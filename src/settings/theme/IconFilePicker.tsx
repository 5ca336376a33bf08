import { drivePicker } from '@/chat/screen/composer/attach/drivePicker'
import type { FilePickerProps } from './ThemeIconReplacementSection'

export const IconFilePicker = ({ open, onOpenChange, onConfirm }: FilePickerProps) =>
  open && drivePicker.Sheet && <drivePicker.Sheet onClose={() => onOpenChange(false)} onConfirm={onConfirm} />
