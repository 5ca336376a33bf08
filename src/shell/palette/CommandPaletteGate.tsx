import { useLocation } from 'wouter'
import { useAuth } from '@/auth/useAuth'
import { isFullScreenRoute } from '@/core/pages/fullScreenRoutes'
import { shouldUsePcShell } from '@/core/platform/layoutMode'
import { usePcShellFlag } from '@/ui/layout/pcShellFlag'
import { useLayoutMode } from '@/ui/layout/useLayoutMode'
import { CommandPaletteHost } from './CommandPaletteHost'

/** Enables the command palette, which only exists in the desktop layout. */
export function CommandPaletteGate() {
  const [path] = useLocation()
  const flag = usePcShellFlag()
  const { isLoading, isAuthenticated } = useAuth()
  const { mode } = useLayoutMode()
  const isEnabled =
    flag.ready && shouldUsePcShell(flag.enabled, mode) && !isLoading && isAuthenticated && !isFullScreenRoute(path)
  return isEnabled && <CommandPaletteHost path={path} />
}
