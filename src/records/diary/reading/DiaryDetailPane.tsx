import { createPortal } from 'react-dom'
import { appRouter } from '@/core/navigation/appRouter'
import { OpenPageButton } from '@/shell/pane/OpenPageButton'
import { VelmorineDiary } from '@/ui/icons/brandIcons'
import { CachedContentNotice } from '@/ui/overlays/offlineNotices'
import { RecordStates } from '@/ui/page/RecordStates'
import { diaryHref } from '../cards/useOpenDiary'
import { DiaryChatDock } from './DiaryChatDock'
import { DiaryDetailContent } from './DiaryDetailContent'
import { DiaryReadAloudButton } from './DiaryReadAloudButton'
import { DiarySkeleton } from './DiarySkeleton'
import { useDiaryDetail } from './useDiaryDetail'

interface DiaryDetailPaneProps {
  id: string
  headerActionsHost?: HTMLElement | null
}

/** One diary in the detail pane. It can only be edited on its own page. */
export function DiaryDetailPane({ id, headerActionsHost }: DiaryDetailPaneProps) {
  const { query, isOffline, isGeneratingTags } = useDiaryDetail(id)
  return (
    <RecordStates
      query={query}
      loading={<DiarySkeleton label="正在加载日记…" />}
      failed="日记加载失败"
      offline={{ title: '当前离线，这篇日记还没有缓存', description: '联网后打开过一次，断网也能查看' }}
      icon={VelmorineDiary}
      gone="这篇日记不存在或已被删除"
      exit={{ label: '打开完整页面', onPress: () => appRouter.push(diaryHref(id)), whileLoading: true }}
    >
      {(diary) => (
        <div className="flex min-h-full flex-col">
          {headerActionsHost && createPortal(<DiaryReadAloudButton diary={diary} />, headerActionsHost)}
          <OpenPageButton href={diaryHref(id)} headerActionsHost={headerActionsHost} />
          {isOffline && (
            <CachedContentNotice
              className="px-5 pt-2"
              description="当前离线，显示的是上次缓存的日记；联网后会自动更新"
            />
          )}
          <DiaryDetailContent diary={diary} isGeneratingTags={isGeneratingTags} />
          <div className="sticky bottom-0 z-sticky mt-auto border-t border-border bg-card">
            <DiaryChatDock diary={diary} isInline />
          </div>
        </div>
      )}
    </RecordStates>
  )
}
