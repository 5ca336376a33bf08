import { useState } from 'react'
import { useSearch } from 'wouter/use-browser-location'
import { SegmentTabs } from '@/ui/page/SegmentTabs'
import { SettingsFrame } from '../SettingsFrame'
import { BuiltinThemeSection } from './BuiltinThemeSection'
import { IconFilePicker } from './IconFilePicker'
import { ThemeIconReplacementSection } from './ThemeIconReplacementSection'
import { ThemeLibrarySection } from './ThemeLibrarySection'
import { FontScaleSection, MarkdownTemplateSection } from './TypographySections'

const TITLE = '主题与排版'

const TABS = [
  { id: 'appearance', label: '外观' },
  { id: 'library', label: '我的主题' },
  { id: 'icons', label: '图标' },
  { id: 'markdown', label: '排版' },
] as const

type TabId = (typeof TABS)[number]['id']

export function ThemePage() {
  const query = new URLSearchParams(useSearch())
  const themeId = query.get('themeId')
  const wished = TABS.find(({ id }) => id === query.get('tab'))?.id
  return (
    <SettingsFrame title={TITLE} className="block pt-0">
      {/* The key resets the tabs when a link opens another theme or tab. */}
      <ThemeTabs key={themeId ?? wished} initial={wished ?? (themeId ? 'library' : 'appearance')} themeId={themeId} />
    </SettingsFrame>
  )
}

function ThemeTabs({ initial, themeId }: { initial: TabId; themeId: string | null }) {
  const [tab, setTab] = useState(initial)
  /** The theme whose preview is opened. Cleared when the tab changes, so that the preview opens only once. */
  const [wantedId, setWantedId] = useState(themeId)
  const choose = (next: TabId) => {
    setTab(next)
    setWantedId(null)
  }
  return (
    <>
      <SegmentTabs items={TABS} activeId={tab} onChange={choose} ariaLabel={TITLE} className="mb-4" />
      <div role="tabpanel" aria-label={TABS.find(({ id }) => id === tab)!.label}>
        {tab === 'appearance' && <BuiltinThemeSection />}
        {tab === 'library' && <ThemeLibrarySection wantedId={wantedId} />}
        {tab === 'icons' && <ThemeIconReplacementSection FilePicker={IconFilePicker} />}
        {tab === 'markdown' && (
          <div className="flex flex-col gap-8">
            <FontScaleSection />
            <MarkdownTemplateSection />
          </div>
        )}
      </div>
    </>
  )
}
