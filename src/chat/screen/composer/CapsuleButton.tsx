import { ArrowUp, LoaderCircle, Square } from 'lucide-react'
import { useEffect, useRef, type MouseEvent, type PointerEvent, type ReactNode } from 'react'
import { cn } from '@/ui/cn'
import { TOUCH_AREA } from '@/ui/form/touchArea'

/** A second tap within this time is the second half of a double tap. */
const SECOND_TAP_MS = 500
/**
 * A press within this time after the end of a reply was meant to stop the reply. It must not send the text that the
 * user is still writing.
 */
const LATE_STOP_MS = 300
/**
 * Time of the last press. All buttons share it, because another button takes the place of this one after a message was
 * sent.
 */
let pressedAt = -Infinity

/**
 * True for the second half of a double tap on "send" or "stop". By then another button is in the same place: the tap
 * would stop the answer or the task, or start a recording. Compares the times of the events, because a busy device
 * handles them late.
 */
export const isSecondTap = ({ timeStamp }: MouseEvent): boolean => timeStamp - pressedAt < SECOND_TAP_MS

export const onFirstTap = (act?: () => void) => (event: MouseEvent) => {
  if (isSecondTap(event)) return
  pressedAt = event.timeStamp
  act?.()
}

interface SendButtonProps {
  isLoading: boolean
  /** Attachments are still being uploaded. */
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
  /** The tooltip. */
  title?: string
  testId?: string
  /** For a button that opens a menu: whether the menu is open. */
  isExpanded?: boolean
  /** For a toggle button: whether it is switched on. */
  isPressed?: boolean
  disabled?: boolean
  /** Keeps the focus in the text field, so that a phone's keyboard stays open. */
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

/** A round button inside the composer's capsule, the rounded box around the text field. */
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
