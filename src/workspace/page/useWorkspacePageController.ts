import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { usePageActivity } from '@/core/activity/PageActivity'
import { useIsOnView } from '@/core/activity/useIsOnView'
import { appRouter } from '@/core/navigation/appRouter'
import { generateUuid } from '@/core/storage/generateUuid'
import { messageOf } from '@/core/text/messageOf'
import { workspaceApi } from '@/services/workspaceApi'
import type {
  WorkspaceGeneration,
  WorkspaceSpec,
  WorkspaceTemplate,
  WorkspaceVersion,
} from '@/services/workspaceRecords'
import { useBusy } from '@/ui/form/useBusy'
import { isActiveGeneration, useCustomWorkspace } from '../data/useCustomWorkspace'
import { generationUrl, workspaceEditorUrl, workspacePreviewUrl } from '../design/workspaceUrls'
import { GROWTH_ANALYSIS_MODE, GROWTH_PAGE_ID } from '../spec/specKinds'
import { useTypedRecords } from './useTypedRecords'
import { useWorkspaceDesign } from './useWorkspaceDesign'
import { useWorkspaceSegment } from './useWorkspaceSegment'

interface Preview {
  version: WorkspaceVersion
  /**
   * The id of the version that was live when the preview was opened. The server refuses to apply the preview if another
   * device has published a version since then.
   */
  expected: string | null
}

/** What the page shows instead of the live workspace. */
interface Aside {
  /** The template that the user is trying out with sample records. */
  trial?: WorkspaceTemplate
  gallery?: boolean
  preview?: Preview
}

/** A version that is created only once: a retry after a lost response sends the same `clientId`. */
interface PendingVersion {
  clientId: string
  version?: WorkspaceVersion
}

const DAY_MS = 86_400_000

/**
 * Whether a failed generation is still worth showing: less than a day old and newer than the live version. Older ones
 * are only listed in the editor.
 */
const isRecentFailure = ({ createdAt }: WorkspaceGeneration, live: WorkspaceVersion | null, now: number): boolean =>
  !createdAt || (now - Date.parse(createdAt) < DAY_MS && !(live && live.createdAt > createdAt))

/** The state of the "zu" page, and all actions that change the workspace from there. Only one action runs at a time. */
export function useWorkspacePageController(account: string) {
  const { canWork, online } = usePageActivity()
  const isOnView = useIsOnView()
  const workspace = useCustomWorkspace(account)
  const { data, refresh } = workspace
  const place = useWorkspaceSegment()
  const { previewId, segment } = place
  const [aside, setAside] = useState<Aside>({})
  const { trial, gallery = false } = aside
  const preview = aside.preview?.version.id === previewId ? aside.preview : undefined
  const [historyOpen, setHistoryOpen] = useState(false)
  const [actionError, setActionError] = useState('')
  const { isBusy, run } = useBusy()
  /** The version that was created from the template in `trial`. It is created only once, when it is first needed. */
  const trialVersion = useRef<PendingVersion>(undefined)
  const live = data?.active ?? null

  const act = async (work: () => Promise<unknown>): Promise<boolean> =>
    canWork &&
    run(async () => {
      setActionError('')
      try {
        await work()
      } catch (failure) {
        setActionError(messageOf(failure, '操作失败，请重试'))
        throw failure
      }
    })
  const makeTrialVersion = async (template: WorkspaceTemplate) => {
    const made = (trialVersion.current ??= { clientId: generateUuid() })
    return (made.version ??= await workspaceApi.fromTemplate(template.id, made.clientId))
  }
  const addTypedRecord = useTypedRecords({ openPage: place.setSegment, act })
  const design = useWorkspaceDesign({
    data,
    hasVersion: !!(preview ?? live),
    accept: workspace.acceptGeneration,
    act,
    findBase: async () => {
      if (trial) return (await makeTrialVersion(trial)).id
      if (previewId && !preview) throw new Error('请等待预览加载完成')
      return preview?.version.id ?? live?.id
    },
  })

  const [asked, setAsked] = useState(previewId)
  if (asked !== previewId) {
    setAsked(previewId)
    if (previewId) {
      setAside({})
      design.endBlank()
    }
  }
  const workspaceId = data?.id
  // The preview is loaded only once, so that `expected` doesn't change. Otherwise the user could replace a version that
  // another device has published in the meantime.
  const isPreviewMissing = !!previewId && !preview && canWork && !!workspaceId
  const liveIdNow = useEffectEvent(() => live?.id ?? null)
  useEffect(() => {
    if (!isPreviewMissing) return
    const request = new AbortController()
    const { signal } = request
    const expected = liveIdNow()
    workspaceApi.version(previewId, signal).then(
      (version) => !signal.aborted && setAside({ preview: { version, expected } }),
      (failure: unknown) => !signal.aborted && setActionError(messageOf(failure, '预览读取失败')),
    )
    return () => request.abort()
  }, [isPreviewMissing, previewId])

  const closePreview = (segmentId?: string) => {
    setAside({})
    design.endBlank()
    place.resetSegment()
    // If the request was slow, the user may have left for another page, whose address must not be replaced.
    if (isOnView.current) appRouter.replace(segmentId ? `/custom?seg=${encodeURIComponent(segmentId)}` : '/custom')
  }
  const composed = useRef<PendingVersion & { spec: WorkspaceSpec }>(undefined)

  const pending = data?.generations.find(isActiveGeneration)
  const [newest] = data?.generations ?? []
  const latestDesign =
    pending ??
    (newest?.status === 'failed' && isRecentFailure(newest, live, workspace.readAt)
      ? newest
      : data?.generations.find(({ status, versionId }) => status === 'ready' && versionId !== live?.id))

  return {
    ...workspace,
    live,
    ...place,
    trial,
    gallery,
    preview: preview?.version,
    historyOpen,
    setHistoryOpen,
    isBusy,
    actionError,
    setActionError,
    canWork,
    online,
    pending,
    latestDesign,
    design,
    addTypedRecord,
    closePreview,
    reload: async () => {
      if (await act(() => refresh())) closePreview()
    },
    openHistoryVersion: (id: string) => {
      setHistoryOpen(false)
      appRouter.replace(workspacePreviewUrl(id))
    },
    openReady: (versionId: string) => appRouter.replace(workspacePreviewUrl(versionId, latestDesign?.mode)),
    openPending: (generation: WorkspaceGeneration) => appRouter.push(generationUrl(generation)),
    openGrowthEditor: () => appRouter.push(workspaceEditorUrl(preview?.version.id ?? live?.id, GROWTH_ANALYSIS_MODE)),
    toggleGallery: () => {
      design.endBlank()
      setAside({ gallery: !gallery })
    },
    chooseTrial: (template: WorkspaceTemplate) => {
      trialVersion.current = undefined
      design.endBlank()
      setAside({ trial: template })
      setActionError('')
      place.resetSegment()
      appRouter.replace('/custom')
    },
    cancelDesign: (generation: WorkspaceGeneration) => void act(() => workspaceApi.cancel(generation.id)),
    /**
     * Puts a request's text back into the text field, so that the user can change it. If the request was about the
     * growth analysis or another version, opens the editor instead.
     */
    revise: (generation: WorkspaceGeneration) => {
      const { prompt, mode, baseVersionId } = generation
      const inView = trial ? trialVersion.current?.version?.id : (preview?.version.id ?? live?.id)
      if (mode || baseVersionId !== inView) appRouter.push(workspaceEditorUrl(baseVersionId, mode))
      else design.write(prompt)
    },
    apply: async () => {
      const spec = preview?.version.spec ?? trial?.spec
      const work = async () => {
        const version = preview?.version ?? (trial && { ...(await makeTrialVersion(trial)), spec: trial.spec })
        if (!version) return
        await workspaceApi.apply(version.id, preview ? preview.expected : (live?.id ?? null))
        await workspace.showActive(version)
      }
      if (!spec || !(await act(work))) return
      const shown = spec.pages.find(({ id }) => id === segment)
      closePreview(preview && shown?.growthChart ? GROWTH_PAGE_ID : undefined)
    },
    /** Saves a draft as a new version and publishes it. A retry with the same draft creates no second version. */
    publish: async (spec: WorkspaceSpec, summary: string, expected: string | null) => {
      if (composed.current?.spec !== spec) composed.current = { spec, clientId: generateUuid() }
      const made = composed.current
      const isLive = await act(async () => {
        const version = (made.version ??= await workspaceApi.compose(spec, summary, made.clientId))
        await workspaceApi.apply(version.id, expected)
        await workspace.showActive({ ...version, spec })
      })
      return isLive ? made.version?.id : undefined
    },
  }
}

export type WorkspacePageController = ReturnType<typeof useWorkspacePageController>
