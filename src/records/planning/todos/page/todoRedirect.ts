import { SYSTEM_FEATURE_ENABLED } from '@/core/pages/featureFlags'

/**
 * In earlier releases, some pages were tabs of the todo page, such as `/todos?tab=system`. Returns the new URL of such
 * a page, or undefined if the URL has no such tab.
 */
export function todoRedirect(search: string, { hasSystem = SYSTEM_FEATURE_ENABLED } = {}): string | undefined {
  const query = new URLSearchParams(search)
  const tab = query.get('tab')
  query.delete('tab')
  if (tab === 'system') return hasSystem ? '/system' : `/todos${query.size ? `?${query}` : ''}`
  if (tab !== 'scheduled') return undefined
  query.set('seg', 'tasks')
  query.set('taskview', 'scheduled')
  return `/goals?${query}`
}
