import { lazy, Suspense, useEffect, useState } from 'react'
import { useSearch } from 'wouter/use-browser-location'
import { appRouter } from '@/core/navigation/appRouter'
import type { CommandPaletteItem } from './commands'
import { OPEN_COMMAND_PALETTE_EVENT } from './openCommandPalette'
import { pushRecentRoute, readRecentRoutes } from './recentRoutes'

const load = async () => ({ default: (await import('./AllCommandsPalette')).AllCommandsPalette })
const AllCommandsPalette = lazy(load)

/** Listens from the first moment; what it opens comes after the page, before anybody types. */
export function CommandPaletteHost({ path }: { path: string }) {
  const search = useSearch()
  // Open for one place only: going anywhere closes it.
  const [openAt, setOpenAt] = useState<string>()
  const [recentHrefs, setRecentHrefs] = useState(readRecentRoutes)
  const isOpen = openAt === path

  useEffect(() => void load(), [])
  useEffect(() => {
    pushRecentRoute(routeToRemember(path, search))
  }, [path, search])
  useEffect(() => {
    const open = () => {
      setRecentHrefs(readRecentRoutes())
      setOpenAt(path)
    }
    const press = (event: KeyboardEvent) => {
      if (event.isComposing || !(event.ctrlKey || event.metaKey) || event.key.toLowerCase() !== 'k') return
      event.preventDefault()
      if (isOpen) setOpenAt(undefined)
      else open()
    }
    window.addEventListener(OPEN_COMMAND_PALETTE_EVENT, open)
    window.addEventListener('keydown', press)
    return () => {
      window.removeEventListener(OPEN_COMMAND_PALETTE_EVENT, open)
      window.removeEventListener('keydown', press)
    }
  }, [path, isOpen])

  const select = ({ run, href }: CommandPaletteItem) => {
    setOpenAt(undefined)
    if (run) run()
    else if (href) appRouter.push(href)
  }
  return (
    isOpen && (
      <Suspense>
        <AllCommandsPalette recentHrefs={recentHrefs} onClose={() => setOpenAt(undefined)} onSelect={select} />
      </Suspense>
    )
  )
}

function routeToRemember(path: string, search: string): string {
  const query = new URLSearchParams(search)
  query.delete('pane')
  const rest = query.toString()
  return rest ? `${path}?${rest}` : path
}
