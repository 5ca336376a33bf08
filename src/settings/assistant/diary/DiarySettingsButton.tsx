import { SlidersHorizontal } from 'lucide-react'
import { useState } from 'react'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { useAssistantSettings } from '../data/useAssistantSettings'
import { KnownSettings } from '../form/KnownSettings'
import { DiarySettingsSheet } from './DiarySettingsSheet'
import { DiaryStyleOptions } from './DiaryStyleOptions'

/** Opens the settings for automatic diaries from the diary pages. */
export function DiarySettingsButton() {
  const [isOpen, setIsOpen] = useState(false)
  return (
    <>
      <HeaderIconButton ariaLabel="日记设置" testId="diary-settings-button" onClick={() => setIsOpen(true)}>
        <SlidersHorizontal />
      </HeaderIconButton>
      {/* The settings are only loaded when the sheet is opened. */}
      {isOpen && <OpenDiarySettings onOpenChange={setIsOpen} />}
    </>
  )
}

function OpenDiarySettings({ onOpenChange }: { onOpenChange: (open: boolean) => void }) {
  const assistant = useAssistantSettings()
  return (
    <DiarySettingsSheet open onOpenChange={onOpenChange}>
      <KnownSettings {...assistant} loadingText="加载设置…">
        <DiaryStyleOptions {...assistant} />
      </KnownSettings>
    </DiarySettingsSheet>
  )
}
