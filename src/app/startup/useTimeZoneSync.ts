import { useEffect } from 'react'
import { readAuthSession } from '@/auth/sessionRecord'
import { AppActivityStore } from '@/core/activity/AppActivityStore'
import { getStoredToken } from '@/core/http/httpCore'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { UsersApi } from '@/services/UsersApi'

/** The user and the time zone that were sent last. */
let sent: string | undefined

/** Sends the user's time zone, because the server schedules the assistant's greetings by local time. */
export function syncTimeZone(): void {
  const zone = Intl.DateTimeFormat().resolvedOptions().timeZone
  const userId = readAuthSession()?.user.id
  const next = `${userId} ${zone}`
  if (!getStoredToken() || !userId || !zone || next === sent) return
  sent = next
  UsersApi.syncTimeZone(zone).catch((failure: unknown) => {
    sent = undefined
    appLogger.warn('[TimeZone] 时区同步失败', { error: failureText(failure) })
  })
}

/** Checks the time zone again whenever the app becomes active, because the user may have travelled. */
export const useTimeZoneSync = (): void =>
  useEffect(() => {
    syncTimeZone()
    return AppActivityStore.subscribe(syncTimeZone)
  }, [])
