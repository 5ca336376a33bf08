let hasPressed = false

/** Starts to listen for the first press. Needed in older browsers without `navigator.userActivation`. */
export function trackUserInteraction(): void {
  const note = () => (hasPressed = true)
  for (const type of ['pointerdown', 'keydown']) window.addEventListener(type, note, { capture: true, once: true })
}

/**
 * Whether the user has pressed anything since this page was loaded. If not, a link on another website may have opened
 * the page, so it must not turn on the microphone, for example.
 */
export function hasUserInteracted(): boolean {
  const { userActivation } = navigator as { userActivation?: UserActivation }
  return userActivation?.hasBeenActive ?? hasPressed
}
