import { ArrowUp, LoaderCircle, Square } from 'lucide-react'
import { useEffect, useRef, type MouseEvent, type PointerEvent, type ReactNode } from 'react'
import { cn } from '@/ui/cn'
import { TOUCH_AREA } from '@/ui/form/touchArea'

/** So soon after the first tap a second one still means the same. */
const SECOND_TAP_MS = 500
/** So soon after the end of a reply a press was meant to stop it, and not to send the half-written next sentence. */
const LATE_STOP_MS = 300
/** Outside of the button: the field is empty then, and another one lies in its place. */
let pressedAt = -Infinity

/**
 * Of two quick taps on "send" or "stop" the second would stop the answer or the task, or begin a recording. A busy
 * device handles it late.
 */
export const isSecondTap = ({ timeStamp }: MouseEvent): boolean => timeStamp - pressedAt < SECOND_TAP_MS

export const onFirstTap = (act?: () => void) => (event: MouseEvent) => {
  if (isSecondTap(event)) return
  pressedAt = event.timeStamp
  act?.()
}

interface SendButtonProps {
  isLoading: boolean
  /** Attachments are still on their way. */
  isBlocked: boolean
  disabled?: boolean
  onClick?: () => void
}

export function SendButton({ isLoading, isBlocked, disabled, onClick }: SendButtonProps) {
  const label = isBlocked ? '正在上传附件，请稍候' : isLoading ? '停止回复' : '发送消息'
  const endedAt = useRef(-Infinity)
  useEffect(() => {
    if (!isLoading) return undefined
    return () => {
      endedAt.current = performance.now()
    }
  }, [isLoading])
  const press = (event: MouseEvent) => {
    if (isLoading ? isSecondTap(event) : event.timeStamp - endedAt.current < LATE_STOP_MS) return
    pressedAt = event.timeStamp
    onClick?.()
  }
  return (
    <CapsuleButton
      testId="chat-send-button"
      label={label}
      disabled={isBlocked || disabled}
      onClick={press}
      keepsFocus
      className="bg-action text-action-foreground hover:bg-action-hover"
    >
      {isBlocked ? (
        <LoaderCircle size={20} className="animate-spin" />
      ) : isLoading ? (
        <Square size={14} fill="currentColor" />
      ) : (
        <ArrowUp size={20} strokeWidth={2.25} />
      )}
    </CapsuleButton>
  )
}

interface CapsuleButtonProps {
  label: string
  /** Says more than the name, to those who point at it. */
  title?: string
  testId?: string
  /** Of a menu that the button opens. */
  isExpanded?: boolean
  /** Of one that turns something on and off. */
  isPressed?: boolean
  disabled?: boolean
  /** The field stays in use, and with it a phone's keyboard. */
  keepsFocus?: boolean
  onPointerDown?: (event: PointerEvent) => void
  onClick?: (event: MouseEvent) => void
  className?: string
  children: ReactNode
}

export const CAPSULE_BUTTON_CLASS = cn(
  'ui-control mb-1.5 grid size-9 shrink-0 place-items-center rounded-full hover:bg-fill disabled:opacity-50',
  TOUCH_AREA,
)

/** The round buttons within the composer's capsule. */
export const CapsuleButton = ({
  label,
  title = label,
  testId,
  isExpanded,
  isPressed,
  disabled,
  keepsFocus = false,
  onPointerDown,
  onClick,
  className,
  children,
}: CapsuleButtonProps) => (
  <button
    type="button"
    data-testid={testId}
    aria-label={label}
    title={title}
    aria-expanded={isExpanded}
    aria-pressed={isPressed}
    disabled={disabled}
    onPointerDown={onPointerDown}
    onMouseDown={(event) => keepsFocus && event.preventDefault()}
    onClick={onClick}
    className={cn(CAPSULE_BUTTON_CLASS, className)}
  >
    {children}
  </button>
)
