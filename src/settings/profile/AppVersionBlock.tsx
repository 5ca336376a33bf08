import { useEffect, useState, type ReactNode } from 'react'
import { nativePlugins } from '@/core/platform/nativePlugins'
import { getPlatformName, isNativeApp } from '@/core/platform/platform'

interface AppVersionBlockProps {
  /** The version of the app's web pages. Empty until it is known. */
  appVersion: string
  debugConsoleEnabled: boolean
  onVersionClick: () => void
  children?: ReactNode
}

const UNREADABLE = '暂无法读取'

/** The installed version. Several clicks on it open a debug console. */
export function AppVersionBlock({ appVersion, debugConsoleEnabled, onVersionClick, children }: AppVersionBlockProps) {
  const isAndroid = isNativeApp() && getPlatformName() === 'android'
  const installer = useInstallerVersion(isAndroid)
  const pages = appVersion === '0.0.0' ? UNREADABLE : appVersion ? `v${appVersion}` : '读取中'
  return (
    <div className="pt-6 text-center text-xs text-muted-foreground">
      {/* oxlint-disable-next-line jsx-a11y/click-events-have-key-events, jsx-a11y/no-static-element-interactions -- only developers need the debug console */}
      <div onClick={onVersionClick} className="inline-grid cursor-default gap-0.5 px-6 py-2 tabular-nums select-none">
        {isAndroid ? (
          <>
            <p>安装包（APK） {installer}</p>
            <p className="text-2xs">界面版本（热更新） {pages}</p>
          </>
        ) : (
          <p>岚汐记{appVersion && ` v${appVersion}`}</p>
        )}
        <p>随手一记，成长有迹</p>
        {debugConsoleEnabled && <p>调试模式已开启</p>}
      </div>
      {children}
    </div>
  )
}

function useInstallerVersion(isAndroid: boolean): string {
  const [version, setVersion] = useState('读取中')
  useEffect(() => {
    if (!isAndroid) return undefined
    let isShown = true
    const show = (text: string) => {
      if (isShown) setVersion(text)
    }
    nativePlugins.apkInstaller.getNativeVersionInfo().then(
      ({ versionName }) => show(versionName?.trim() ? `v${versionName.trim()}` : UNREADABLE),
      () => show(UNREADABLE),
    )
    return () => {
      isShown = false
    }
  }, [isAndroid])
  return version
}
