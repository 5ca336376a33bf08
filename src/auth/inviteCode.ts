import { keyValueStore } from '@/core/storage/keyValueStore'
import { messageOf } from '@/core/text/messageOf'

const KEY = 'pending_invite_code'

/** The invitation code from the link that a visitor has followed. It is kept until the visitor has an account. */
export const getPendingInviteCode = (): string | null => keyValueStore.read(KEY)

export const setPendingInviteCode = (code: string): void => void keyValueStore.write(KEY, code.trim().toUpperCase())

export const clearPendingInviteCode = (): void => keyValueStore.remove(KEY)

/**
 * If a sign-in failed because of the invitation code, deletes the code. Otherwise every later sign-in would fail, too.
 * Returns a message for the user, or null if the sign-in failed for another reason.
 */
export function forgetRefusedInvite(failure: unknown): string | null {
  const message = messageOf(failure, '')
  if (!getPendingInviteCode() || !message.includes('邀请')) return null
  clearPendingInviteCode()
  return `${message}，已不再使用，请再试一次`
}
