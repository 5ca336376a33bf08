/**
 * Everything that plays sound registers here, so that only one sound plays at a time: a sound that starts pauses the
 * others, and an open microphone pauses all.
 */
export interface Sound {
  /** `background` sounds (music, white noise) and the spoken `guidance` of an exercise may play together. */
  role?: 'background' | 'guidance'
  /** Called when another sound starts or a microphone opens. */
  pause: () => unknown
  /** Called instead of `pause` when a microphone opens. */
  suspend?: () => void
  /** Called when no microphone is open any more. */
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

/** Call before a sound starts: pauses the others. Returns false if it must not start, because a microphone is open. */
export function beginSound(sound: Sound): boolean {
  if (microphones.size) return false
  for (const other of sounds) if (other !== sound && !goTogether(sound, other)) other.pause()
  return true
}

/** Use this when a recording or a voice call begins, and `closeMicrophone` with the same `speaker` when it ends. */
export function openMicrophone(speaker: object): void {
  microphones.add(speaker)
  if (microphones.size === 1) for (const sound of sounds) (sound.suspend ?? sound.pause)()
}

export function closeMicrophone(speaker: object): void {
  if (microphones.delete(speaker) && !microphones.size) for (const sound of sounds) sound.resume?.()
}

/** Resolves when no microphone is open any more; at once if none is open. */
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
