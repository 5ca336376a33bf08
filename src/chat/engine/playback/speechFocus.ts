interface Speaker {
  stop: () => void
  pause: () => void
}

/** One voice at a time: a message that plays ends a reading, and the other way round. */
const speakers = new Map<string, Speaker>()

export function registerSpeaker(name: string, stop: () => void, pause = stop): () => void {
  const speaker = { stop, pause }
  speakers.set(name, speaker)
  return () => {
    if (speakers.get(name) === speaker) speakers.delete(name)
  }
}

export const stopOtherSpeakers = (except: string): void =>
  speakers.forEach(({ stop }, name) => {
    if (name !== except) stop()
  })

export const pauseSpeakers = (): void => speakers.forEach(({ pause }) => pause())
