import { keyValueStore } from '@/core/storage/keyValueStore'
import { messageOf } from '@/core/text/messageOf'

const KEY = 'pending_invite_code'

/** The invitation that brought a visitor here; it waits until they have an account. */
export const getPendingInviteCode = (): string | null => keyValueStore.read(KEY)

export const setPendingInviteCode = (code: string): void => void keyValueStore.write(KEY, code.trim().toUpperCase())

export const clearPendingInviteCode = (): void => keyValueStore.remove(KEY)

/** A wrong invitation would refuse every later sign-in too. Gives what to say, or null when something else was wrong. */
export function forgetRefusedInvite(failure: unknown): string | null {
  const message = messageOf(failure, '')
  if (!getPendingInviteCode() || !message.includes('邀请')) return null
  clearPendingInviteCode()
  return `${message}，已不再使用，请再试一次`
}
