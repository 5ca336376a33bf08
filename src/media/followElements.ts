import { beginSound, registerSound, type Sound } from './speechFocus'

const playing = new WeakSet<HTMLMediaElement>()

/** Registers an element for as long as it can be heard. */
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
  // Another address ends it without a pause.
  for (const event of ['pause', 'emptied']) element.addEventListener(event, end, { once: true })
}

/** For an element that stands in no page. */
export const followElement = (element: HTMLMediaElement, role?: Sound['role']): void =>
  element.addEventListener('play', () => follow(element, role))

/** All videos and sounds of the pages: in cards, texts and previews. Their events don't bubble, but can be captured. */
export function followPageElements(): void {
  for (const event of ['play', 'volumechange'])
    document.addEventListener(event, ({ target }) => target instanceof HTMLMediaElement && follow(target), true)
}
