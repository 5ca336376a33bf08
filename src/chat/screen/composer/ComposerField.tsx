import {
  Suspense,
  useEffect,
  useRef,
  type ChangeEvent,
  type KeyboardEvent,
  type PointerEvent,
  type RefObject,
} from 'react'
import { isDesktopWeb } from '@/core/platform/platform'
import { isComposing } from '@/ui/form/unlessComposing'
import { lazyWithFallback } from '@/ui/page/lazyWithFallback'
import { useFieldHeight } from './useFieldHeight'

const BigEditor = lazyWithFallback(async () => (await import('./editor/BigEditor')).BigEditor)

/** Turns off the writing suggestions of Edge: the assistant already has its own above the field. */
const NO_PROPOSALS = /Edg\//.test(navigator.userAgent) ? { writingsuggestions: 'false' } : {}

interface ComposerFieldProps {
  ref: RefObject<HTMLTextAreaElement | null>
  text: string
  placeholder: string
  /** `isInWord`: an input method is composing a word, so the text is not final. */
  onChange: (text: string, caret: number, isInWord: boolean) => void
  /** Returns true when a menu has handled the key. */
  onKey: (event: KeyboardEvent) => boolean
  onSend: () => void
  onEngage?: () => void
  onPointerDown?: (event: PointerEvent) => void
  /** Each new value above 0 focuses the field. */
  focusSignal?: number
  hasBigEditor?: boolean
}

/** The text field. It grows with the text. On desktops, Enter sends the message. */
export function ComposerField({
  ref,
  text,
  placeholder,
  onChange,
  onKey,
  onSend,
  onEngage,
  onPointerDown,
  focusSignal = 0,
  hasBigEditor = true,
}: ComposerFieldProps) {
  const composedAt = useRef(-Infinity)
  const isTall = useFieldHeight(ref, text)

  useEffect(() => {
    if (!focusSignal) return
    const timer = setTimeout(() => {
      const field = ref.current
      field?.focus({ preventScroll: true })
      field?.setSelectionRange(field.value.length, field.value.length)
    }, 50)
    return () => clearTimeout(timer)
  }, [ref, focusSignal])

  const handleKeyDown = (event: KeyboardEvent<HTMLTextAreaElement>) => {
    if (onKey(event) || event.key !== 'Enter' || event.shiftKey || !isDesktopWeb()) return
    // The Enter that accepts a word of an input method may arrive just after `compositionend`. It must not send the
    // message.
    if (isComposing(event) || event.timeStamp - composedAt.current < 30) return
    event.preventDefault()
    onSend()
  }
  const handleChange = ({ target, nativeEvent }: ChangeEvent<HTMLTextAreaElement>) =>
    onChange(target.value, target.selectionStart, (nativeEvent as InputEvent).isComposing)
  return (
    <>
      <div className="relative min-w-0 flex-1">
        <textarea
          ref={ref}
          data-chat-input
          {...NO_PROPOSALS}
          rows={1}
          value={text}
          enterKeyHint="enter"
          aria-label={placeholder}
          onChange={handleChange}
          onKeyDown={handleKeyDown}
          onCompositionEnd={(event) => {
            composedAt.current = event.timeStamp
          }}
          onFocus={onEngage}
          onPointerDown={onPointerDown}
          className="block w-full resize-none bg-transparent py-[0.8125rem] text-[0.9375rem] leading-[1.375rem] outline-none"
        />
        {!text && (
          <span
            aria-hidden
            className="pointer-events-none absolute inset-x-0 top-[0.8125rem] truncate text-[0.9375rem] leading-[1.375rem] text-muted-foreground"
          >
            {placeholder}
          </span>
        )}
      </div>
      {hasBigEditor && (
        <Suspense>
          <BigEditor isOffered={isTall} placeholder={placeholder} />
        </Suspense>
      )}
    </>
  )
}
