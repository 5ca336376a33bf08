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
import { isComposing } from '@/ui/form/afterComposing'
import { lazyOrElse } from '@/ui/page/lazyOrElse'
import { useFieldHeight } from './useFieldHeight'

const BigEditor = lazyOrElse(async () => (await import('./editor/BigEditor')).BigEditor)

/** Edge writes proposals of its own into the field, where the assistant's stand already. */
const NO_PROPOSALS = /Edg\//.test(navigator.userAgent) ? { writingsuggestions: 'false' } : {}

interface ComposerFieldProps {
  ref: RefObject<HTMLTextAreaElement | null>
  text: string
  placeholder: string
  /** `isInWord` while an input method composes. */
  onChange: (text: string, caret: number, isInWord: boolean) => void
  /** True when a menu has used the key. */
  onKey: (event: KeyboardEvent) => boolean
  onSend: () => void
  onEngage?: () => void
  onPointerDown?: (event: PointerEvent) => void
  /** Each new number above 0 brings the focus here. */
  focusSignal?: number
  hasBigEditor?: boolean
}

/** The place to write. It grows with the text and sends with Enter where there is a real keyboard. */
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
    // The Enter that takes a candidate may come just after its composition has ended.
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
