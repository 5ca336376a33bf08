import { useRef, type MouseEvent, type PointerEvent } from 'react'
import { isSecondTap } from '../CapsuleButton'

/** Recording begins with the press, not with the click that ends it: the first word is heard. */
export function useMicrophonePress(start: () => void) {
  const hasStarted = useRef(false)
  return {
    buttonHandlers: {
      onPointerDown: (event: PointerEvent) => {
        if (event.button) return
        hasStarted.current = true
        if (!isSecondTap(event)) start()
      },
      // From the keyboard; that of a press never comes here.
      onClick: start,
    },
    /** For the row around it. When the finger leaves, another button lies where the microphone was. */
    rowHandlers: {
      onPointerDownCapture: () => {
        hasStarted.current = false
      },
      onClickCapture: (event: MouseEvent) => {
        if (!hasStarted.current || !event.detail) return
        hasStarted.current = false
        event.preventDefault()
        event.stopPropagation()
      },
    },
  }
}
