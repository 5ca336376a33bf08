import { useState } from 'react'
import { userTabStore } from '@/core/session/userStore'

/**
 * The phone number to which a code is sent. It is kept in this tab, because a phone may reload the page while the user
 * reads the text message.
 */
export function useCodePhone(page: 'login' | 'binding') {
  const key = `sms_phone:${page}`
  const [phone, setPhone] = useState(() => userTabStore.read(key) ?? '')
  return { phone, setPhone, keepPhone: () => userTabStore.write(key, phone) }
}
