import { useEffect, useState } from 'react'
import { useStore } from 'zustand'
import { isDesktopWeb, isNativeApp } from '@/core/platform/platform'
import { playRingtone, stopRingtone } from '@/records/planning/focus/alarm/playRingtone'
import { vibrate } from '@/records/planning/focus/alarm/vibrate'
import { RINGTONES, RingtoneSettingsStore } from '@/records/planning/focus/ringtoneSettings'
import { ListGroup } from '@/ui/page/ListGroup'
import { SettingsFrame } from '../SettingsFrame'
import { SoundRow } from '../sound/SoundRow'
import { BrowserNotificationGroup } from './BrowserNotificationGroup'
import { PushNotificationGroup } from './PushNotificationGroup'
import { SwitchRow } from './SwitchRow'

/** Quieter than the alarm itself, because the user is already listening. */
const PREVIEW_VOLUME = 0.55

/** How the user is notified at the end of a countdown. */
export function RingtoneSettingsPage() {
  const settings = useStore(RingtoneSettingsStore)
  const changeVibration = (isOn: boolean) => {
    settings.setVibrationEnabled(isOn)
    if (isOn) vibrate(300, [200])
  }
  return (
    <SettingsFrame title="提醒设置">
      <ListGroup heading="铃声">
        <SwitchRow
          title="铃声提醒"
          description="倒计时结束时播放铃声"
          isOn={settings.ringtoneEnabled}
          onChange={settings.setRingtoneEnabled}
        />
      </ListGroup>
      <ListGroup heading="振动">
        <SwitchRow
          title="振动提醒"
          description="倒计时结束时手机振动"
          isOn={settings.vibrationEnabled}
          onChange={changeVibration}
        />
      </ListGroup>
      {isDesktopWeb() && <BrowserNotificationGroup />}
      {isNativeApp() && <PushNotificationGroup />}
      <Ringtones chosen={settings.ringtoneId} onChoose={settings.setRingtone} />
    </SettingsFrame>
  )
}

function Ringtones({ chosen, onChoose }: { chosen: string; onChoose: (id: string) => void }) {
  const [playingId, setPlayingId] = useState<string>()
  useEffect(() => stopRingtone, [])
  const toggle = (id: string) => {
    if (playingId === id) {
      stopRingtone()
      setPlayingId(undefined)
      return
    }
    setPlayingId(id)
    playRingtone(id, () => setPlayingId((now) => (now === id ? undefined : now)), PREVIEW_VOLUME)
  }
  return (
    <ListGroup heading="铃声">
      <div role="radiogroup" aria-label="铃声">
        {RINGTONES.map(({ id, name }) => {
          const isPlaying = playingId === id
          return (
            <SoundRow
              key={id}
              group="ringtone"
              name={name}
              isChosen={id === chosen}
              onChoose={() => onChoose(id)}
              preview={{ label: `${isPlaying ? '停止预览' : '预览'}${name}`, isPlaying, onPress: () => toggle(id) }}
            />
          )
        })}
      </div>
    </ListGroup>
  )
}
