import { Ellipsis, Pencil, Trash2 } from 'lucide-react'
import { useSearchParams } from 'wouter'
import { ComposerDockProvider } from '@/chat/screen/dock/ComposerDockContext'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { Button } from '@/ui/form/Button'
import { VelmorineDiary } from '@/ui/icons/brandIcons'
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from '@/ui/menus/DropdownMenu'
import { CachedContentNotice, OfflineEmptyState } from '@/ui/overlays/offlineNotices'
import { DesktopPageHeader } from '@/ui/page/DesktopPageHeader'
import { EmptyState } from '@/ui/page/EmptyState'
import { HEADER_ICON_BUTTON_CLASS } from '@/ui/page/HeaderIconButton'
import { MobilePageHeader } from '@/ui/page/MobilePageHeader'
import { PageContainer } from '@/ui/page/PageContainer'
import { PageLayout } from '@/ui/page/PageLayout'
import { ScrollJumpButtons } from '@/ui/page/ScrollJumpButtons'
import { diaryTitle } from '../cards/diaryDay'
import { useDiaryDeletion } from '../cards/useDiaryDeletion'
import { DiaryChatDock } from './DiaryChatDock'
import { DiaryDetailContent } from './DiaryDetailContent'
import { DiaryReadAloudButton } from './DiaryReadAloudButton'
import { DiarySkeleton } from './DiarySkeleton'
import { useDiaryDetail, type DiaryDetail } from './useDiaryDetail'

const goBack = () => navigateBack(appRouter, { fallback: '/diaries' })

/** One diary on a page of its own. */
export function DiaryDetailPage() {
  const [query] = useSearchParams()
  const id = query.get('id') || undefined
  const { diary, isLoading, isOffline, isGeneratingTags, refresh } = useDiaryDetail(id)
  const { askToDelete, dialog } = useDiaryDeletion(goBack)
  const title = diary ? diaryTitle(diary) : '日记'
  const actions = diary && <DiaryActions diary={diary} onDelete={() => askToDelete(diary.id)} />
  return (
    <PageLayout
      fullHeight
      header={
        <>
          <MobilePageHeader sticky title={title} titleLayout="flow" onBack={goBack} rightContent={actions} />
          <DesktopPageHeader sticky title={title} onBack={goBack} actions={actions} />
        </>
      }
    >
      {isLoading ? (
        <DiarySkeleton />
      ) : diary ? (
        <ComposerDockProvider>
          {isOffline && (
            <PageContainer maxWidth="wide" className="pt-2">
              <CachedContentNotice description="当前离线，显示的是上次缓存的日记；联网后会自动更新" />
            </PageContainer>
          )}
          <DiaryDetailContent diary={diary} isGeneratingTags={isGeneratingTags} onPhotoDeleted={refresh} />
          <ScrollJumpButtons />
          <DiaryChatDock diary={diary} />
        </ComposerDockProvider>
      ) : isOffline && id ? (
        <OfflineEmptyState
          title="暂无离线内容"
          description="当前离线，这篇日记还没有缓存；联网后打开过一次，断网也能查看。"
          retryLabel="返回"
          onRetry={goBack}
        />
      ) : (
        <EmptyState
          icon={VelmorineDiary}
          title="日记不存在"
          action={
            <Button variant="secondary" onClick={goBack}>
              返回
            </Button>
          }
        />
      )}
      {dialog}
    </PageLayout>
  )
}

const DiaryActions = ({ diary, onDelete }: { diary: DiaryDetail; onDelete: () => void }) => (
  <>
    <DiaryReadAloudButton diary={diary} />
    <DropdownMenu>
      <DropdownMenuTrigger aria-label="更多操作" className={HEADER_ICON_BUTTON_CLASS}>
        <Ellipsis />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        <DropdownMenuItem onSelect={() => appRouter.push(`/create-diary?edit=${encodeURIComponent(diary.id)}`)}>
          <Pencil aria-hidden />
          编辑
        </DropdownMenuItem>
        <DropdownMenuItem variant="destructive" onSelect={onDelete}>
          <Trash2 aria-hidden />
          删除
        </DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>
  </>
)
