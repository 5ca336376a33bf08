import { overrideWindowTitle } from '@/core/pages/windowTitle'

const FLASHES = 12
const FLASH_MS = 800

let time: string | undefined
let isLit = false
let stopLastFlash: (() => void) | undefined

const show = (): void => overrideWindowTitle(isLit ? '⏰ 时间到！' : time && `岚汐记 - ${time}`)

/** Shows the countdown's time in the window's title. Without `text`, the page's own title is shown again. */
export function showTimeInTitle(text?: string): void {
  time = text
  show()
}

/** Flashes the window's title, which the user also sees from another window. Returns a function that stops it early. */
export function flashTitle(): () => void {
  stopLastFlash?.()
  let flashes = 0
  const flash = () => {
    flashes += 1
    isLit = flashes % 2 === 1
    show()
    if (flashes === FLASHES) stop()
  }
  const timer = setInterval(flash, FLASH_MS)
  const stop = () => {
    clearInterval(timer)
    if (stopLastFlash !== stop) return
    stopLastFlash = undefined
    isLit = false
    show()
  }
  stopLastFlash = stop
  return stop
}
