const WAIT_MS = 5000

/** The duration in seconds, or 0 if the browser can't read it. */
export function getAudioDuration(audio: Blob): Promise<number> {
  return new Promise((resolve) => {
    const element = new Audio()
    const url = URL.createObjectURL(audio)
    const finish = (seconds: number) => {
      clearTimeout(timer)
      element.onloadedmetadata = element.onerror = null
      element.removeAttribute('src')
      URL.revokeObjectURL(url)
      resolve(Number.isFinite(seconds) && seconds > 0 ? seconds : 0)
    }
    const timer = setTimeout(() => finish(0), WAIT_MS)
    element.preload = 'metadata'
    element.onloadedmetadata = () => finish(element.duration)
    element.onerror = () => finish(0)
    element.src = url
  })
}
