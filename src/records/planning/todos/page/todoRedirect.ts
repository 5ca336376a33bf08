import { SYSTEM_FEATURE_ENABLED } from '@/core/pages/featureFlags'

/**
 * In earlier releases, the parameter "tab" of the todo page opened what are other pages now. Returns the new URL for
 * such an old one.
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
