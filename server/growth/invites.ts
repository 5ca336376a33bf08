/** Who was invited by whom, and the rewards for both. */
import { accountsOf, type Account } from '../accounts/accounts.ts'
import { creditsOf } from '../credits.ts'
import type { World } from '../World.ts'
import { grantStorage, MB } from './storageGrants.ts'

const CREDITS = 1000
const STORAGE = 100 * MB
/** After the registration, users have this much time to enter an invite code. */
const NEW_FOR_MS = 7 * 24 * 3600_000

/** Rewards an account that was created with an invite code, and the user whose code it was. */
export function rewardInvite(world: World, { id, invitedBy }: Account): void {
  if (!invitedBy) return
  for (const [userId, scene, label] of [
    [invitedBy, 'invite', '邀请好友'],
    [id, 'invite_join', '接受邀请'],
  ] as const) {
    creditsOf(world, userId).earn(CREDITS, { scene, label })
    grantStorage(world, userId, STORAGE, label)
  }
}

/** Uses an invite code for an existing account. Returns the reason for a refusal, or null when both were rewarded. */
export function acceptInvite(world: World, userId: string, code: string): string | null {
  const accounts = accountsOf(world)
  const account = accounts.find(userId)!
  const inviter = accounts.byInviteCode(code)
  if (!inviter) return '邀请码不存在'
  if (inviter.id === userId) return '不能使用自己的邀请码'
  if (account.invitedBy) return '已被邀请过'
  if (Date.now() - Date.parse(account.createdAt) > NEW_FOR_MS) return '仅新注册用户可使用邀请码'
  rewardInvite(world, accounts.update(account, { invitedBy: inviter.id, invitedAt: new Date().toISOString() }))
  return null
}
