import { useState } from 'react'
import { flushSync } from 'react-dom'
import { toast } from 'sonner'
import { useSearch } from 'wouter'
import { isNotFound } from '@/core/http/ApiError'
import { appRouter } from '@/core/navigation/appRouter'
import { leaveFor } from '@/core/navigation/back'
import { formatFullDateLabel } from '@/core/text/dateTexts'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { financeApi, type FinanceRecord } from '@/services/financeApi'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { useBusy } from '@/ui/form/useBusy'
import { VelmorineFinance } from '@/ui/icons/brandIcons'
import { DeleteConfirmDialog } from '@/ui/overlays/DeleteConfirmDialog'
import { Surface } from '@/ui/overlays/Surface'
import { EmptyState } from '@/ui/page/EmptyState'
import { PluginFrame } from '../../core/PluginFrame'
import { FinanceCategoryIcon } from '../FinanceCategoryIcon'
import { financeQuery } from '../financeQuery'
import { FinanceStates } from '../FinanceStates'
import { formatSignedYuan } from '../formatYuan'

export function FinanceRecordDetailPage() {
  const id = new URLSearchParams(useSearch()).get('id') ?? ''
  // The deleted bill, shown until the user has left the page. A reload would report it as missing.
  const [deleted, setDeleted] = useState<FinanceRecord>()
  const query = useLocalFirstQuery(
    financeQuery('record', { id }, () => financeApi.getRecord(id), id !== '' && !deleted),
  )
  const isGone = !id || isNotFound(query.error)
  return (
    <PluginFrame title="账单详情" fallback="/p/finance">
      {deleted ? (
        <RecordDetail record={deleted} onDeleted={setDeleted} />
      ) : isGone ? (
        <EmptyState icon={VelmorineFinance} title="记录不存在" />
      ) : (
        <FinanceStates query={query} loading="正在加载账单…" failed="账单加载失败，请重试">
          {(record) => <RecordDetail record={record} onDeleted={setDeleted} />}
        </FinanceStates>
      )}
    </PluginFrame>
  )
}

interface RecordDetailProps {
  record: FinanceRecord
  onDeleted: (record: FinanceRecord) => void
}

function RecordDetail({ record, onDeleted }: RecordDetailProps) {
  const { id, type, category, subCategory, date, time, description, location, tags } = record
  const [isDeleteOpen, setDeleteOpen] = useState(false)
  const { isBusy, run } = useBusy()
  const remove = async () => {
    if (!(await run(() => financeApi.deleteRecord(id), '删除失败，请重试'))) return
    // `flushSync` disables the query at once. Otherwise this page, which stays visible until the next one has loaded,
    // would reload the bill and report it as missing.
    flushSync(() => onDeleted(record))
    toast.success('账单已删除')
    leaveFor('/p/finance')
  }
  const facts = [
    ['分类', [category, subCategory].filter(Boolean).join(' / ')],
    ['日期', formatFullDateLabel(date.slice(0, 10))],
    ['时间', time],
    ['备注', description],
    ['位置', location],
    ['标签', tags?.join('、')],
  ]
  return (
    <div className="mx-auto grid w-full max-w-[36rem] gap-5">
      <Surface as="section" className="rounded-card p-5">
        <p className="flex items-center gap-2 text-sm text-muted-foreground">
          <FinanceCategoryIcon name={category} size={20} />
          {type === 'income' ? '收入' : '支出'} · {category}
        </p>
        <p
          className={cn('mt-1 text-2xl font-semibold wrap-anywhere tabular-nums', type === 'income' && 'text-primary')}
        >
          {formatSignedYuan(record)}
        </p>
        <dl className="mt-4 border-t border-border pt-1.5 text-sm">
          {facts.map(
            ([label, value]) =>
              value && (
                <div key={label} className="flex min-h-10 items-center gap-4 py-1.5">
                  <dt className="w-12 shrink-0 text-muted-foreground">{label}</dt>
                  <dd className="min-w-0 wrap-anywhere tabular-nums">{value}</dd>
                </div>
              ),
          )}
        </dl>
      </Surface>
      <div className="flex gap-3">
        <Button
          variant="outline"
          className="grow text-destructive"
          disabled={isBusy}
          onClick={() => setDeleteOpen(true)}
        >
          删除
        </Button>
        <Button className="grow" onClick={() => appRouter.push(`/p/finance/create?id=${encodeURIComponent(id)}`)}>
          编辑账单
        </Button>
      </div>
      <DeleteConfirmDialog
        open={isDeleteOpen}
        onOpenChange={(open) => isBusy || setDeleteOpen(open)}
        onConfirm={() => void remove()}
        isDeleting={isBusy}
        title="删除账单"
        description="确定要删除这条记账记录吗？删除后无法恢复。"
      />
    </div>
  )
}
