import { Pause } from 'lucide-react'
import { useRef, useState } from 'react'
import { toast } from 'sonner'
import { isDesktopWeb } from '@/core/platform/platform'
import { Button } from '@/ui/form/Button'
import { useKeptFocus } from '@/ui/form/useKeptFocus'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '@/ui/overlays/Dialog'
import { getNotificationPermission, requestNotificationPermission } from '../alarm/browserNotifications'
import { CountdownStore, useCountdown } from '../CountdownStore'
import { RingtoneSettingsStore } from '../ringtoneSettings'

/** The buttons for the countdown's current phase. While the countdown runs, only the ring has the accent colour. */
export function FocusButtons() {
  const phase = useCountdown((state) => state.phase)
  const { pause, stop, skipRest, restart } = CountdownStore.getState()
  const [isAsking, setAsking] = useState(false)
  const start = () => {
    if (CountdownStore.getState().mode !== 'stopwatch' && wantsPermission()) setAsking(true)
    CountdownStore.getState().start()
  }
  const buttons = useRef<HTMLDivElement>(null)
  useKeptFocus(buttons)
  const [label, press] = {
    idle: ['开始', start] as const,
    running: ['暂停', pause] as const,
    paused: ['继续', start] as const,
    resting: ['跳过休息', skipRest] as const,
    completed: ['再来一次', restart] as const,
  }[phase]
  return (
    <div ref={buttons} className="flex gap-3">
      {/* The same button in every phase: a new one would lose the keyboard focus. */}
      <Button
        variant={phase === 'idle' || phase === 'completed' ? 'default' : 'secondary'}
        className="w-34"
        onClick={press}
      >
        {phase === 'running' && <Pause size={16} aria-hidden />}
        {label}
      </Button>
      {(phase === 'running' || phase === 'paused') && (
        <Button variant="destructive" className="w-34" onClick={stop}>
          结束
        </Button>
      )}
      <PermissionPrompt open={isAsking} onClose={() => setAsking(false)} />
    </div>
  )
}

/**
 * Whether to ask for the permission to show browser notifications, because the user hasn't decided yet. If the user has
 * denied it before, a toast says so.
 */
function wantsPermission(): boolean {
  if (!isDesktopWeb() || !RingtoneSettingsStore.getState().notificationEnabled) return false
  const permission = getNotificationPermission()
  if (permission === 'denied') toast.info('通知权限已被浏览器拒绝，可在浏览器设置中重新允许')
  return permission === 'default'
}

/** Explains why notifications are needed. The browser's own question, which comes next, gives no reason. */
function PermissionPrompt({ open, onClose }: { open: boolean; onClose: () => void }) {
  const ask = async () => {
    onClose()
    const answer = await requestNotificationPermission()
    if (answer === 'granted') toast.success('浏览器通知已开启，倒计时结束将弹出提醒')
    if (answer === 'denied') toast.error('已拒绝通知权限，可在浏览器设置中重新允许')
  }
  return (
    <Dialog open={open} onOpenChange={onClose}>
      <DialogContent className="sm:max-w-100">
        <DialogHeader>
          <DialogTitle>开启浏览器通知</DialogTitle>
          <DialogDescription>
            倒计时结束后将通过浏览器通知提醒你。
            <br />
            接下来浏览器会弹出授权请求，请点击<b className="text-foreground">「允许」</b>
            以开启通知功能（仅首次需要）。
          </DialogDescription>
        </DialogHeader>
        <DialogFooter>
          <Button onClick={() => void ask()}>知道了</Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
