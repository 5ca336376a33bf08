/** One voice at a time: a message that plays ends a reading, and the other way round. */
const speakers = new Map<string, () => void>()

export function registerSpeaker(name: string, stop: () => void): () => void {
  speakers.set(name, stop)
  return () => {
    if (speakers.get(name) === stop) speakers.delete(name)
  }
}

export const stopOtherSpeakers = (except: string): void =>
  speakers.forEach((stop, name) => {
    if (name !== except) stop()
  })
