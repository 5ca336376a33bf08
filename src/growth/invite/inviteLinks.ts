import { getAppOrigin } from '@/core/platform/getAppOrigin'
import { nativePlugins } from '@/core/platform/nativePlugins'
import { isNativeApp } from '@/core/platform/platform'

export const buildInviteLink = (code: string): string => `${getAppOrigin()}/invite?code=${encodeURIComponent(code)}`

/** Resolves to true if the user has shared the invitation. */
export async function shareInvite(code: string): Promise<boolean> {
  const invite = {
    title: '岚汐记 · 邀请好友',
    text: `我在岚汐记记录成长，用我的邀请码 ${code} 注册，我们都能获得积分奖励！`,
    url: buildInviteLink(code),
  }
  try {
    if (isNativeApp()) await nativePlugins.share.share(invite)
    else if ('share' in navigator) await navigator.share(invite)
    else return false
    return true
  } catch {
    return false
  }
}
