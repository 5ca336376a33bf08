/**
 * A WeChat account without a phone goes on to the binding page, with its profile in the address. Only a
 * profile that this tab has sent there counts: a stranger's link would tie the stranger's WeChat to
 * the account whose phone number is typed under it, and let them in.
 */
import { userTabStore } from '@/core/session/userStore'
import type { WechatInfo } from '@/services/WechatAuthApi'
import type { WechatLoginResult } from '../AccountSession'

const KEY = 'wechat_binding_profile'

/** Where the sign-in goes on, or null when it is complete. */
export function handOffToBinding({ needBindPhone, wechatInfo }: WechatLoginResult): string | null {
  if (!needBindPhone || !wechatInfo) return null
  const profile = JSON.stringify(wechatInfo)
  userTabStore.write(KEY, profile)
  return `/bind-phone?wechatInfo=${encodeURIComponent(profile)}`
}

export const isOwnHandOff = (profile: string): boolean => userTabStore.read(KEY) === profile

/** Null when the address was damaged on the way. */
export function parseWechatInfo(profile: string): WechatInfo | null {
  try {
    const info: unknown = JSON.parse(profile)
    return info && typeof info === 'object' ? (info as WechatInfo) : null
  } catch {
    return null
  }
}
