import { useRef, type MouseEvent, type PointerEvent } from 'react'
import { isSecondTap } from '../CapsuleButton'

/** Starts the recording when the button is pressed, not when it is released, so that the first word isn't lost. */
export function useMicrophonePress(start: () => void) {
  const hasStarted = useRef(false)
  return {
    buttonHandlers: {
      onPointerDown: (event: PointerEvent) => {
        if (event.button) return
        hasStarted.current = true
        if (!isSecondTap(event)) start()
      },
      // Only for the keyboard: `onClickCapture` stops the click of a pointer.
      onClick: start,
    },
    /**
     * For the row around the button. When the press ends, another button has taken the microphone's place and must not
     * get the click.
     */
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
