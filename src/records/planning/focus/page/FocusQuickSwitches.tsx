import { Bell, Sun, Vibrate } from 'lucide-react'
import type { ReactNode } from 'react'
import { useStore } from 'zustand'
import { WhiteNoiseSwitch } from '@/plugins/whiteNoise/WhiteNoiseSwitch'
import type { Todo } from '@/services/TodosApi'
import { QuickButton } from '@/ui/form/QuickButton'
import { useIsMobile } from '@/ui/layout/useIsMobile'
import type { AlertSettings } from '../countdownRules'
import { useCountdown } from '../CountdownStore'
import { RingtoneSettingsStore } from '../ringtoneSettings'
import { isCountdownActive } from './useFocusNoise'

interface FocusQuickSwitchesProps {
  todo?: Todo
  onChangeAlert?: (settings: Partial<AlertSettings>) => void
}

/**
 * Switches for how the end of the countdown is signalled. With a todo, ringtone and vibration are saved for that todo
 * only.
 */
export function FocusQuickSwitches({ todo, onChangeAlert }: FocusQuickSwitchesProps) {
  const settings = useStore(RingtoneSettingsStore)
  const isMobile = useIsMobile()
  const rings = todo?.ringtoneEnabled ?? settings.ringtoneEnabled
  const vibrates = todo?.vibrationEnabled ?? settings.vibrationEnabled
  return (
    <div
      role="group"
      aria-label="专注快捷设置"
      data-keep-clear="edge"
      className="flex w-full max-w-96 justify-around px-3 *:min-w-0 max-[22rem]:px-1 max-[22rem]:*:flex-1"
    >
      <QuickSwitch
        label="铃声"
        isOn={rings}
        icon={<Bell aria-hidden />}
        onChange={(ringtoneEnabled) =>
          todo ? onChangeAlert?.({ ringtoneEnabled }) : settings.setRingtoneEnabled(ringtoneEnabled)
        }
      />
      {isMobile && (
        <>
          <QuickSwitch
            label="振动"
            isOn={vibrates}
            icon={<Vibrate aria-hidden />}
            onChange={(vibrationEnabled) =>
              todo ? onChangeAlert?.({ vibrationEnabled }) : settings.setVibrationEnabled(vibrationEnabled)
            }
          />
          <QuickSwitch
            label="屏幕常亮"
            isOn={settings.keepScreenAwakeEnabled}
            icon={<Sun aria-hidden />}
            onChange={settings.setKeepScreenAwakeEnabled}
          />
        </>
      )}
      <WhiteNoiseSwitch isRunning={useCountdown(isCountdownActive)} />
    </div>
  )
}

interface QuickSwitchProps {
  label: string
  isOn: boolean
  icon: ReactNode
  onChange: (isOn: boolean) => void
}

const QuickSwitch = ({ label, isOn, icon, onChange }: QuickSwitchProps) => (
  <QuickButton icon={icon} isOn={isOn} onClick={() => onChange(!isOn)}>
    {label} {isOn ? '开' : '关'}
  </QuickButton>
)
