/**
 * A WeChat user without a phone continues on the binding page, with the WeChat profile in the URL. Only a profile that
 * this tab has put there is accepted. Otherwise attackers could send a link with their own WeChat profile. A user who
 * enters a phone number there would give them access to the account.
 */
import { userTabStore } from '@/core/session/userStore'
import type { WechatInfo } from '@/services/WechatAuthApi'
import type { WechatLoginResult } from '../AccountSession'

const KEY = 'wechat_binding_profile'

/** The URL on which the sign-in continues, or null if it is complete. */
export function handOffToBinding({ needBindPhone, wechatInfo }: WechatLoginResult): string | null {
  if (!needBindPhone || !wechatInfo) return null
  const profile = JSON.stringify(wechatInfo)
  userTabStore.write(KEY, profile)
  return `/bind-phone?wechatInfo=${encodeURIComponent(profile)}`
}

export const isOwnHandOff = (profile: string): boolean => userTabStore.read(KEY) === profile

/** Null if the profile in the URL is damaged. */
export function parseWechatInfo(profile: string): WechatInfo | null {
  try {
    const info: unknown = JSON.parse(profile)
    return info && typeof info === 'object' ? (info as WechatInfo) : null
  } catch {
    return null
  }
}
