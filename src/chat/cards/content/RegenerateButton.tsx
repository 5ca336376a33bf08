import { RotateCw } from 'lucide-react'
import { Button } from '@/ui/form/Button'

interface RegenerateButtonProps {
  /** Undefined if the reply can't be regenerated. Nothing is shown then. */
  onRegenerate?: () => void
}

export const RegenerateButton = ({ onRegenerate }: RegenerateButtonProps) =>
  onRegenerate && (
    <div className="mt-2">
      <Button variant="secondary" size="xs" onClick={onRegenerate}>
        <RotateCw size={13} aria-hidden />
        重新生成
      </Button>
    </div>
  )
