import { useEffect, useState } from 'react'
import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { nativePlugins } from '@/core/platform/nativePlugins'
import { ListGroup, ListRow } from '@/ui/page/ListGroup'

/** Shows whether the phone allows push notifications, and asks for permission. */
export function PushNotificationGroup() {
  const [isGranted, setIsGranted] = useState<boolean>()
  useEffect(() => {
    let isShown = true
    const show = (granted: boolean) => {
      if (isShown) setIsGranted(granted)
    }
    nativePlugins.uniPush.checkPermission().then(
      ({ granted }) => show(granted),
      (failure: unknown) => {
        appLogger.warn('[Push] 查询通知权限状态失败，按未开启处理', { error: failureText(failure) })
        show(false)
      },
    )
    return () => {
      isShown = false
    }
  }, [])

  const ask = async () => {
    if (isGranted) return
    try {
      const { granted, deniedForever } = await nativePlugins.uniPush.requestPermission()
      setIsGranted(granted)
      if (!granted && deniedForever) await nativePlugins.uniPush.openNotificationSettings()
    } catch (failure) {
      appLogger.error('[Push] 请求通知权限失败', { error: failureText(failure) })
      setIsGranted(false)
      toast.error('当前 App 版本不支持开启推送，请升级到最新版本后再试')
    }
  }
  const state = isGranted === undefined ? '检查中' : '未开启'
  return (
    <ListGroup heading="消息通知">
      <ListRow
        title="推送通知"
        description="用于接收目标提醒、每日问候等推送消息"
        value={isGranted ? <span className="text-success">已开启</span> : state}
        onClick={() => void ask()}
      />
    </ListGroup>
  )
}
