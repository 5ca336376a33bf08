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

/** How much the user has written, in total and per day. */
export function useProfileHeatmap() {
  const { data, isInitialLoading, refresh } = useLocalFirstQuery<ProfileActivity>({
    key: ['profile', 'daily-heatmap'],
    schema: 1,
    fetcher: async () => {
      const { heatmap, stats } = await NotesApi.getHeatmap<ProfileActivity>()
      return { heatmap, stats }
    },
  })
  return { activity: data, isLoading: isInitialLoading, refresh }
}
