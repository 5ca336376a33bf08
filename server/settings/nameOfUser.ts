import { accountsOf, hasGeneratedName } from '../accounts/accounts.ts'
import { asText } from '../http/readRequest.ts'
import { oneRecordPerUser } from '../storage/oneRecordPerUser.ts'
import type { World } from '../World.ts'
import { assistantSettingsOf } from './assistantSettings.ts'

/** How 小汐 addresses the user. Empty if the user has never entered a name. */
export function nameOfUser(world: World, userId: string): string {
  const { addressMode, customAddress } = assistantSettingsOf(world).read(userId)
  const { nickname } = oneRecordPerUser<{ nickname?: unknown }>(world, 'userInfo', {}).read(userId)
  const account = accountsOf(world).find(userId)
  const username = account && !hasGeneratedName(account) ? account.username : ''
  return (addressMode === 'custom' && asText(customAddress).trim()) || asText(nickname).trim() || username
}
