import { Bell, CalendarCheck, MessageCircle } from 'lucide-react'
import { useEffect, useState } from 'react'
import { toast } from 'sonner'
import { useAuth } from '@/auth/useAuth'
import { CompanionPortrait } from '@/companion/CompanionPortrait'
import { DEFAULT_COMPANION_ID } from '@/companion/companions'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { nativePlugins } from '@/core/platform/nativePlugins'
import { keyValueStore } from '@/core/storage/keyValueStore'
import { syncGoalReminders } from '@/services/notices/goalReminders'
import { initPushNotifications } from '@/services/notices/pushNotifications'
import { useOnboardingStore } from '@/shell/launch/onboardingStore'
import { Button } from '@/ui/form/Button'
import { BottomSheet } from '@/ui/overlays/BottomSheet'

const HANDLED_KEY = 'velmorine-notification-prompt-handled'
/** Used if storage is blocked: the prompt is then shown at most once in each run of the app. */
let wasHandled = false

const isHandled = (): boolean => wasHandled || keyValueStore.read(HANDLED_KEY) === '1'

const BENEFITS = [
  { icon: CalendarCheck, text: '待办到期提醒' },
  { icon: Bell, text: '定时任务结果' },
  { icon: MessageCircle, text: '管家发来的消息' },
]

/** Asks once whether the phone may show notifications. Only for the phone app. */
export function NotificationPermissionPrompt() {
  const { user, phoneKnown } = useAuth()
  const isSettledIn = useOnboardingStore(({ isCompleted, ownerId }) => isCompleted && ownerId === user?.id)
  const isEligible = !!user && isSettledIn && (!phoneKnown || !!user.phone)
  const [isOpen, setOpen] = useState(false)
  useEffect(() => {
    if (!isEligible || isHandled()) return
    let isOver = false
    nativePlugins.localNotifications.checkPermissions().then(
      ({ display }) => {
        if (!isOver && display.startsWith('prompt') && !isHandled()) setOpen(true)
      },
      (failure: unknown) => appLogger.warn('[Notification] 读取授权状态失败', { error: failureText(failure) }),
    )
    return () => {
      isOver = true
    }
  }, [isEligible])

  const close = () => {
    if (!isOpen) return
    wasHandled = true
    keyValueStore.write(HANDLED_KEY, '1')
    setOpen(false)
  }
  const allow = async () => {
    close()
    try {
      const { display } = await nativePlugins.localNotifications.requestPermissions()
      if (display === 'granted') await Promise.all([syncGoalReminders(), initPushNotifications()])
    } catch (failure) {
      appLogger.error('[Notification] 无法开启通知', { error: failureText(failure) })
      toast.error('暂时无法开启通知，可在提醒设置中重试。')
    }
  }
  return (
    <BottomSheet
      open={isOpen && isEligible}
      onClose={close}
      title="开启消息通知"
      subtitle="不用一直开着岚汐记，也能收到这些提醒。"
      footer={
        <>
          <Button variant="outline" className="flex-1" onClick={close}>
            稍后再说
          </Button>
          <Button className="flex-1" onClick={() => void allow()}>
            开启通知
          </Button>
        </>
      }
    >
      <div className="flex items-center gap-4">
        <ul className="grow">
          {BENEFITS.map(({ icon: Icon, text }) => (
            <li key={text} className="flex min-h-touch items-center gap-3">
              <Icon size={20} aria-hidden className="shrink-0 text-primary" />
              {text}
            </li>
          ))}
        </ul>
        <span className="relative">
          <CompanionPortrait id={DEFAULT_COMPANION_ID} className="size-20" />
          <span className="absolute -top-1 -right-1 grid size-5.5 place-items-center rounded-full bg-badge text-badge-foreground ring-2 ring-popover">
            <Bell size={12} aria-hidden />
          </span>
        </span>
      </div>
      <p className="pt-2 text-xs text-muted-foreground">也可以在「我的 → 提醒设置」开启</p>
    </BottomSheet>
  )
}
