import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { SoulApi, type SoulDocument } from '@/services/SoulApi'

interface SoulProfiles {
  assistant: SoulDocument | null
  user: SoulDocument | null
}

const TTL_MS = 600_000

/** Both documents that the server writes about an account. */
export const useSoulProfiles = (userId: string | undefined) =>
  useLocalFirstQuery<SoulProfiles>({
    key: ['profile', 'soul', { userId: userId ?? 'anonymous' }],
    schema: 1,
    policy: { ttlMs: TTL_MS },
    fetcher: async () => {
      const [assistant, user] = await Promise.all([SoulApi.getAssistantSoul(), SoulApi.getUserSoul()])
      return { assistant: assistant ?? null, user: user ?? null }
    },
  })
