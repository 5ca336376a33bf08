/*
 * Draws the lower end of the sidebar: the profile link and, in the native app, a button that
 * checks for updates. The parent says whether the profile page is current, while the button keeps
 * its own busy state and loads the update code when it is pressed.
 */
import { RefreshCw } from 'lucide-react'
import { useState } from 'react'
import { Link } from 'wouter'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { PROFILE_NAV_ENTRY } from '@/core/pages/navTree'
import { isNativeApp } from '@/core/platform/platform'
import { cn } from '@/ui/cn'
import { VelmorineProfile } from '@/ui/icons/brandIcons'
import { CURRENT_SIDEBAR_ROW, SIDEBAR_ROW } from './sidebarRow'

export const SidebarFooter = ({ isProfileCurrent }: { isProfileCurrent: boolean }) => (
  <footer className="mt-2 border-t border-border pt-2">
    <Link
      href={PROFILE_NAV_ENTRY.path}
      aria-current={isProfileCurrent ? 'page' : undefined}
      className={cn(SIDEBAR_ROW, isProfileCurrent && CURRENT_SIDEBAR_ROW)}
    >
      <VelmorineProfile size={17} tone={isProfileCurrent ? 'duotone' : 'mono'} aria-hidden="true" />
      {PROFILE_NAV_ENTRY.label}
    </Link>
    {isNativeApp() && <UpdateCheck />}
  </footer>
)

function UpdateCheck() {
  const [isChecking, setIsChecking] = useState(false)
  const check = async () => {
    // Disables the button, so a second press cannot start another check meanwhile.
    setIsChecking(true)
    try {
      // Both modules load inside the `try`, so a failed download of their code is handled like a
      // failed check.
      const [{ HotUpdateService }, { toastNoUpdate }] = await Promise.all([
        import('../updates/HotUpdateService'),
        import('../updates/toastNoUpdate'),
      ])
      // If there is an update, `HotUpdateHost` asks the user whether to install it.
      if (!(await HotUpdateService.performManualCheck())) toastNoUpdate(HotUpdateService)
    } catch (failure) {
      appLogger.error('[SidebarNav] Check update failed', { error: failureText(failure) })
    }
    // Reached after a failure too, because the `catch` does not throw again. Otherwise the button
    // would stay disabled.
    setIsChecking(false)
  }
  return (
    <button
      type="button"
      disabled={isChecking}
      onClick={() => void check()}
      className={cn(SIDEBAR_ROW, 'w-full text-muted-foreground')}
    >
      <RefreshCw className={cn('size-4', isChecking && 'animate-spin')} aria-hidden="true" />
      检查更新
    </button>
  )
}
