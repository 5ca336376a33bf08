import { beginSound, registerSound, type Sound } from './speechFocus'

const playing = new WeakSet<HTMLMediaElement>()

/** Registers an element in `speechFocus` while it plays with sound, so that other sounds can pause it. */
function follow(element: HTMLMediaElement, role?: Sound['role']): void {
  if (element.muted || element.paused || playing.has(element)) return
  const sound: Sound = { role, pause: () => element.pause() }
  if (!beginSound(sound)) {
    element.pause()
    return
  }
  const leave = registerSound(sound)
  playing.add(element)
  const end = () => {
    leave()
    playing.delete(element)
  }
  // Setting a new `src` ends playback without a `pause` event: only `emptied` fires.
  for (const event of ['pause', 'emptied']) element.addEventListener(event, end, { once: true })
}

/** Registers an element outside the document, such as `new Audio()`. `watchPageMedia` doesn't get its events. */
export const watchMediaElement = (element: HTMLMediaElement, role?: Sound['role']): void =>
  element.addEventListener('play', () => follow(element, role))

/** Registers all video and audio elements of the document. Media events don't bubble, so they are captured. */
export function watchPageMedia(): void {
  for (const event of ['play', 'volumechange'])
    document.addEventListener(event, ({ target }) => target instanceof HTMLMediaElement && follow(target), true)
}
