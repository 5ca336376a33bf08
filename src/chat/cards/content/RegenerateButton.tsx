import { RotateCw } from 'lucide-react'
import type { ReactNode } from 'react'
import { Button } from '@/ui/form/Button'

/**
 * The button under a reply that can be regenerated; nothing without `onRegenerate`. Call it as a function: it isn't a
 * component.
 */
export const RegenerateButton = (onRegenerate?: () => void): ReactNode =>
  onRegenerate && (
    <div className="mt-2">
      <Button variant="secondary" size="xs" onClick={onRegenerate}>
        <RotateCw size={13} aria-hidden />
        重新生成
      </Button>
    </div>
  )
