import { useEffect } from 'react'
import { keyValueStore } from '@/core/storage/keyValueStore'
import { useOnboardingStore } from '@/shell/launch/onboardingStore'
import { clearCompanionSpeech, showCompanionSpeech, useCompanionCues } from '../companionCues'

export interface Welcome {
  /** Each place has a word of its own. */
  scope: string
  message?: string
}

const SETTLING_IN_MS = 350
const SPEAKING_MS = 4_000
const TOUCHES = ['pointerdown', 'keydown'] as const

/** Storage may keep nothing: then it is said once in a run of the app. */
const said = new Set<string>()
const wasSaid = (key: string) => said.has(key) || keyValueStore.read(key) === '1'
const remember = (key: string) => {
  said.add(key)
  keyValueStore.write(key, '1')
}

const keyOf = (ownerId: string, scope: string) =>
  scope === 'notes' ? `velmorine:notes-welcome:${ownerId}` : `velmorine:companion-welcome:${ownerId}:${scope}`

/** Once for each user the figure says what can be done here. A user who is writing already needs no hint. */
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
    }, SETTLING_IN_MS)
    const end = () => {
      clearTimeout(timer)
      if (speechId) clearCompanionSpeech(speechId)
    }
    const dismiss = () => {
      remember(key)
      end()
    }
    // Not the focus: on wide windows a page's field has it from the beginning.
    for (const type of TOUCHES) dock.addEventListener(type, dismiss)
    return () => {
      // On the next page it would make no sense.
      end()
      for (const type of TOUCHES) dock.removeEventListener(type, dismiss)
    }
  }, [key, message, dock])
}
