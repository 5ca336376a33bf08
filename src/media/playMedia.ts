/** Plays a video or a sound. What broke off, perhaps with the link, is loaded anew and goes on from its place. */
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
