import type { InspirationItem } from '@/chat/screen/promptSheet/InspirationSheet'
import type { Welcome } from '@/companion/stage/useWelcome'

export interface CompanionPlace {
  welcome?: Welcome
  /** It welcomes only those who have written nothing here yet. */
  isForBeginners?: boolean
  /** What a tap on the companion offers; an empty list may need other ideas. */
  ideas: (hasWritten: boolean) => Promise<readonly InspirationItem[]>
}

/** Where the companion has more to offer than company, by the key of the conversation. Features fill it. */
export const COMPANION_PLACES: Partial<Record<string, CompanionPlace>> = {}
