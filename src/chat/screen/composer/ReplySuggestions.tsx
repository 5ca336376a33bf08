import { useEffect, useRef, type RefObject } from 'react'
import { isOperated } from '@/chat/screen/messages/menu/textSelection'
import { cn } from '@/ui/cn'
import { TOUCH_AREA } from '@/ui/form/touchArea'

interface ReplySuggestionsProps {
  items: readonly string[]
  onChoose: (text: string) => void
}

/**
 * Suggested answers, shown while the empty text field has the focus. A chosen one is written into the field, not sent.
 */
export const ReplySuggestions = ({ items, onChoose }: ReplySuggestionsProps) => {
  const box = useRef<HTMLDivElement>(null)
  useStayWhilePressed(box)
  return (
    <div
      ref={box}
      role="group"
      aria-label="回复建议"
      data-passing
      className="mb-2 hidden flex-wrap gap-2 group-has-[textarea:focus]/dock:flex focus-within:flex data-pressing:flex"
    >
      {items.map((text) => (
        <button
          key={text}
          type="button"
          data-composer-focus-option
          // Keeps the focus in the text field, so that a phone's keyboard doesn't close and open again.
          onMouseDown={(event) => event.preventDefault()}
          onClick={() => onChoose(text)}
          data-surface="raised"
          className={cn(TOUCH_AREA, 'min-h-control-sm max-w-full rounded-full px-3.5 py-1 text-left text-sm')}
        >
          {text}
        </button>
      ))}
    </div>
  )
}

/** The longest time between the two presses of a double click, which opens the menu of a message. */
const DOUBLE_CLICK_MS = 300

/**
 * Keeps the suggestions visible until a press is over. A press elsewhere takes the focus from the text field, which
 * hides the suggestions. Everything above them would then move down under the pointer, and the release, or the second
 * half of a double click, would hit something else.
 */
function useStayWhilePressed(box: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    let timer = 0
    const stay = () => {
      clearTimeout(timer)
      box.current?.toggleAttribute('data-pressing', box.current.offsetHeight > 0)
    }
    const go = ({ pointerType, target }: PointerEvent) => {
      const mayBeDouble = pointerType === 'mouse' && !isOperated(target)
      // A delay of 0 is enough for a single press: the browser sends the mouse's `click` before any timer runs.
      timer = window.setTimeout(() => box.current?.removeAttribute('data-pressing'), mayBeDouble ? DOUBLE_CLICK_MS : 0)
    }
    document.addEventListener('pointerdown', stay, true)
    document.addEventListener('pointerup', go, true)
    document.addEventListener('pointercancel', go, true)
    return () => {
      document.removeEventListener('pointerdown', stay, true)
      document.removeEventListener('pointerup', go, true)
      document.removeEventListener('pointercancel', go, true)
    }
  }, [box])
}
