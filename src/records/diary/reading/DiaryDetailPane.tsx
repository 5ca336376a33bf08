import { createPortal } from 'react-dom'
import { appRouter } from '@/core/navigation/appRouter'
import { Button } from '@/ui/form/Button'
import { VelmorineDiary } from '@/ui/icons/brandIcons'
import { CachedContentNotice, OfflineEmptyState } from '@/ui/overlays/offlineNotices'
import { EmptyState } from '@/ui/page/EmptyState'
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

/** One diary beside the page. */
export function DiaryDetailPane({ id, headerActionsHost }: DiaryDetailPaneProps) {
  const { diary, isLoading, isOffline, isGeneratingTags, refresh } = useDiaryDetail(id)
  const openPage = () => appRouter.push(diaryHref(id))
  if (isLoading) return <DiarySkeleton label="正在加载日记…" />
  if (diary)
    return (
      <div className="flex min-h-full flex-col">
        {headerActionsHost && createPortal(<DiaryReadAloudButton diary={diary} />, headerActionsHost)}
        {isOffline && (
          <CachedContentNotice className="px-5 pt-2" description="当前离线，显示的是上次缓存的日记；联网后会自动更新" />
        )}
        <DiaryDetailContent diary={diary} isGeneratingTags={isGeneratingTags} onPhotoDeleted={refresh} />
        <div className="sticky bottom-0 z-sticky mt-auto border-t border-border bg-card">
          <DiaryChatDock diary={diary} isInline />
        </div>
      </div>
    )
  if (isOffline)
    return (
      <OfflineEmptyState
        title="当前离线，这篇日记还没有缓存"
        description="联网后打开过一次，断网也能查看"
        retryLabel="打开完整页面"
        onRetry={openPage}
      />
    )
  return (
    <EmptyState
      icon={VelmorineDiary}
      title="这篇日记不存在或已被删除"
      action={
        <Button variant="secondary" onClick={openPage}>
          打开完整页面
        </Button>
      }
    />
  )
}
