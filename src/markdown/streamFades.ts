/** A range of text that has just arrived and fades in. */
export interface StreamFade {
  start: number
  end: number
  startedAt: number
}

export const FADE_MS = 240

export interface FadeMemory {
  text: string
  fades: readonly StreamFade[]
}

export const NO_FADES: FadeMemory = { text: '', fades: [] }

/** Adds a fade for text that was appended. If the earlier text has changed as well, nothing fades in. */
export function advanceFades({ text: before, fades }: FadeMemory, text: string, now = performance.now()): FadeMemory {
  if (!text.startsWith(before)) return { text, fades: [] }
  const fresh = fades.filter(({ startedAt }) => now - startedAt < FADE_MS)
  return {
    text,
    fades: text === before ? fresh : [...fresh, { start: before.length, end: text.length, startedAt: now }],
  }
}

/** The fades within one text token, with positions that are relative to the start of the token. */
export const fadesWithin = (fades: readonly StreamFade[], offset: number, length: number): StreamFade[] =>
  fades
    .filter(({ start, end }) => end > offset && start < offset + length)
    .map(({ start, end, startedAt }) => ({
      start: Math.max(0, start - offset),
      end: Math.min(length, end - offset),
      startedAt,
    }))
