let hasPressed = false

/** Begins to listen. Older browsers can't tell by themselves whether the user has pressed anything. */
export function notePresses(): void {
  const note = () => (hasPressed = true)
  for (const type of ['pointerdown', 'keydown']) window.addEventListener(type, note, { capture: true, once: true })
}

/** Whether the user has pressed anything since this page was loaded. If not, a link from anywhere may have opened it. */
export function hasPressedHere(): boolean {
  const { userActivation } = navigator as { userActivation?: UserActivation }
  return userActivation?.hasBeenActive ?? hasPressed
}
