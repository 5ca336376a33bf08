import { Trash2 } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import { recordsChanged } from '@/localdata/queryCache/recordsChanged'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { openImageViewer } from '@/media/viewer/openImageViewer'
import { cn } from '@/ui/cn'
import { useBusy } from '@/ui/form/useBusy'
import { DeleteConfirmDialog } from '@/ui/overlays/DeleteConfirmDialog'
import { Card } from '@/ui/page/Card'
import { ContentUnavailable } from '@/ui/page/ContentUnavailable'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { Spinner } from '@/ui/page/Spinner'
import { FEEDBACK_TYPES, feedbackApi, type FeedbackRecord } from './feedbackApi'

const QUOTED = 100

const PENDING = { label: '待处理', look: 'bg-warning-soft text-warning' }
const STATES: Partial<Record<string, typeof PENDING>> = {
  reviewed: { label: '已查看', look: 'bg-info-soft text-info' },
  resolved: { label: '已处理', look: 'bg-success-soft text-success' },
}

export function FeedbackHistoryList() {
  const { data, error, isInitialLoading, refresh } = useLocalFirstQuery<FeedbackRecord[]>({
    key: ['feedback', 'history'],
    schema: 1,
    fetcher: feedbackApi.getHistory,
  })
  const [toDelete, setToDelete] = useState<FeedbackRecord>()
  const { isBusy, run } = useBusy()
  const remove = () =>
    run(async () => {
      await feedbackApi.remove(toDelete!.id)
      toast.success('已删除')
      setToDelete(undefined)
    }, '删除失败，请稍后重试')
  return (
    <Card>
      <h2 className="mb-3 text-base font-semibold">我的反馈</h2>
      {isInitialLoading && <Spinner className="mx-auto my-6 block" />}
      {!isInitialLoading && !data && (
        <ContentUnavailable failed="反馈记录加载失败" failure={error} onRetry={() => void refresh({ force: true })} />
      )}
      {data && !data.length && <p className="py-6 text-center text-muted-foreground">暂无反馈记录</p>}
      {data?.map((record) => (
        <Feedback key={record.id} record={record} onDelete={() => setToDelete(record)} />
      ))}
      <DeleteConfirmDialog
        open={!!toDelete}
        onOpenChange={(isOpen) => !isOpen && !isBusy && setToDelete(undefined)}
        title="永久删除这条反馈？"
        description={
          toDelete?.content ? `「${toDelete.content.slice(0, QUOTED)}」将永久删除。` : '反馈删除后无法恢复。'
        }
        isDeleting={isBusy}
        onConfirm={() => void remove()}
      />
    </Card>
  )
}

function Feedback({ record, onDelete }: { record: FeedbackRecord; onDelete: () => void }) {
  const { type, status, content, images, imageFileIds, createdAt } = record
  const state = STATES[status] ?? PENDING
  return (
    <article className="border-t border-border py-3 last-of-type:pb-0">
      <div className="flex items-center gap-2 text-xs">
        <span className="rounded-full bg-fill px-2.5 py-1">
          {FEEDBACK_TYPES.find(({ value }) => value === type)?.label ?? type}
        </span>
        <span className={cn('rounded-full px-2.5 py-1', state.look)}>{state.label}</span>
        <HeaderIconButton ariaLabel="删除" title="删除" className="ml-auto text-muted-foreground" onClick={onDelete}>
          <Trash2 />
        </HeaderIconButton>
      </div>
      <p className="mt-1.5 wrap-anywhere whitespace-pre-wrap">{content}</p>
      {images?.length ? (
        <Screenshots images={images} />
      ) : (
        !!imageFileIds?.length && <p className="mt-2 text-muted-foreground">附 {imageFileIds.length} 张截图</p>
      )}
      <time className="mt-2 block text-xs text-muted-foreground">{new Date(createdAt).toLocaleString('zh-CN')}</time>
    </article>
  )
}

function Screenshots({ images }: { images: { id: string; url: string }[] }) {
  const urls = images.map(({ url }) => url)
  const metadataList = images.map(({ id }) => ({ fileId: id }))
  return (
    <div className="mt-2.5 grid max-w-96 grid-cols-4 gap-2">
      {images.map(({ id, url }, at) => (
        <button
          key={id}
          type="button"
          aria-label={`查看截图 ${at + 1}`}
          onClick={() =>
            openImageViewer(url, urls, {
              explicitIndex: at,
              metadataList,
              onDeleted: () => recordsChanged('feedback'),
            })
          }
          className={cn('aspect-square overflow-hidden rounded-inner', images.length === 1 && 'col-span-2')}
        >
          <img src={url} alt="" loading="lazy" className="size-full object-cover" />
        </button>
      ))}
    </div>
  )
}
