import { CloudOff } from 'lucide-react'
import { Button } from '@/ui/form/Button'
import { useAuth } from '../useAuth'

/** Offers to read offline when a session has to be confirmed by a new sign-in. */
export function LoginPageOfflineNotice() {
  const { sessionStatus, hasLocalSession, enterOfflineMode } = useAuth()
  if (sessionStatus !== 'expired-needs-login') return null
  if (!hasLocalSession) return <p className="rounded-card bg-fill p-3.5 text-sm">请重新登录</p>
  return (
    <div className="grid gap-2 rounded-card bg-fill p-3.5 text-sm">
      <p className="flex items-center gap-2 font-semibold">
        <CloudOff className="size-4 text-muted-foreground" />
        登录状态需要联网确认
      </p>
      <p className="text-xs text-muted-foreground">你仍可查看本机已缓存的内容；联网后会自动恢复在线。</p>
      <Button type="button" variant="outline" className="mt-1 w-full" onClick={enterOfflineMode}>
        进入离线模式（只读）
      </Button>
    </div>
  )
}
