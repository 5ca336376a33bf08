import { ArrowLeft, ArrowRight } from 'lucide-react'
import { useLayoutEffect, useRef, useState } from 'react'
import { useAuth } from '@/auth/useAuth'
import { useToday } from '@/core/activity/useToday'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { formatTodayOrDateTime } from '@/core/text/dateTexts'
import type { LocalFirstQueryState } from '@/localdata/queryCache/LocalFirstView'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { CreditsApi, type CreditPage, type CreditTransaction } from '@/services/CreditsApi'
import { SettingsFrame } from '@/settings/SettingsFrame'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { VelmorineProject } from '@/ui/icons/brandIcons'
import { CachedContentNotice, OfflineEmptyState } from '@/ui/overlays/offlineNotices'
import { Surface } from '@/ui/overlays/Surface'
import { EmptyState } from '@/ui/page/EmptyState'
import { Skeleton } from '@/ui/page/Skeleton'
import { Spinner } from '@/ui/page/Spinner'
import { describeEntry } from './creditLabels'
import { CreditSummaryCard } from './CreditSummaryCard'

const PAGE_SIZE = 20

async function readSummary() {
  const [usage, batches] = await Promise.all([
    CreditsApi.getUsage(),
    CreditsApi.getCreditBatches().catch(() => ({ items: [] })),
  ])
  return { usage, batches: batches.items }
}

export function CreditTransactionsPage() {
  const { isAuthenticated, isLoading } = useAuth()
  return (
    <SettingsFrame title="积分记录" className="@container">
      {isAuthenticated && <Credits />}
      {!isAuthenticated && !isLoading && <p className="m-auto text-muted-foreground">登录后可查看积分记录</p>}
    </SettingsFrame>
  )
}

function Credits() {
  const { data, isInitialLoading } = useLocalFirstQuery({
    key: ['subscriptions', 'summary'],
    schema: 1,
    fetcher: readSummary,
  })
  const [wanted, setWanted] = useState(1)
  const ledger = useLocalFirstQuery({
    key: ['subscriptions', 'transactions', { page: wanted, pageSize: PAGE_SIZE }],
    schema: 1,
    fetcher: () => CreditsApi.getTransactions(wanted, PAGE_SIZE),
  })
  const isOnline = useOnlineStatus()
  return (
    <div className="grid gap-section @2xl:grid-cols-[minmax(0,5fr)_minmax(0,6fr)] @2xl:items-start @2xl:gap-5">
      {!isOnline && ledger.data && <CachedContentNotice className="@2xl:col-span-2" />}
      {data && <CreditSummaryCard {...data} />}
      {isInitialLoading && <Skeleton className="h-53 rounded-card" />}
      <Ledger ledger={ledger} wanted={wanted} setWanted={setWanted} />
    </div>
  )
}

interface LedgerProps {
  ledger: LocalFirstQueryState<CreditPage>
  wanted: number
  setWanted: (page: number) => void
}

function Ledger({ ledger, wanted, setWanted }: LedgerProps) {
  const isOnline = useOnlineStatus()
  const { data, isInitialLoading } = ledger
  // The previous page stays visible until the next one has loaded. If it can't be loaded, the buttons for changing the
  // page are still shown.
  const [last, setLast] = useState(data)
  if (data && data !== last) setLast(data)
  const rows = data ?? (isInitialLoading ? last : undefined)
  const page = data?.page ?? wanted
  const pageCount = Math.max(1, Math.ceil((last?.total ?? 0) / PAGE_SIZE))

  const top = useRef<HTMLElement>(null)
  const isTurning = useRef(false)
  const turnTo = (next: number) => {
    isTurning.current = true
    setWanted(next)
  }
  useLayoutEffect(() => {
    if (!data || !isTurning.current) return
    isTurning.current = false
    top.current?.scrollIntoView()
  }, [data])
  return (
    <section ref={top} aria-label="使用明细" aria-busy={isInitialLoading} className="min-w-0 scroll-mt-16">
      <header className="flex items-baseline justify-between pb-3">
        <h2 className="text-sm font-semibold">使用明细</h2>
        {last && <span className="text-xs text-muted-foreground tabular-nums">共 {last.total} 条</span>}
      </header>
      {isInitialLoading && !rows && (
        <div className="grid justify-items-center py-16">
          <Spinner />
        </div>
      )}
      {!rows && !isInitialLoading && (
        <OfflineEmptyState
          title={isOnline ? '积分记录加载失败' : '暂无离线内容'}
          description={isOnline ? '网络不稳定，请稍后重试' : '联网后打开过此页，断网也能查看积分明细'}
          onRetry={isOnline ? () => void ledger.refresh({ force: true }) : undefined}
        />
      )}
      {rows?.items.length === 0 && (
        <EmptyState icon={VelmorineProject} title="暂无积分记录" hint="使用 AI 功能或签到后，这里会显示明细" />
      )}
      {!!rows?.items.length && (
        <Surface as="ul" className="divide-y rounded-card">
          {rows.items.map((entry) => (
            <CreditTransactionRow key={entry.id} entry={entry} />
          ))}
        </Surface>
      )}
      {!!last?.items.length && (
        <>
          <nav aria-label="翻页" className="mt-4 flex items-center justify-between text-sm text-muted-foreground">
            <PageButton disabled={!isOnline || page <= 1} onClick={() => turnTo(page - 1)}>
              <ArrowLeft className="size-4" aria-hidden />
              上一页
            </PageButton>
            <span className="flex items-center gap-2 tabular-nums">
              {page} / {pageCount}
              {isInitialLoading && <Spinner />}
            </span>
            <PageButton disabled={!isOnline || page >= pageCount} onClick={() => turnTo(page + 1)}>
              下一页
              <ArrowRight className="size-4" aria-hidden />
            </PageButton>
          </nav>
          {!isOnline && pageCount > 1 && <p className="pt-2 text-center text-xs text-muted-foreground">翻页需要联网</p>}
        </>
      )}
    </section>
  )
}

const PageButton = (props: React.ComponentProps<typeof Button>) => (
  <Button variant="secondary" size="sm" className="text-foreground" {...props} />
)

function CreditTransactionRow({ entry }: { entry: CreditTransaction }) {
  const { label, Icon, domain } = describeEntry(entry)
  const today = useToday()
  const isGain = entry.amount > 0
  return (
    <li className="flex min-h-15 items-center gap-3 px-4 py-2 md:min-h-14 md:text-sm">
      <span
        className={cn(
          'grid size-8.5 shrink-0 place-items-center rounded-inner',
          isGain ? 'bg-success-soft text-success' : 'bg-(--theme-icon-tile)',
        )}
        style={isGain ? undefined : { color: `var(--domain-${domain})` }}
      >
        <Icon className="size-4.5" aria-hidden />
      </span>
      <span className="min-w-0 grow">
        <span className="block truncate">{label}</span>
        <span className="block text-xs text-muted-foreground tabular-nums">
          {formatTodayOrDateTime(entry.createdAt, today)}
        </span>
      </span>
      <span className="shrink-0 text-right tabular-nums">
        <span className={cn('block', isGain && 'text-success')}>
          {isGain && '+'}
          {entry.amount}
        </span>
        <span className="block text-xs text-muted-foreground">余额 {entry.balanceAfter}</span>
      </span>
    </li>
  )
}
