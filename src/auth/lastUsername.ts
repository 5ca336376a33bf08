import { keyValueStore } from '@/core/storage/keyValueStore'
import type { AccountUser } from '@/services/AuthApi'

const KEY = 'lastLoginUsername'

/** The name from the last sign-in with a password. It is filled in the next time. */
export const readLastUsername = (): string => keyValueStore.read(KEY) ?? ''

export const keepLastUsername = (username: string): void => void keyValueStore.write(KEY, username.trim())

/** After the user has changed the name or the phone number, the old one would be refused at the next sign-in. */
export function renewLastUsername(before: AccountUser | null, now: AccountUser): void {
  if (before?.id !== now.id) return
  const last = readLastUsername()
  if (last && last === before.username) keepLastUsername(now.username)
  if (last && last === before.phone) keepLastUsername(now.phone || now.username)
}
