import { create } from 'zustand'
import { endsWithSession } from '@/core/session/sessionEnd'

export interface CompanionFeedback {
  id: number
  /** The composer whose companion reacts. */
  channel: 'assistant' | 'notes'
  action: 'celebrate' | 'save' | 'notice'
  /** The URL of the page on which the companion may react. */
  href: string
  expiresAt: number
}

export interface CompanionSpeech {
  id: number
  text: string
  durationMs: number
}

interface CompanionCues {
  feedback: CompanionFeedback | null
  speech: CompanionSpeech | null
}

/** How the companion at the composer should react, and what it should say. None of this is stored. */
export const useCompanionCues = create<CompanionCues>()(() => ({ feedback: null, speech: null }))
endsWithSession(useCompanionCues)

const PAUSE_MS = 10_000
const MAX_PLACES = 50
const lastCueAt = new Map<string, number>()
let lastId = 0

/**
 * Called when an action of the user begins. The returned function is called when the result is known. If the user has
 * left the page by then, no companion reacts.
 */
export function createCompanionFeedback(channel: CompanionFeedback['channel']) {
  const origin = window.location.href
  return (action: CompanionFeedback['action'], href?: string): void => {
    if (window.location.href !== origin || document.hidden) return
    const now = Date.now()
    if (action !== 'notice') {
      const place = `${channel}:${origin}`
      if (now - (lastCueAt.get(place) ?? -Infinity) < PAUSE_MS) return
      lastCueAt.set(place, now)
      if (lastCueAt.size > MAX_PLACES) lastCueAt.delete(lastCueAt.keys().next().value!)
    }
    const target = href === undefined ? origin : new URL(href, origin).href
    const expiresAt = now + (href === undefined ? 2_000 : 5_000)
    useCompanionCues.setState({ feedback: { id: ++lastId, channel, action, href: target, expiresAt } })
  }
}

let forgetting: ReturnType<typeof setTimeout> | undefined

/** The number of companions that the user can see. */
let speakers = 0

/** Called by a companion that becomes visible. Returns the function to call when it is hidden. */
export function registerSpeaker(): () => void {
  speakers += 1
  return () => {
    speakers -= 1
  }
}

const readingMs = (text: string) => Math.min(6_000, 2_200 + 80 * text.length)

/** Shows a speech bubble beside the companion. False if no companion is visible. */
export function showCompanionSpeech(words: string, durationMs = readingMs(words.trim())): boolean {
  const text = words.trim()
  if (!text || !speakers) return false
  const id = ++lastId
  useCompanionCues.setState({ speech: { id, text, durationMs } })
  // A companion that is hidden before the time is over doesn't clear its text. So the text is cleared here. Otherwise
  // the next companion would show it.
  clearTimeout(forgetting)
  forgetting = setTimeout(() => clearCompanionSpeech(id), durationMs + 1_500)
  return true
}

export function clearCompanionSpeech(id?: number): void {
  const { speech } = useCompanionCues.getState()
  if (speech && (id === undefined || speech.id === id)) useCompanionCues.setState({ speech: null })
}
