/*
 * Shows two documents, one about the assistant and one about the user, on tabs that can also be
 * swiped. `useSoulProfiles` supplies both from a local-first query, and `useUserPortrait` lays the
 * result of a newly generated portrait over the loaded one. When a job finishes, or when it is
 * unclear whether one has started, the page reloads the query so that the loaded data catches up
 * with the server.
 */
import { RefreshCw } from 'lucide-react'
import { useState } from 'react'
import { useAuth } from '@/auth/useAuth'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { MarkdownRenderer } from '@/markdown/MarkdownRenderer'
import type { SoulDocument } from '@/services/SoulApi'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { CachedContentNotice } from '@/ui/overlays/offlineNotices'
import { Card } from '@/ui/page/Card'
import { ContentUnavailable } from '@/ui/page/ContentUnavailable'
import { SegmentedControl } from '@/ui/page/SegmentedControl'
import { Skeleton } from '@/ui/page/Skeleton'
import { useSwipePanels } from '@/ui/page/useSwipePanels'
import { SettingsFrame } from '../SettingsFrame'
import { useSoulProfiles } from './useSoulProfiles'
import { useUserPortrait } from './useUserPortrait'

/**
 * The order matters: swiping works with positions, and the page treats the assistant as panel 0
 * and the user as panel 1.
 */
const TABS = [
  { value: 'assistant', label: '管家灵魂' },
  { value: 'user', label: '用户画像' },
] as const

/**
 * The keys are the values of a document's `status`. `idle` also serves when there is no portrait
 * or it has no status.
 */
const STATUS_LABELS = { idle: '尚未生成', running: '生成中…', done: '已生成', failed: '生成失败' }

/** Shows what the assistant knows about itself and about the user. Read-only. */
export function SoulProfilePage() {
  const { user } = useAuth()
  const isOnline = useOnlineStatus()
  // The user id is part of the query key, which keeps the documents of different accounts apart.
  const { data, isInitialLoading, refresh } = useSoulProfiles(user?.id)
  const [tab, setTab] = useState<'assistant' | 'user'>('assistant')
  // Kept in state instead of a ref, because the container is missing while the error view is
  // shown. Setting state renders again when it appears, and `useSwipePanels` then receives the
  // element.
  const [panels, setPanels] = useState<HTMLElement | null>(null)
  const reload = () => void refresh({ force: true })
  // Works on top of the loaded portrait: `data.user` is what it shows until a job of this visit
  // has finished or failed.
  const drawing = useUserPortrait({
    known: data?.user,
    // The user may have changed tabs while the job was running, so the finished portrait is
    // brought into view. It is visible at once, without waiting for the reload.
    onDone: () => {
      setTab('user')
      reload()
    },
    onUncertain: reload,
  })
  useSwipePanels({
    container: panels,
    panel: tab === 'assistant' ? 0 : 1,
    panelCount: TABS.length,
    follow: false,
    // The assertion holds as long as the panel lies between 0 and `panelCount` - 1, since
    // `panelCount` is the length of `TABS`.
    onChange: (panel) => setTab(TABS[panel]!.value),
  })
  const { portrait, error, isRefreshing } = drawing
  return (
    <SettingsFrame title="灵魂档案">
      <p className="px-1 text-sm text-muted-foreground">
        由系统为你生成和维护，仅供查看，不可编辑。它用于让你的管家更懂你、回复更个性化。
      </p>
      {!data && !isInitialLoading ? (
        <ContentUnavailable
          failed="灵魂档案加载失败"
          offline="联网后打开过此页，断网也能查看已生成的档案"
          onRetry={reload}
        />
      ) : (
        <div ref={setPanels} className="flex grow flex-col gap-4">
          <SegmentedControl ariaLabel="灵魂档案" options={TABS} value={tab} onChange={setTab} />
          {!isOnline && (
            <CachedContentNotice description="离线状态：显示的是上次缓存的档案，生成需要联网" className="px-1" />
          )}
          {error && (
            <p role="alert" className="rounded-control bg-destructive-soft px-3.5 py-2.5 text-sm text-destructive">
              {error}
            </p>
          )}
          {tab === 'user' && (
            <div className="flex items-center gap-3 px-1 text-sm">
              <p className="grow text-muted-foreground">
                状态：{STATUS_LABELS[portrait?.status ?? 'idle']}
                {portrait?.status === 'failed' && portrait.failingReason && (
                  <span className="ml-2 text-destructive">{portrait.failingReason}</span>
                )}
              </p>
              <Button
                variant="secondary"
                size="sm"
                disabled={isRefreshing || !isOnline || portrait?.status === 'running'}
                title={isOnline ? undefined : '生成用户画像需要联网'}
                onClick={() => void drawing.refresh()}
              >
                <RefreshCw className={cn('size-4', isRefreshing && 'animate-spin')} aria-hidden />
                {isRefreshing ? '生成中…' : '刷新画像'}
              </Button>
            </div>
          )}
          {tab === 'assistant' ? (
            <SoulDocumentCard
              title="管家 · soul.md"
              document={data?.assistant}
              isLoading={!data}
              empty="尚未生成管家灵魂档案"
            />
          ) : (
            <SoulDocumentCard
              title="用户 · user.md"
              document={portrait}
              isLoading={!data}
              empty="尚未生成用户画像，点击右上角「刷新画像」开始生成，生成会消耗少量积分，需要一些时间。"
            />
          )}
        </div>
      )}
    </SettingsFrame>
  )
}

interface SoulDocumentCardProps {
  title: string
  document: SoulDocument | null | undefined
  /**
   * Separates "not loaded yet" from "loaded, but there is no document". Without it, the hint that
   * nothing has been generated would flash up during the first load.
   */
  isLoading: boolean
  empty: string
}

/**
 * Decides between three views in a fixed order: the placeholder while loading, the hint if there
 * is no text, and otherwise the document.
 */
function SoulDocumentCard({ title, document, isLoading, empty }: SoulDocumentCardProps) {
  if (isLoading) return <Skeleton className="h-80 rounded-card" />
  // Text made up of spaces or line breaks counts as missing too. After a failed job the document
  // still carries the previous content, so it passes this check and stays readable.
  if (!document?.content?.trim())
    return <Card className="px-6 py-10 text-center text-balance text-muted-foreground">{empty}</Card>
  // A document without a version is shown as v0, and one without `generatedAt` simply has no date
  // behind the version.
  const { content, version = 0, generatedAt } = document
  return (
    <Card className="p-5">
      <div className="mb-4 flex flex-wrap items-baseline justify-between gap-x-4 gap-y-1 text-xs text-muted-foreground">
        <h2 className="text-base font-semibold text-foreground">{title}</h2>
        <span>
          v{version}
          {generatedAt && ` · ${new Date(generatedAt).toLocaleDateString('zh-CN')} 更新`}
        </span>
      </div>
      <MarkdownRenderer content={content} />
    </Card>
  )
}
