import { usePolling } from '@/core/activity/usePolling'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { TrackingApi, type TrackingSuggestion } from '@/services/TrackingApi'

const POLL_MS = 60_000
const NO_SUGGESTIONS: TrackingSuggestion[] = []

/** The assistant's suggestions and decisions, loaded every minute while the home page is visible. */
export function useProactiveFeed() {
  const suggestions = useLocalFirstQuery({
    key: ['home', 'suggestions'],
    schema: 1,
    fetcher: () => TrackingApi.listSuggestions(),
  })
  const inbox = useLocalFirstQuery({ key: ['home', 'inbox'], schema: 1, fetcher: () => TrackingApi.getInbox() })
  // The two requests are independent. If one fails, its old data stay.
  const ask = (force: boolean) => Promise.all([suggestions.refresh({ force }), inbox.refresh({ force })])
  usePolling({ enabled: true, intervalMs: POLL_MS, onPoll: () => ask(false) })
  return {
    suggestions: suggestions.data ?? NO_SUGGESTIONS,
    inbox: inbox.data,
    refresh: () => void ask(true),
  }
}
