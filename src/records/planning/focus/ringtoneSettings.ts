/*
 * Holds the settings for signalling the end of a countdown in a store that is saved on the device.
 * Each setter changes the state first; those for the ringtone and the vibration then also send
 * both values to the server. Saved data of another version passes through `migrate` before it is
 * used.
 */
import { persist } from 'zustand/middleware'
import { createStore } from 'zustand/vanilla'
import { deviceStorage, followOtherTabs } from '@/core/storage/deviceStorage'
import { UsersApi } from '@/services/UsersApi'

/** The sounds for the end of a countdown. If a stored id is unknown, the first sound is used. */
export const RINGTONES = [
  { id: 'calmElegant', name: '雅致余韵', file: 'calm-elegant-logo.mp3' },
  { id: 'calmInspiringTech', name: '轻灵科技', file: 'calm-inspiring-technology-logo.mp3' },
  { id: 'calmInspiringPiano', name: '柔和琴音', file: 'calm-inspiring-piano-logo.mp3' },
] as const

interface RingtoneSettings {
  /**
   * A plain string rather than one of the known ids, since a stored id may no longer be in the
   * list.
   */
  ringtoneId: string
  ringtoneEnabled: boolean
  vibrationEnabled: boolean
  notificationEnabled: boolean
  keepScreenAwakeEnabled: boolean
}

interface RingtoneSettingsState extends RingtoneSettings {
  setRingtone: (id: string) => void
  setRingtoneEnabled: (enabled: boolean) => void
  setVibrationEnabled: (enabled: boolean) => void
  setNotificationEnabled: (enabled: boolean) => void
  setKeepScreenAwakeEnabled: (enabled: boolean) => void
}

const isKnown = (id: unknown): boolean => RINGTONES.some((ringtone) => ringtone.id === id)

/** How this device signals the end of a countdown. The settings are kept on the device; the server only gets a copy. */
export const RingtoneSettingsStore = createStore<RingtoneSettingsState>()(
  persist(
    (set, get) => {
      // Reads the state through `get`, so it must run after `set`, or it would send the old
      // values. A failed request is ignored: the device keeps its setting, and the next change of
      // either value sends both again.
      const share = () => {
        const { ringtoneId, vibrationEnabled } = get()
        UsersApi.updateSettings({ ringtoneId, vibrationEnabled }).catch(() => undefined)
      }
      return {
        ringtoneId: RINGTONES[0].id,
        ringtoneEnabled: true,
        vibrationEnabled: true,
        notificationEnabled: true,
        keepScreenAwakeEnabled: false,
        setRingtone: (ringtoneId) => {
          set({ ringtoneId })
          share()
        },
        // Not shared: this switch, like those for notifications and the screen, stays on the
        // device.
        setRingtoneEnabled: (ringtoneEnabled) => set({ ringtoneEnabled }),
        setVibrationEnabled: (vibrationEnabled) => {
          set({ vibrationEnabled })
          share()
        },
        setNotificationEnabled: (notificationEnabled) => set({ notificationEnabled }),
        setKeepScreenAwakeEnabled: (keepScreenAwakeEnabled) => set({ keepScreenAwakeEnabled }),
      }
    },
    {
      name: 'velmorine-ringtone',
      version: 1,
      storage: deviceStorage,
      // Runs only if the saved version differs from 1. An unknown id becomes 'calmElegant' and the
      // other settings are kept. A missing id is left out here, and the default from the initial
      // state fills it in.
      migrate: (stored) => {
        const settings = stored as RingtoneSettings
        return settings.ringtoneId && !isKnown(settings.ringtoneId)
          ? { ...settings, ringtoneId: RINGTONES[0].id }
          : settings
      },
    },
  ),
)
followOtherTabs(RingtoneSettingsStore)
