import { useEffect, useState } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import { isSameRoute } from '@/core/pages/routePath'
import { keyValueStore } from '@/core/storage/keyValueStore'
import { setSegmentUrl, useSegmentLocation } from '@/shell/navigation/segmentUrl'
import { todoRedirect } from './todoRedirect'

export type TodoPageMode = 'list' | 'calendar'

const STORAGE_KEY = 'todo-page-mode'
const readMode = (value: string | null): TodoPageMode | undefined =>
  value === 'list' || value === 'calendar' ? value : undefined

/** Whether todos are shown as a list or on a timeline. If the URL doesn't say it, the user's last choice is used. */
export function useTodoMode({ route, isActive }: { route: string; isActive: boolean }) {
  const { pathname, search } = useSegmentLocation()
  // A page that stays mounted in the background also sees the URLs of other pages, which it must ignore.
  const query = isActive && isSameRoute(pathname, route) ? search : ''
  const redirect = todoRedirect(query)
  useEffect(() => {
    if (redirect) appRouter.replace(redirect)
  }, [redirect])
  const wanted = readMode(new URLSearchParams(query).get('mode'))
  const [mode, setMode] = useState(() => wanted ?? readMode(keyValueStore.read(STORAGE_KEY)) ?? 'list')
  const [followed, setFollowed] = useState(wanted)
  if (followed !== wanted) {
    setFollowed(wanted)
    if (wanted) setMode(wanted)
  }
  const choose = (next: TodoPageMode) => {
    setMode(next)
    keyValueStore.write(STORAGE_KEY, next)
    if (!wanted) return
    // Otherwise a reload or the back button would bring back the mode from the URL.
    const address = new URL(window.location.href)
    address.searchParams.delete('mode')
    setSegmentUrl(address.href)
  }
  return [mode, choose] as const
}
