import { Plus } from 'lucide-react'
import { useComposerDockPadding } from '@/chat/screen/dock/ComposerDockContext'
import { appRouter } from '@/core/navigation/appRouter'
import { DiarySettingsButton } from '@/settings/assistant/diary/DiarySettingsButton'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { PageContainer } from '@/ui/page/PageContainer'
import { DiariesPane } from './DiariesPane'

/** The diaries as a part of the memory page. */
export const DiariesSegment = () => (
  <div className="h-full overflow-y-auto overscroll-contain">
    <PageContainer maxWidth="desktop" className="pt-2" style={useComposerDockPadding('7rem')}>
      <DiariesPane />
    </PageContainer>
  </div>
)

export const DiaryHeaderActions = ({ createLabel = '新建日记' }: { createLabel?: string }) => (
  <>
    <DiarySettingsButton />
    <HeaderIconButton ariaLabel={createLabel} title={createLabel} onClick={() => appRouter.push('/create-diary')}>
      <Plus />
    </HeaderIconButton>
  </>
)
