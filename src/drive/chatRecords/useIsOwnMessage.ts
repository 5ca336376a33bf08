import { useMemo } from 'react'
import { useAuth } from '@/auth/useAuth'

const normalizeWechatSenderName = (name: string): string => name.trim().replace(/\s+/g, ' ').toLowerCase()

/** Returns a function that checks whether a sender is the user. Upper case and extra spaces don't matter. */
export function useIsOwnMessage(): (sender: string) => boolean {
  const { user } = useAuth()
  const { wechatNickname, username } = user ?? {}
  return useMemo(() => {
    const names = new Set(
      [wechatNickname, username].map((name) => normalizeWechatSenderName(name ?? '')).filter(Boolean),
    )
    return (sender) => names.has(normalizeWechatSenderName(sender))
  }, [wechatNickname, username])
}
