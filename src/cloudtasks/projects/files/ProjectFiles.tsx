/*
 * Shows the files of one project: a status header, the file tree, and a preview sheet for the file
 * that was picked. A `ProjectFolder` store holds the listing and the opened subfolders. This
 * component decides when to ask it for a load: when first shown, on focus, at the end of a turn,
 * while the cloud PC starts, and when the user presses refresh. Results come back through the
 * store and not through the calls. File contents bypass the store and are read from the API by
 * path, for the preview as well as for a download. The tree has `generation` as its key, so a
 * successful refresh by the user mounts it anew.
 */
import { RefreshCw } from 'lucide-react'
import { useEffect, useEffectEvent, useRef, useState, type ReactNode } from 'react'
import { toast } from 'sonner'
import { useStore } from 'zustand'
import { usePolling } from '@/core/activity/usePolling'
import { useRefreshOnFocus } from '@/core/activity/useRefreshOnFocus'
import { useToday } from '@/core/activity/useToday'
import { formatTodayOrDateTime } from '@/core/text/dateTexts'
import { messageOf } from '@/core/text/messageOf'
import { downloadBlob } from '@/media/saving/downloadBlob'
import { FilePreviewSheet } from '@/previews/sheet/FilePreviewSheet'
import { ProjectConversationApi, type WorkspaceListing } from '@/services/ProjectConversationApi'
import type { ProjectTurnStatus } from '@/services/projectTurns'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { VelmorineProject } from '@/ui/icons/brandIcons'
import { EmptyState } from '@/ui/page/EmptyState'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { LoadFailed } from '@/ui/page/LoadFailed'
import { PageContainer } from '@/ui/page/PageContainer'
import { Skeleton } from '@/ui/page/Skeleton'
import { isTurnFinished } from '../turnTexts'
import { ProjectFileTree } from './ProjectFileTree'
import { ProjectFolder } from './ProjectFolder'
import { formatWorkspaceSummary } from './workspacePaths'

interface ProjectFilesProps {
  projectId: string
  /**
   * Controls the first load and the refresh on focus. The reload at the end of a turn and the
   * polling during a start don't depend on it, so they also run while the files are hidden.
   */
  isShown: boolean
  /** Status of the latest turn. When the turn ends, the files are loaded again. */
  turnStatus?: ProjectTurnStatus
}

interface OpenFile {
  path: string
  name: string
  size?: number
}

/**
 * `ProjectFolder` gives up after 30 polls in a row that report neither a starting nor a running
 * PC. At 8 seconds each, that is about four minutes (30 × 8 s = 240 s), so changing this value
 * also changes how long the waiting lasts.
 */
const WAKING_POLL_MS = 8_000

/** The files of a project's folder on the cloud PC. */
export function ProjectFiles({ projectId, isShown, turnStatus }: ProjectFilesProps) {
  // Created once per mount, with the `projectId` of the first render. To show another project, the
  // component has to be mounted again, for example by means of a `key`.
  const [folder] = useState(() => new ProjectFolder(projectId))
  const state = useStore(folder.store)
  const { listing, levels, isLoading, error, isWaking, generation } = state
  const [file, setFile] = useState<OpenFile>()
  // Reads the listing from the store and not from the render, so that a new listing doesn't run
  // this effect again. Being shown again loads nothing if there is a listing, but tries again if
  // the first load has failed.
  useEffect(() => {
    if (isShown && !folder.store.getState().listing) void folder.load()
  }, [folder, isShown])
  useRefreshOnFocus({
    active: isShown,
    // A second load would make the running one outdated: its answer would be dropped, and with it
    // the reset of the folders if the user had pressed refresh. Silent polls don't set
    // `isLoading`, so they don't hold this back.
    onRefresh: () => folder.store.getState().isLoading || folder.load(),
  })

  // The status at the previous run of the effect below. It starts with the current status, so
  // mounting doesn't count as a change.
  const before = useRef(turnStatus)
  // An effect event sees the latest `listing` without making it a dependency of the effect.
  // Without a listing there is nothing to bring up to date, and the load on first showing will
  // fetch the files anyway.
  const catchUp = useEffectEvent(() => listing && void folder.load())
  useEffect(() => {
    // A status that goes from undefined to finished is one that has just become known, not a turn
    // that has just ended, so it loads nothing. A change from an unfinished to a finished status
    // does.
    const isOver = before.current !== undefined && before.current !== turnStatus && isTurnFinished(turnStatus)
    before.current = turnStatus
    if (isOver) catchUp()
  }, [turnStatus])
  // Polling ends by itself, because each answer can clear `isWaking` in the store. The load that
  // set `isWaking` has just had its answer, so the first poll can wait for one interval.
  usePolling({ enabled: isWaking, intervalMs: WAKING_POLL_MS, pollImmediately: false, onPoll: folder.pollWhileWaking })

  // `load` catches its own errors and returns false, and the page then shows the error from the
  // store. A toast is therefore needed for success only.
  const refresh = async () => {
    // Taken from the listing on screen when the user pressed refresh. If the PC was off then, this
    // press has to start it first, so a message that the files are refreshed would come too early.
    const wasOff = listing?.nodeOnline === false
    if ((await folder.load({ wake: true })) && !wasOff) toast.success('项目文件已刷新')
  }
  // Reads the file again, even if the preview has already loaded it. Nothing awaits this call, so
  // a failure has to be caught here to reach the user.
  const download = async ({ path, name }: OpenFile) => {
    try {
      downloadBlob(await ProjectConversationApi.readFile(projectId, path), name || 'download')
    } catch (failure) {
      toast.error(messageOf(failure, '下载失败，请稍后重试'))
    }
  }
  const retry = () => void refresh()
  return (
    <section aria-label="项目文件" className="flex min-h-0 flex-1 flex-col">
      <header className="shrink-0 border-b border-border">
        <PageContainer maxWidth="desktop" className="flex min-h-12 items-center gap-2 text-sm">
          <span className="min-w-0 flex-1 truncate tabular-nums">
            {(listing && formatWorkspaceSummary(listing)) || '项目文件'}
          </span>
          <span role="status" className="flex shrink-0 items-center gap-1.5 text-xs text-muted-foreground tabular-nums">
            {isWaking ? '正在启动云电脑…' : isLoading ? '刷新中…' : listing && <SyncState listing={listing} />}
          </span>
          <HeaderIconButton
            ariaLabel="刷新项目文件"
            title="刷新项目文件"
            disabled={isLoading}
            onClick={retry}
            className="-mr-2"
          >
            <RefreshCw className={cn(isLoading && 'animate-spin')} />
          </HeaderIconButton>
        </PageContainer>
      </header>
      <div className="min-h-0 flex-1 overflow-y-auto overscroll-contain">
        <PageContainer maxWidth="desktop" className="grid grid-cols-[minmax(0,1fr)] gap-1 py-2 pb-8">
          {isWaking && <Note>云电脑正在开机（约 1 分钟），就绪后会自动显示项目文件，不用再点刷新。</Note>}
          {listing && error && <Note isBad>刷新失败：{error}</Note>}
          {!listing ? (
            error ? (
              <LoadFailed title={error} message="" onRetry={retry} retryLabel="重新加载" />
            ) : (
              <Loading />
            )
          ) : listing.source === 'unavailable' ? (
            <EmptyState
              icon={VelmorineProject}
              title="云电脑未在线，暂无缓存"
              hint="云电脑连上后会显示项目目录，也可以点刷新重试"
              action={
                <Button variant="outline" disabled={isLoading} onClick={retry}>
                  刷新重试
                </Button>
              }
            />
          ) : listing.entries.length ? (
            <>
              {listing.source === 'cache' && <Note>显示的是上次同步的快照 · 点刷新重试</Note>}
              {listing.truncated && <Note>这一层条目太多，只显示了前一部分 · 展开子目录看更多</Note>}
              <ProjectFileTree
                key={generation}
                entries={listing.entries}
                levels={levels}
                onOpenFolder={(path) => void folder.open(path)}
                onOpenFile={setFile}
              />
            </>
          ) : (
            <EmptyState icon={VelmorineProject} title="项目目录还是空的" hint="跑一轮项目会话后出现文件" />
          )}
        </PageContainer>
      </div>
      {file && (
        <FilePreviewSheet
          open
          onClose={() => setFile(undefined)}
          // The preview loads the content with `loadBlob`, not by this id. So the id only has to be unique.
          fileId={`${projectId}/${file.path}`}
          filename={file.name || '文件预览'}
          fileSize={file.size}
          loadBlob={async () => ProjectConversationApi.readFile(projectId, file.path)}
          onDownload={() => void download(file)}
        />
      )}
    </section>
  )
}

const Note = ({ isBad, children }: { isBad?: boolean; children: ReactNode }) => (
  <p role="status" className={cn('py-1 text-xs', isBad ? 'text-destructive' : 'text-muted-foreground')}>
    {children}
  </p>
)

function SyncState({ listing: { source, syncedAt } }: { listing: WorkspaceListing }) {
  // Has to stay above the early returns, since React needs the same hooks in each render.
  const today = useToday()
  if (source === 'unavailable') return null
  // `syncedAt` can be null. The text is then "上次同步" alone, and `trim` removes the space left
  // behind it.
  if (source === 'cache') return `上次同步 ${(syncedAt && formatTodayOrDateTime(syncedAt, today)) || ''}`.trim()
  return (
    <>
      <span aria-hidden className="size-1.5 rounded-full bg-success" />
      实时
    </>
  )
}

/**
 * The widths also serve as keys, so they have to differ from each other.
 */
const Loading = () => (
  <div role="status" aria-label="正在加载项目文件" className="grid gap-4 py-3">
    {['w-4/5', 'w-3/5', 'w-11/12', 'w-1/2', 'w-3/4', 'w-2/5'].map((width) => (
      <Skeleton key={width} className={`h-5 ${width}`} />
    ))}
  </div>
)
