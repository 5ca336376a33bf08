const STEP_MS = 30

function fade(element: HTMLAudioElement, from: number, to: number, durationMs: number, done?: () => void): () => void {
  const steps = Math.max(1, Math.round(durationMs / STEP_MS))
  let step = 0
  element.volume = from
  const timer = setInterval(() => {
    step += 1
    element.volume = Math.min(1, Math.max(0, from + ((to - from) * step) / steps))
    if (step < steps) return
    clearInterval(timer)
    done?.()
  }, STEP_MS)
  return () => clearInterval(timer)
}

/** Fades a sound in. The returned function ends the fade at full volume. */
export function fadeInAudio(element: HTMLAudioElement, durationMs = 400): () => void {
  const stop = fade(element, 0, 1, durationMs)
  return () => {
    stop()
    element.volume = 1
  }
}

/** Fades a sound out, then calls `done`. The returned function cancels this and restores the volume. */
export function fadeOutAudio(element: HTMLAudioElement, done: () => void, durationMs = 400): () => void {
  const start = element.volume > 0 ? element.volume : 1
  const stop = fade(element, start, 0, durationMs, done)
  return () => {
    stop()
    element.volume = start
  }
}
