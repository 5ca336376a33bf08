import type { ReactNode } from 'react'
import { SaveStatus } from '../form/SaveStatus'
import { SettingsSheet } from '../form/SettingsSheet'

interface DiarySettingsSheetProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  children: ReactNode
}

export const DiarySettingsSheet = ({ children, ...sheet }: DiarySettingsSheetProps) => (
  <SettingsSheet {...sheet} title="日记设置" description="按你的时区整理前一天的记录；新账号默认凌晨 3 点。">
    {children}
    <SaveStatus otherwise="与管家设置同步" className="pt-3 text-center" />
  </SettingsSheet>
)
