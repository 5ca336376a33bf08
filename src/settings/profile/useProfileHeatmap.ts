import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { NotesApi } from '@/services/NotesApi'

interface ProfileStats {
  days: number
  count: number
  chars: number
}

interface ProfileActivity {
  heatmap: Record<string, number>
  stats?: ProfileStats
}

const NOTHING: ProfileStats = { days: 0, count: 0, chars: 0 }

/** How much the user has written, and on which days. */
export function useProfileHeatmap() {
  const { data, refresh } = useLocalFirstQuery<ProfileActivity>({
    key: ['profile', 'daily-heatmap'],
    schema: 1,
    policy: { ttlMs: 0 },
    fetcher: async () => {
      const { heatmap, stats } = await NotesApi.getHeatmap<ProfileActivity>()
      return { heatmap, stats }
    },
  })
  return { heatmap: data?.heatmap ?? {}, stats: data?.stats ?? NOTHING, refresh }
}
