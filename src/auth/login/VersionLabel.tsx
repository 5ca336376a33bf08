import { useEffect, useRef, useState } from 'react'
import { useAppVersion } from '@/core/http/appVersion'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'

const TAPS = 30
const TAP_PAUSE_MS = 2000

/** Shows the version. Thirty quick taps open a debug console on the page, for phones without developer tools. */
export function VersionLabel() {
  const version = useAppVersion()
  const [isDebugging, setIsDebugging] = useState(false)
  const taps = useRef(0)
  const pause = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => () => clearTimeout(pause.current), [])

  const tap = () => {
    clearTimeout(pause.current)
    pause.current = setTimeout(() => (taps.current = 0), TAP_PAUSE_MS)
    taps.current += 1
    if (taps.current < TAPS) return
    taps.current = 0
    setIsDebugging(true)
    import('eruda').then(
      ({ default: eruda }) => eruda.init(),
      (failure: unknown) => appLogger.debug('[LoginPage] 调试控制台不可用', { error: failureText(failure) }),
    )
  }

  return (
    // oxlint-disable-next-line jsx-a11y/click-events-have-key-events, jsx-a11y/no-static-element-interactions -- tapping the version is a hidden feature for developers
    <div onClick={tap} className="min-h-4 text-center text-2xs text-muted-foreground tabular-nums select-none">
      {version && <p>v{version}</p>}
      {isDebugging && <p>Debug 模式已开启</p>}
    </div>
  )
}
