import type { InspirationItem } from '@/chat/screen/promptSheet/InspirationSheet'
import type { Welcome } from '@/companion/stage/useWelcome'

export interface CompanionPlace {
  welcome?: Welcome
  /** The welcome is shown only while the conversation is empty. */
  isForBeginners?: boolean
  /** The ideas that a tap on the companion offers. `hasWritten` is false while the conversation is empty. */
  ideas: (hasWritten: boolean) => Promise<readonly InspirationItem[]>
}

/** Welcome and ideas of the companion, by the key of the conversation. Features add their conversations here. */
export const COMPANION_PLACES: Partial<Record<string, CompanionPlace>> = {}
