import { useEffect, useEffectEvent } from 'react'
import { toast } from 'sonner'
import { useSearch } from 'wouter'

const RESULT = 'feishuAuth'

const NOTICES = new Map<string, () => unknown>([
  ['connected', () => toast.success('飞书已连接')],
  ['cancelled', () => toast.info('已取消飞书授权')],
  ['wrong-account', () => toast.error('请切换到原连接使用的飞书账号后重试')],
  ['failed', () => toast.error('飞书授权未完成，请重试')],
])

/** The authorisation leads back to this page and says in the address how it ended. It is told once. */
export function useFeishuReturn(onReturn: (isConnected: boolean) => void): void {
  const result = new URLSearchParams(useSearch()).get(RESULT)
  const tell = useEffectEvent((ended: string) => {
    const notice = NOTICES.get(ended)
    if (!notice) return
    notice()
    onReturn(ended === 'connected')
  })
  useEffect(() => {
    const address = new URL(window.location.href)
    if (result === null || address.searchParams.get(RESULT) !== result) return
    address.searchParams.delete(RESULT)
    window.history.replaceState(window.history.state, '', address)
    tell(result)
  }, [result])
}
