import { create } from 'zustand'
import { endsWithSession } from '@/core/session/sessionEnd'

export interface CompanionFeedback {
  id: number
  /** The composer whose figure answers. */
  channel: 'assistant' | 'notes'
  action: 'celebrate' | 'save' | 'notice'
  /** The page on which it may. */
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

/** What the figure at the composer is to answer or to say. It passes: nothing of it is kept. */
export const useCompanionCues = create<CompanionCues>()(() => ({ feedback: null, speech: null }))
endsWithSession(useCompanionCues)

const PAUSE_MS = 10_000
const MOST_PLACES = 50
const lastCueAt = new Map<string, number>()
let lastId = 0

/**
 * Made when the user's action begins, called when its outcome is known. By then the user may be elsewhere, and
 * the figure there has nothing to celebrate.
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
      if (lastCueAt.size > MOST_PLACES) lastCueAt.delete(lastCueAt.keys().next().value!)
    }
    const target = href === undefined ? origin : new URL(href, origin).href
    const expiresAt = now + (href === undefined ? 2_000 : 5_000)
    useCompanionCues.setState({ feedback: { id: ++lastId, channel, action, href: target, expiresAt } })
  }
}

let forgetting: ReturnType<typeof setTimeout> | undefined

/** Figures that the user can see. */
let speakers = 0

/** For a figure while it is seen. */
export function attendSpeech(): () => void {
  speakers += 1
  return () => {
    speakers -= 1
  }
}

const readingMs = (text: string) => Math.min(6_000, 2_200 + 80 * text.length)

/** Says something in a bubble beside the figure. False when no figure is there to say it. */
export function showCompanionSpeech(words: string, durationMs = readingMs(words.trim())): boolean {
  const text = words.trim()
  if (!text || !speakers) return false
  const id = ++lastId
  useCompanionCues.setState({ speech: { id, text, durationMs } })
  // A figure that goes meanwhile must not leave its words to the next one.
  clearTimeout(forgetting)
  forgetting = setTimeout(() => clearCompanionSpeech(id), durationMs + 1_500)
  return true
}

export function clearCompanionSpeech(id?: number): void {
  const { speech } = useCompanionCues.getState()
  if (speech && (id === undefined || speech.id === id)) useCompanionCues.setState({ speech: null })
}
