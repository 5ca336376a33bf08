import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { SoulApi, type SoulDocument } from '@/services/SoulApi'

interface SoulProfiles {
  assistant: SoulDocument | null
  user: SoulDocument | null
}

/** The two documents that the server generates for an account. */
export const useSoulProfiles = (userId: string | undefined) =>
  useLocalFirstQuery<SoulProfiles>({
    key: ['profile', 'soul', { userId: userId ?? 'anonymous' }],
    schema: 1,
    // Always reloaded: a new portrait may have been finished since the last visit, and a user who sees the old one
    // might pay for another.
    policy: { ttlMs: 0 },
    fetcher: async () => {
      const [assistant, user] = await Promise.all([SoulApi.getAssistantSoul(), SoulApi.getUserSoul()])
      return { assistant: assistant ?? null, user: user ?? null }
    },
  })
