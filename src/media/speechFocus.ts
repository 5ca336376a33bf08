/** One voice at a time: all that can sound registers here. What begins pauses the others, and a microphone silences all. */
export interface Sound {
  /** A song, white noise and a course's music go on below the guidance through an exercise. */
  role?: 'background' | 'guidance'
  /** Another sound has begun, or the user speaks. */
  pause: () => unknown
  /** While the user speaks, in place of `pause`, for a sound that goes on by itself afterwards. */
  suspend?: () => void
  resume?: () => void
}

const sounds = new Set<Sound>()
const microphones = new Set<object>()

export function registerSound(sound: Sound): () => void {
  sounds.add(sound)
  return () => {
    sounds.delete(sound)
  }
}

const goTogether = (one: Sound, other: Sound): boolean =>
  Boolean(one.role && other.role) && (one.role === 'guidance' || other.role === 'guidance')

/** To be asked before a sound begins. False while the user speaks: then it must not. */
export function beginSound(sound: Sound): boolean {
  if (microphones.size) return false
  for (const other of sounds) if (other !== sound && !goTogether(sound, other)) other.pause()
  return true
}

/** A recording or a call begins. The same `speaker` closes it, as often as it likes. */
export function openMicrophone(speaker: object): void {
  microphones.add(speaker)
  if (microphones.size === 1) for (const sound of sounds) (sound.suspend ?? sound.pause)()
}

export function closeMicrophone(speaker: object): void {
  if (microphones.delete(speaker) && !microphones.size) for (const sound of sounds) sound.resume?.()
}

/** Resolves at once, unless the user speaks: then when the microphone is closed. */
export const whenMicrophoneCloses = (): Promise<void> =>
  new Promise((resolve) => {
    if (!microphones.size) return resolve()
    const unregister = registerSound({
      pause: () => undefined,
      resume: () => {
        unregister()
        resolve()
      },
    })
  })
