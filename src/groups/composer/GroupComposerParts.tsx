import { CircleAlert, Sparkles, X } from 'lucide-react'
import { CapsuleButton } from '@/chat/screen/composer/CapsuleButton'
import { Button } from '@/ui/form/Button'

interface AskToggleProps {
  isOn: boolean
  onChange: (isOn: boolean) => void
}

/** Toggles whether the next message is sent to the assistant. */
export const AskToggle = ({ isOn, onChange }: AskToggleProps) => (
  <CapsuleButton
    label="让小汐回复"
    isPressed={isOn}
    keepsFocus
    onClick={() => onChange(!isOn)}
    className={isOn ? 'bg-primary-soft text-primary inset-ring inset-ring-primary-line' : undefined}
  >
    <Sparkles size={20} />
  </CapsuleButton>
)

interface GroupAgentErrorBannerProps {
  reason: string
  /** Only set for the member who has asked the question. */
  onRetry?: () => void
  onClose: () => void
}

export const GroupAgentErrorBanner = ({ reason, onRetry, onClose }: GroupAgentErrorBannerProps) => (
  <div
    role="alert"
    data-surface="raised"
    className="mb-2 flex min-h-touch items-center gap-2 rounded-card py-1 pr-1 pl-3.5 text-sm"
  >
    <CircleAlert size={16} aria-hidden className="shrink-0 text-destructive" />
    <p className="min-w-0 grow truncate">{reason}</p>
    {onRetry && (
      <Button variant="secondary" size="sm" onClick={onRetry}>
        重试
      </Button>
    )}
    <Button variant="ghost" size="icon-sm" aria-label="关闭错误提示" onClick={onClose}>
      <X size={16} aria-hidden />
    </Button>
  </div>
)
