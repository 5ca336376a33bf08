/**
 * Plays a video or audio element. After an error, such as a lost connection, it reloads and continues where it stopped.
 */
export function playMedia(element: HTMLMediaElement): Promise<void> {
  if (element.error) {
    const place = element.currentTime
    const goOn = () => {
      element.currentTime = place
    }
    if (place > 0) element.addEventListener('loadedmetadata', goOn, { once: true })
    element.load()
  }
  return element.play()
}
