import { RefreshCw } from 'lucide-react'
import { useState } from 'react'
import { countDebugConsoleTap } from '@/core/device/debugConsole'
import { useAppVersion } from '@/core/http/appVersion'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { isNativeApp } from '@/core/platform/platform'
import { ApkUpdateService } from '@/shell/updates/ApkUpdateService'
import { HotUpdateService } from '@/shell/updates/HotUpdateService'
import { toastNoUpdate } from '@/shell/updates/toastNoUpdate'
import { Button } from '@/ui/form/Button'
import { useSettingsCenter } from '../center/useSettingsCenter'
import { AppVersionBlock } from '../profile/AppVersionBlock'
import { ProfileMenuGroup } from '../profile/ProfileMenuGroup'
import { MORE_SETTINGS_ITEMS } from '../profile/profileMenuItems'
import { SettingsFrame } from '../SettingsFrame'

export function ProfileMoreSettingsPage() {
  const [isDebugging, setIsDebugging] = useState(false)
  const appVersion = useAppVersion()
  const isInCenter = useSettingsCenter()
  return (
    <SettingsFrame title="更多设置">
      {isInCenter && (
        <p className="px-1 text-sm text-muted-foreground">设置项已收进左侧设置中心，这里只保留它没有的入口。</p>
      )}
      <ProfileMenuGroup items={MORE_SETTINGS_ITEMS} />
      <div className="mt-auto text-center">
        <AppVersionBlock
          appVersion={appVersion}
          debugConsoleEnabled={isDebugging}
          onVersionClick={() => setIsDebugging(countDebugConsoleTap())}
        >
          {isNativeApp() && <UpdateButton />}
        </AppVersionBlock>
      </div>
    </SettingsFrame>
  )
}

/** Checks for updates. The update services show an update in their own dialog, so only "no update" is reported here. */
function UpdateButton() {
  const [isChecking, setIsChecking] = useState(false)
  const check = async () => {
    setIsChecking(true)
    try {
      const isAsking = (await HotUpdateService.performManualCheck()) || (await ApkUpdateService.checkAndPrompt())
      if (!isAsking) toastNoUpdate(HotUpdateService, ApkUpdateService)
    } catch (failure) {
      appLogger.error('[MoreSettings] Check update failed', { error: failureText(failure) })
    }
    setIsChecking(false)
  }
  return (
    <Button variant="secondary" size="sm" disabled={isChecking} className="mt-2" onClick={() => void check()}>
      <RefreshCw className={isChecking ? 'size-4 animate-spin' : 'size-4'} aria-hidden />
      检查更新
    </Button>
  )
}
