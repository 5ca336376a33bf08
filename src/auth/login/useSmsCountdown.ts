import { useEffect } from 'react'
import { userStore } from '@/core/session/userStore'
import { SMS_MOBILE } from '@/core/text/phone'
import { secondsUntil, useSecondsLeft } from '@/ui/form/useSecondsLeft'

const deadlineKey = (phone: string): string => `sms_resend_deadline:${phone}`

/**
 * The time until another code can be requested. Like the server's own waiting time, it is kept for each phone number
 * and survives a reload.
 */
export function useSmsCountdown(phone: string) {
  const [secondsLeft, setEndsAt] = useSecondsLeft()

  useEffect(() => {
    if (!SMS_MOBILE.test(phone)) return
    const deadline = Number(userStore.read(deadlineKey(phone)))
    if (!secondsUntil(deadline)) userStore.remove(deadlineKey(phone))
    setEndsAt(deadline)
  }, [phone, setEndsAt])

  return {
    secondsLeft,
    start(seconds = 60) {
      const deadline = Date.now() + Math.max(1, Math.ceil(seconds)) * 1000
      setEndsAt(deadline)
      if (phone) userStore.write(deadlineKey(phone), String(deadline))
    },
    stop() {
      setEndsAt(0)
      userStore.remove(deadlineKey(phone))
    },
  }
}
