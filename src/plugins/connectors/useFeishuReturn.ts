import { useEffect, useEffectEvent } from 'react'
import { toast } from 'sonner'
import { useSearch } from 'wouter'
import { ConnectorsApi } from '@/services/ConnectorsApi'

const RESULT = 'feishuAuth'
const CODE = 'code'

const NOTICES = new Map<string, () => unknown>([
  ['connected', () => toast.success('飞书已连接')],
  ['cancelled', () => toast.info('已取消飞书授权')],
  ['wrong-account', () => toast.error('请切换到原连接使用的飞书账号后重试')],
  ['failed', () => toast.error('飞书授权未完成，请重试')],
])

/**
 * When the user comes back from the authorisation at Feishu, the address of this page contains the result. This hook
 * shows the result once and removes it from the address. If the user agreed, the address also has a `code`. The hook
 * sends it to the server, which then adds or renews the connection. The server accepts the code only in the session
 * that started the authorisation.
 */
export function useFeishuReturn(onReturn: () => void): void {
  const result = new URLSearchParams(useSearch()).get(RESULT)
  const tell = useEffectEvent(async (ended: string, code: string | null) => {
    if (!NOTICES.has(ended)) return
    const isRefused =
      ended === 'connected' &&
      code !== null &&
      (await ConnectorsApi.finishFeishuOAuth(code).then(
        () => false,
        () => true,
      ))
    NOTICES.get(isRefused ? 'failed' : ended)!()
    onReturn()
  })
  useEffect(() => {
    const address = new URL(window.location.href)
    if (result === null || address.searchParams.get(RESULT) !== result) return
    const code = address.searchParams.get(CODE)
    for (const name of [RESULT, CODE]) address.searchParams.delete(name)
    window.history.replaceState(window.history.state, '', address)
    void tell(result, code)
  }, [result])
}
