import { usePageActivity } from '@/core/activity/PageActivity'
import { VelmorineDiary } from '@/ui/icons/brandIcons'
import { ListStates } from '@/ui/lists/ListStates'
import { LoadMoreTrigger } from '@/ui/lists/LoadMoreTrigger'
import { Surface } from '@/ui/overlays/Surface'
import { EmptyState } from '@/ui/page/EmptyState'
import { Skeleton } from '@/ui/page/Skeleton'
import { useDiaryDeletion } from '../cards/useDiaryDeletion'
import { DiaryWaterfall } from './DiaryWaterfall'
import { useDiariesList } from './useDiariesList'

/** The list of all diaries, for a page or segment that scrolls. */
export function DiariesPane() {
  const { pageActive, segmentActive } = usePageActivity()
  const isActive = pageActive && segmentActive
  const list = useDiariesList(isActive)
  const { askToDelete, dialog } = useDiaryDeletion()
  return (
    <>
      <ListStates
        query={list}
        failed="日记加载失败"
        offline="联网打开过一次后，断网也能查看"
        loading={<DiariesSkeleton />}
        empty={
          <>
            <EmptyState
              icon={VelmorineDiary}
              title="还没有日记"
              hint="点右上角「+」新建日记，写下今天最想记住的一件事"
              className="min-h-[60dvh] content-center"
            />
            <ClosingWords />
          </>
        }
      >
        {(diaries) => (
          <>
            <DiaryWaterfall diaries={diaries} hasKeyboard={isActive} onDelete={askToDelete} />
            {/* Reserves the height of the spinner, so that the list doesn't jump when it appears. */}
            <div className={list.hasMore ? 'min-h-13' : undefined}>
              <LoadMoreTrigger
                hasMore={list.hasMore}
                isLoading={list.loadingMore}
                onReached={() => void list.loadMore()}
                margin="1600px"
                loadingText="加载更多..."
                endText="没有更多日记了"
              />
            </div>
            <ClosingWords />
          </>
        )}
      </ListStates>
      {dialog}
    </>
  )
}

const ClosingWords = () => (
  <div className="grid justify-items-center gap-1 pt-2 pb-8 text-center font-serif text-xs text-muted-foreground">
    <VelmorineDiary size={20} aria-hidden />
    <p>每一次记录，都是与自己的对话</p>
    <p>继续书写你的故事吧</p>
  </div>
)

/** The heights of the placeholder pictures in each column. `h-0` is a diary without a picture. */
const SKELETON_HEIGHTS = [
  ['h-38', 'h-0', 'h-28'],
  ['h-0', 'h-44', 'h-30'],
]

const DiariesSkeleton = () => (
  <div className="flex gap-3" aria-busy>
    {SKELETON_HEIGHTS.map((column, at) => (
      <div key={at} className="flex flex-1 flex-col gap-3">
        {column.map((height) => (
          <Surface key={height} className="overflow-hidden rounded-card">
            <Skeleton className={`${height} rounded-none`} />
            <div className="grid gap-2 px-3.5 py-3.5">
              <Skeleton className="h-3 w-11/12" />
              <Skeleton className="h-3 w-8/12" />
              <Skeleton className="h-2.5 w-5/12" />
            </div>
          </Surface>
        ))}
      </div>
    ))}
  </div>
)
