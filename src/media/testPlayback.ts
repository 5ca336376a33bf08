import { vi } from 'vitest'

/** Mocks playing and pausing of media elements for tests. Returns the URLs that were started. */
export function mockMediaPlayback(): string[] {
  const started: string[] = []
  const playing = new WeakSet<HTMLMediaElement>()
  const media = HTMLMediaElement.prototype
  vi.spyOn(media, 'load').mockReturnValue(undefined)
  vi.spyOn(media, 'paused', 'get').mockImplementation(function (this: HTMLMediaElement) {
    return !playing.has(this)
  })
  vi.spyOn(media, 'play').mockImplementation(async function (this: HTMLMediaElement) {
    started.push(this.src)
    playing.add(this)
    this.dispatchEvent(new Event('play'))
  })
  vi.spyOn(media, 'pause').mockImplementation(function (this: HTMLMediaElement) {
    if (playing.delete(this)) this.dispatchEvent(new Event('pause'))
  })
  return started
}
