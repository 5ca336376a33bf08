import { useRef } from 'react'
import { PageVisitMarker } from '@/shell/navigation/PageVisitMarker'
import { setSegmentUrl, useSegmentLocation } from '@/shell/navigation/segmentUrl'
import { SegmentTabs } from '@/ui/page/SegmentTabs'
import { SettingsFrame } from '../SettingsFrame'
import { AdvancedSegment, DeviceChoices } from './advanced/AdvancedSegment'
import { useCustomPrompt } from './advanced/useCustomPrompt'
import { usePersonaPreview } from './advanced/usePersonaPreview'
import { CareSegment } from './care/CareSegment'
import { useAssistantSettings } from './data/useAssistantSettings'
import { KnownSettings } from './form/KnownSettings'
import { SaveStatus } from './form/SaveStatus'
import { PersonaSegment } from './persona/PersonaSegment'

const SEGMENTS = [
  { id: 'persona', label: '人格' },
  { id: 'proactive', label: '主动关怀' },
  { id: 'advanced', label: '进阶' },
] as const

export function AssistantSettingsPage() {
  // The tab is part of the address, so that the back button returns to it.
  const asked = new URLSearchParams(useSegmentLocation().search).get('seg')
  const segment = SEGMENTS.find(({ id }) => id === asked)?.id ?? 'persona'
  const tabs = useRef<HTMLDivElement>(null)
  const assistant = useAssistantSettings()
  // These states are kept here, so that unsaved text and the last preview survive a change of tabs.
  const prompt = useCustomPrompt(assistant.settings.customPrompt)
  const preview = usePersonaPreview(prompt.save)

  const show = (next: typeof segment) => {
    setSegmentUrl(`${window.location.pathname}?seg=${next}`)
    // The page keeps its scroll position when the tab changes. Without this, the user would see the middle of the new
    // tab.
    tabs.current?.parentElement?.scrollIntoView({ block: 'start' })
  }

  return (
    <SettingsFrame title="管家设置" className="gap-section pt-0">
      <PageVisitMarker pageKey={`/assistant-settings:${segment}`} />
      <div
        ref={tabs}
        className="sticky top-0 z-sticky -mx-gutter -mb-2 flex items-center justify-between gap-3 bg-background px-gutter"
      >
        <SegmentTabs
          items={SEGMENTS}
          activeId={segment}
          onChange={show}
          ariaLabel="管家设置分段"
          className="min-w-0 grow"
        />
        <SaveStatus className="max-w-28 shrink-0 text-right" />
      </div>
      {segment === 'advanced' && <DeviceChoices />}
      <KnownSettings {...assistant}>
        {segment === 'persona' && <PersonaSegment {...assistant} />}
        {segment === 'proactive' && <CareSegment {...assistant} />}
        {segment === 'advanced' && <AdvancedSegment prompt={prompt} preview={preview} />}
      </KnownSettings>
    </SettingsFrame>
  )
}
