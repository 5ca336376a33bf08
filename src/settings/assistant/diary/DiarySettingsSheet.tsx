import type { AssistantSettings } from '@/services/AssistantSettings'
import type { UpdateSetting } from '../data/useAssistantSettings'
import { SaveStatus } from '../form/SaveStatus'
import { SettingsSheet } from '../form/SettingsSheet'
import { DiaryStyleOptions } from './DiaryStyleOptions'

interface DiarySettingsSheetProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  settings: AssistantSettings
  updateSetting: UpdateSetting
}

export const DiarySettingsSheet = ({ settings, updateSetting, ...rest }: DiarySettingsSheetProps) => (
  <SettingsSheet title="日记设置" description="按你的时区整理前一天的记录；新账号默认凌晨 3 点。" {...rest}>
    <DiaryStyleOptions settings={settings} updateSetting={updateSetting} />
    <SaveStatus otherwise="与管家设置同步" className="pt-3 text-center" />
  </SettingsSheet>
)
