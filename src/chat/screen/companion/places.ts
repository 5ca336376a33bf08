import type { InspirationItem } from '@/chat/screen/promptSheet/InspirationSheet'
import type { Welcome } from '@/companion/stage/useWelcome'
import { DEFAULT_CHAT_SESSION_ID } from '@/core/navigation/chatLinks'

interface CompanionPlace {
  welcome: Welcome
  /** It welcomes only those who have written nothing here yet. */
  isForBeginners?: boolean
  /** What a tap on the companion offers; other ideas may help who has written nothing yet. */
  ideas: (hasWritten: boolean) => Promise<readonly InspirationItem[]>
}

/** Where the companion has more to offer than company, by the key of the conversation. Features add theirs. */
export const COMPANION_PLACES: Partial<Record<string, CompanionPlace>> = {
  [DEFAULT_CHAT_SESSION_ID]: {
    welcome: { scope: 'assistant', message: '点我一下，看看今天有什么灵感。' },
    ideas: async () => (await import('./starterCards')).STARTER_CARDS,
  },
}
