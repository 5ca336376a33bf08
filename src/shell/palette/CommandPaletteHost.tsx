import { useEffect, useState } from 'react'
import { useLocation } from 'wouter'
import { useSearch } from 'wouter/use-browser-location'
import { useAuth } from '@/auth/useAuth'
import { isFullScreenRoute } from '@/core/base/fullScreenRoutes'
import { shouldUsePcShell } from '@/core/base/layoutMode'
import { appRouter } from '@/core/navigation/appRouter'
import { usePcShellFlag } from '@/ui/layout/pcShellFlag'
import { useLayoutMode } from '@/ui/layout/useLayoutMode'
import { CommandPalette } from './CommandPalette'
import { buildCommandPaletteItems, type CommandPaletteItem } from './commands'
import { OPEN_COMMAND_PALETTE_EVENT } from './openCommandPalette'
import { pushRecentRoute, readRecentRoutes } from './recentRoutes'

/** The palette belongs to the desktop shell. */
export function CommandPaletteGate() {
  const [path] = useLocation()
  const flag = usePcShellFlag()
  const { isLoading, isAuthenticated } = useAuth()
  const { mode } = useLayoutMode()
  const isEnabled =
    flag.ready && shouldUsePcShell(flag.enabled, mode) && !isLoading && isAuthenticated && !isFullScreenRoute(path)
  return isEnabled ? <CommandPaletteHost path={path} /> : null
}

function CommandPaletteHost({ path }: { path: string }) {
  const search = useSearch()
  // Open for one place only: going anywhere closes it.
  const [openAt, setOpenAt] = useState<string>()
  const [recentHrefs, setRecentHrefs] = useState(readRecentRoutes)
  const isOpen = openAt === path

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
    <CommandPalette
      open={isOpen}
      commands={isOpen ? buildCommandPaletteItems({ recentHrefs }) : []}
      onClose={() => setOpenAt(undefined)}
      onSelect={select}
    />
  )
}

function routeToRemember(path: string, search: string): string {
  const query = new URLSearchParams(search)
  query.delete('pane')
  const rest = query.toString()
  return rest ? `${path}?${rest}` : path
}
