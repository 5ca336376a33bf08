import { useEffect } from 'react'
import { readAuthSession } from '@/auth/sessionRecord'
import { getStoredToken } from '@/core/http/httpCore'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { UsersApi } from '@/services/UsersApi'

let sentZone: string | undefined

/** The server plans the steward's greetings by the user's own clock. */
export function useTimeZoneSync(): void {
  useEffect(() => {
    const zone = Intl.DateTimeFormat().resolvedOptions().timeZone
    if (!getStoredToken() || !readAuthSession() || !zone || zone === sentZone) return
    sentZone = zone
    UsersApi.syncTimeZone(zone).catch((failure: unknown) => {
      sentZone = undefined
      appLogger.warn('[TimeZone] 时区同步失败', { error: failureText(failure) })
    })
  }, [])
}
