import { useState } from 'react'
import { toast } from 'sonner'
import { useStore } from 'zustand'
import {
  getNotificationPermission,
  requestNotificationPermission,
} from '@/records/planning/focus/alarm/browserNotifications'
import { RingtoneSettingsStore } from '@/records/planning/focus/ringtoneSettings'
import { Button } from '@/ui/form/Button'
import { ListGroup, ListRow } from '@/ui/page/ListGroup'
import { SwitchRow } from './SwitchRow'

const EXPLANATION_MS = 6000

/** Switches system notifications on and off, and asks the browser for permission. */
export function BrowserNotificationGroup() {
  const { notificationEnabled, setNotificationEnabled } = useStore(RingtoneSettingsStore)
  const [permission, setPermission] = useState(getNotificationPermission)
  if (permission === 'unsupported') return null

  const ask = async () => {
    const answer = await requestNotificationPermission()
    setPermission(answer)
    if (answer === 'granted') toast.success('通知权限已开启')
    else if (answer === 'default') toast.info('未授权通知权限，通知暂不可用')
    else if (answer === 'denied')
      toast.error('通知权限已被浏览器拒绝，无法再次弹出授权请求', {
        description: '请点击浏览器地址栏左侧图标 → 网站设置 → 通知 → 选择「允许」，然后点「重新检查」',
        duration: EXPLANATION_MS,
      })
  }
  const change = (isOn: boolean) => {
    setNotificationEnabled(isOn)
    if (!isOn) return
    if (permission === 'granted') toast.success('浏览器通知已开启')
    else void ask()
  }
  return (
    <ListGroup heading="浏览器通知">
      <SwitchRow
        title="浏览器通知"
        description="倒计时结束时弹出系统通知（切到其他标签页也能收到）"
        isOn={notificationEnabled}
        onChange={change}
      />
      {permission !== 'granted' && (
        <ListRow
          title="通知权限"
          description={
            permission === 'default'
              ? '未授权'
              : '已被浏览器拒绝。点击地址栏左侧图标 → 网站设置 → 通知 → 选择「允许」后点「重新检查」'
          }
          control={
            <Button variant={permission === 'default' ? 'default' : 'secondary'} size="sm" onClick={() => void ask()}>
              {permission === 'default' ? '开启通知权限' : '重新检查'}
            </Button>
          }
        />
      )}
    </ListGroup>
  )
}
