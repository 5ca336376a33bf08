import { FeaturePageLayout } from '@/chat/featurePage/FeaturePageLayout'
import { appRouter } from '@/core/navigation/appRouter'
import { HeaderSearchButton } from '@/ui/page/HeaderSearchButton'
import { DiariesPane } from './DiariesPane'
import { DiaryHeaderActions } from './DiariesSegment'

/** The list of all diaries on a page of its own. */
export const DiariesPage = () => (
  <FeaturePageLayout
    title="日记"
    showChatHistory={false}
    showChatInput={false}
    headerRightSlot={
      <>
        <DiaryHeaderActions createLabel="创建日记" />
        <HeaderSearchButton onClick={() => appRouter.push('/search?tab=diary')} />
      </>
    }
  >
    <div className="pt-2">
      <DiariesPane />
    </div>
  </FeaturePageLayout>
)
