/*
 * Lets the user trim the video of one step. The step comes from the query string, useClipTrim
 * supplies the loaded material, the selection, the playback and the upload, and its result is
 * handed down to the preview and the controls. What the page shows depends on that result: the
 * editor once there is a source, otherwise a spinner, a message or an invitation to upload.
 */
import { Check, Play, Upload } from 'lucide-react'
import { useRef } from 'react'
import { useSearch } from 'wouter'
import { isNotFound } from '@/core/http/ApiError'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { Button } from '@/ui/form/Button'
import { VelmorineWorkout } from '@/ui/icons/brandIcons'
import { CachedContentNotice, OfflineEmptyState } from '@/ui/overlays/offlineNotices'
import { EmptyState } from '@/ui/page/EmptyState'
import { PageContainer } from '@/ui/page/PageContainer'
import { PageHeader } from '@/ui/page/PageHeader'
import { PageLayout } from '@/ui/page/PageLayout'
import { Spinner } from '@/ui/page/Spinner'
import { ClipControlsPanel } from './ClipControlsPanel'
import { useClipTrim, type ClipTrim } from './useClipTrim'

const leave = (): void => navigateBack(appRouter)

/** Selects the part of a longer video that demonstrates a step. The server does the cutting. */
export function ClipTrimPage() {
  const params = new URLSearchParams(useSearch())
  const [planId, stepId] = [params.get('planId') ?? '', params.get('stepId') ?? '']
  // The key mounts a new trimmer when the plan or step changes, so that component state of one
  // step isn't carried over to the next.
  return <ClipTrimmer key={`${planId} ${stepId}`} planId={planId} stepId={stepId} title={params.get('title')} />
}

function ClipTrimmer({ planId, stepId, title }: { planId: string; stepId: string; title: string | null }) {
  const clip = useClipTrim(planId, stepId)
  // One hidden input serves both the upload button and the button that replaces the source. Both
  // open it through onPickSource.
  const input = useRef<HTMLInputElement>(null)
  const { isOnline, isSaving, isUploading, trim } = clip
  const name = title ? `精确裁剪 · ${title}` : '精确裁剪'
  // Goes into the header, outside the content that becomes inert while saving. It needs a source
  // and a connection, and stays disabled during an upload.
  const save = (
    <span className="pr-2.5">
      <Button
        size="sm"
        busy={isSaving}
        disabled={isUploading || !trim.sourceUrl || !isOnline}
        title={isOnline ? undefined : '保存需要联网'}
        onClick={() => void clip.save()}
      >
        {!isSaving && <Check size={16} aria-hidden />}
        保存
      </Button>
    </span>
  )
  return (
    <PageLayout fullHeight header={<PageHeader title={name} titleLayout="flow" onBack={leave} actions={save} />}>
      <input
        ref={input}
        type="file"
        accept="video/*"
        hidden
        onChange={({ target }) => {
          // Read before the input is cleared, because clearing it also empties its list of files.
          const file = target.files?.[0]
          // Clears the input. Otherwise choosing the same file again would fire no event.
          target.value = ''
          if (file) void clip.pickSource(file)
        }}
      />
      <PageContainer
        inert={isSaving}
        maxWidth="wide"
        className="flex grow flex-col gap-5 pt-2 pb-[calc(var(--safe-area-bottom)+2rem)]"
      >
        <ClipContent clip={clip} onPickSource={() => input.current?.click()} />
      </PageContainer>
    </PageLayout>
  )
}

function ClipContent({ clip, onPickSource }: { clip: ClipTrim; onPickSource: () => void }) {
  const { query, isOnline, trim, isUploading, progress } = clip
  // Checked before the query, so that the editor stays on screen while a refresh is running or
  // after it has failed. The key on the preview mounts a new video element when the source
  // changes.
  if (trim.sourceUrl)
    return (
      <>
        {!isOnline && (
          <CachedContentNotice description="离线只读：显示上次缓存的裁剪素材，保存裁剪与上传视频需要联网" />
        )}
        <ClipVideoPreview key={trim.sourceUrl} clip={clip} url={trim.sourceUrl} />
        <ClipControlsPanel clip={clip} onPickSource={onPickSource} />
      </>
    )
  // Reached only without a source. If there is no data either, the checks look for a running
  // request, then for a step that doesn't exist, then for any other failure.
  if (!query.data) {
    if (query.isInitialLoading || query.isRefreshing) return <Spinner className="m-auto" />
    if (isNotFound(query.error))
      return <EmptyState icon={VelmorineWorkout} title="动作不存在" hint="它可能已被删除" className="my-auto" />
    // Only the online message offers a retry. Offline, it explains how the step becomes available
    // without a connection.
    return isOnline ? (
      <OfflineEmptyState
        title="加载失败，请稍后重试"
        description="请检查网络连接后重试。"
        onRetry={() => void query.refresh({ force: true })}
        className="my-auto"
      />
    ) : (
      <OfflineEmptyState
        title="暂无离线内容"
        description="联网后打开过此动作，断网也能继续查看裁剪素材。"
        className="my-auto"
      />
    )
  }
  // The step has loaded but has no video to trim yet.
  return (
    <div className="my-auto grid justify-items-center gap-1.5 rounded-card border border-dashed border-input px-6 py-12 text-center">
      <p className="font-semibold">该动作还没有可裁剪的源视频</p>
      <p className="text-sm text-muted-foreground">
        {isOnline ? '上传一段视频后即可拖动时间线选择区间' : '上传视频需要联网，联网后再试'}
      </p>
      <Button
        className="mt-4"
        busy={isUploading}
        disabled={!isOnline}
        title={isOnline ? undefined : '上传视频需要联网'}
        onClick={onPickSource}
      >
        {!isUploading && <Upload size={16} aria-hidden />}
        {isUploading ? `上传中 ${progress}%` : '上传视频'}
      </Button>
    </div>
  )
}

/**
 * The ref and the events connect the video element to the clip object. A tap on the picture and
 * the button shown over it while paused call the same toggle. The click handler follows the spread
 * events, so it would win over one among them.
 */
const ClipVideoPreview = ({ clip, url }: { clip: ClipTrim; url: string }) => (
  <div className="relative grid place-items-center overflow-hidden rounded-card bg-black">
    <video
      ref={clip.player}
      src={url}
      playsInline
      preload="auto"
      {...clip.events}
      onClick={clip.toggle}
      className="aspect-video max-h-[45dvh] w-full object-contain"
    />
    {!clip.isPlaying && (
      <button
        type="button"
        aria-label="播放"
        onClick={clip.toggle}
        className="absolute grid size-16 place-items-center rounded-full bg-black/55 text-white"
      >
        <Play size={28} aria-hidden className="fill-current" />
      </button>
    )}
  </div>
)
