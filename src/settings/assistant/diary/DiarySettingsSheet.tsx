import type { AssistantSettings } from '@/services/AssistantSettings'
import type { UpdateSetting } from '../data/useAssistantSettings'
import { SaveStatus } from '../form/SaveStatus'
import { SettingsSheet } from '../form/SettingsSheet'
import { DiaryStyleOptions } from './DiaryStyleOptions'

interface DiarySettingsSheetProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  settings: AssistantSettings
  isLoading?: boolean
  updateSetting: UpdateSetting
}

export const DiarySettingsSheet = (props: DiarySettingsSheetProps) => (
  <SettingsSheet
    open={props.open}
    onOpenChange={props.onOpenChange}
    title="日记设置"
    description="按你的时区整理前一天的记录；新账号默认凌晨 3 点。"
  >
    {props.isLoading ? (
      <p role="status" className="py-24 text-center text-sm text-muted-foreground">
        加载设置…
      </p>
    ) : (
      <DiaryStyleOptions settings={props.settings} updateSetting={props.updateSetting} />
    )}
    <SaveStatus otherwise="与管家设置同步" className="pt-3 text-center" />
  </SettingsSheet>
)
