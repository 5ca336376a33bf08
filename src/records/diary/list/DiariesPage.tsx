import { Plus } from 'lucide-react'
import { FeaturePageLayout } from '@/chat/featurePage/FeaturePageLayout'
import { appRouter } from '@/core/navigation/appRouter'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { HeaderSearchButton } from '@/ui/page/HeaderSearchButton'
import { DiariesPane } from './DiariesPane'

/** The list of all diaries on a page of its own. */
export const DiariesPage = () => (
  <FeaturePageLayout
    title="日记"
    showChatHistory={false}
    showChatInput={false}
    headerRightSlot={
      <>
        <HeaderIconButton ariaLabel="创建日记" onClick={() => appRouter.push('/create-diary')}>
          <Plus />
        </HeaderIconButton>
        <HeaderSearchButton onClick={() => appRouter.push('/search?tab=diary')} />
      </>
    }
  >
    <div className="pt-2">
      <DiariesPane />
    </div>
  </FeaturePageLayout>
)
