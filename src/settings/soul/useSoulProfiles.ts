import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { SoulApi, type SoulDocument } from '@/services/SoulApi'

interface SoulProfiles {
  assistant: SoulDocument | null
  user: SoulDocument | null
}

/** The descriptions of the assistant and of the user, which the server has written. */
export const useSoulProfiles = (userId: string | undefined) =>
  useLocalFirstQuery<SoulProfiles>({
    key: ['profile', 'soul', { userId: userId ?? 'anonymous' }],
    schema: 1,
    fetcher: async () => {
      const [assistant, user] = await Promise.all([SoulApi.getAssistantSoul(), SoulApi.getUserSoul()])
      return { assistant: assistant ?? null, user: user ?? null }
    },
  })
