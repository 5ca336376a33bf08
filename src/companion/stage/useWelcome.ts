import { useEffect } from 'react'
import { keyValueStore } from '@/core/storage/keyValueStore'
import { useOnboardingStore } from '@/shell/launch/onboardingStore'
import { clearCompanionSpeech, showCompanionSpeech, useCompanionCues } from '../companionCues'

export interface Welcome {
  /** Identifies the conversation or page that the message belongs to, such as "notes". Each message is shown once. */
  scope: string
  message?: string
}

const WELCOME_DELAY_MS = 350
const SPEAKING_MS = 4_000
const TOUCHES = ['pointerdown', 'keydown'] as const

/**
 * The messages that were shown since the app was started. Needed in browsers that refuse to store anything: otherwise
 * the user would see the same message at every visit of the page.
 */
const said = new Set<string>()
const wasSaid = (key: string) => said.has(key) || keyValueStore.read(key) === '1'
const remember = (key: string) => {
  said.add(key)
  keyValueStore.write(key, '1')
}

const keyOf = (ownerId: string, scope: string) =>
  scope === 'notes' ? `velmorine:notes-welcome:${ownerId}` : `velmorine:companion-welcome:${ownerId}:${scope}`

/** At the user's first visit the companion says what can be done here, unless the user is already writing. */
export function useWelcome(welcome: Welcome | undefined, dock: Element | null, isHere: boolean): void {
  const { scope, message } = welcome ?? {}
  const ownerId = useOnboardingStore((store) => store.ownerId)
  const key = ownerId && scope && message && isHere ? keyOf(ownerId, scope) : undefined
  useEffect(() => {
    if (!key || !message || !dock || wasSaid(key)) return undefined
    let speechId: number | undefined
    const timer = setTimeout(() => {
      if (!showCompanionSpeech(message, SPEAKING_MS)) return
      speechId = useCompanionCues.getState().speech?.id
      remember(key)
    }, WELCOME_DELAY_MS)
    const end = () => {
      clearTimeout(timer)
      if (speechId) clearCompanionSpeech(speechId)
    }
    const dismiss = () => {
      remember(key)
      end()
    }
    // The focus alone doesn't end the message, because in wide windows the field is focused from the beginning.
    for (const type of TOUCHES) dock.addEventListener(type, dismiss)
    return () => {
      // The message makes no sense on another page.
      end()
      for (const type of TOUCHES) dock.removeEventListener(type, dismiss)
    }
  }, [key, message, dock])
}
