import { Ellipsis, Pencil, Trash2 } from 'lucide-react'
import { useSearchParams } from 'wouter'
import { ComposerDockProvider } from '@/chat/screen/dock/ComposerDockContext'
import { useToday } from '@/core/activity/useToday'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { VelmorineDiary } from '@/ui/icons/brandIcons'
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from '@/ui/menus/DropdownMenu'
import { CachedContentNotice } from '@/ui/overlays/offlineNotices'
import { HEADER_ICON_BUTTON_CLASS } from '@/ui/page/HeaderIconButton'
import { PageContainer } from '@/ui/page/PageContainer'
import { RecordFrame } from '@/ui/page/RecordFrame'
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
  const [search] = useSearchParams()
  const id = search.get('id') || undefined
  const { query, isOffline, isGeneratingTags } = useDiaryDetail(id)
  const { askToDelete, dialog } = useDiaryDeletion(goBack)
  const today = useToday()
  const known = query.data
  return (
    <>
      <RecordFrame
        title={known ? diaryTitle(known, today) : '日记'}
        titleLayout="flow"
        onBack={goBack}
        actions={known && <DiaryActions diary={known} onDelete={() => askToDelete(known.id)} />}
        query={query}
        loading={<DiarySkeleton />}
        failed="日记加载失败"
        offline={id ? { description: '当前离线，这篇日记还没有缓存；联网后打开过一次，断网也能查看。' } : undefined}
        icon={VelmorineDiary}
        gone="日记不存在"
      >
        {(diary) => (
          <ComposerDockProvider>
            {isOffline && (
              <PageContainer maxWidth="wide" className="pt-2">
                <CachedContentNotice description="当前离线，显示的是上次缓存的日记；联网后会自动更新" />
              </PageContainer>
            )}
            <DiaryDetailContent diary={diary} isGeneratingTags={isGeneratingTags} />
            <ScrollJumpButtons />
            <DiaryChatDock diary={diary} />
          </ComposerDockProvider>
        )}
      </RecordFrame>
      {dialog}
    </>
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
