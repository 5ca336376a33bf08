import { useEffect } from 'react'
import { showCompanionSpeech } from '@/companion/companionCues'
import { usePageActivity } from '@/core/activity/PageActivity'
import { keyValueStore } from '@/core/storage/keyValueStore'
import { useOnboardingStore } from '@/shell/launch/onboardingStore'

const SETTLING_IN_MS = 350

/** Once for each user the figure says what a tap on it does. Who writes already has found the way. */
export function useWelcome(message: string | undefined, isComposing: boolean): void {
  const ownerId = useOnboardingStore((store) => store.ownerId)
  const { visible } = usePageActivity()
  const key = ownerId && message && visible ? `velmorine:companion-welcome:${ownerId}:assistant` : undefined
  useEffect(() => {
    if (!key || !message || keyValueStore.read(key) === '1') return undefined
    if (isComposing) {
      keyValueStore.write(key, '1')
      return undefined
    }
    const timer = setTimeout(() => {
      if (showCompanionSpeech(message)) keyValueStore.write(key, '1')
    }, SETTLING_IN_MS)
    return () => clearTimeout(timer)
  }, [key, message, isComposing])
}
