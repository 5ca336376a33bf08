import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { SoulApi, type SoulDocument } from '@/services/SoulApi'

interface SoulProfiles {
  assistant: SoulDocument | null
  user: SoulDocument | null
}

/** Both documents that the server writes about an account. */
export const useSoulProfiles = (userId: string | undefined) =>
  useLocalFirstQuery<SoulProfiles>({
    key: ['profile', 'soul', { userId: userId ?? 'anonymous' }],
    schema: 1,
    // A portrait may have been finished since the page was left; who sees the old one would pay for another.
    policy: { ttlMs: 0 },
    fetcher: async () => {
      const [assistant, user] = await Promise.all([SoulApi.getAssistantSoul(), SoulApi.getUserSoul()])
      return { assistant: assistant ?? null, user: user ?? null }
    },
  })
