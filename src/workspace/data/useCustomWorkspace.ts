import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { usePageActivity } from '@/core/activity/PageActivity'
import { usePolling } from '@/core/activity/usePolling'
import { useRefreshOnFocus } from '@/core/activity/useRefreshOnFocus'
import { messageOf } from '@/core/text/messageOf'
import { useRefreshAfterChanges } from '@/localdata/queryCache/useRefreshAfterChanges'
import { workspaceApi } from '@/services/workspaceApi'
import type {
  WorkspaceGeneration,
  WorkspaceState,
  WorkspaceTemplate,
  WorkspaceVersion,
} from '@/services/workspaceRecords'

const POLL_MS = 3000
/** The name of a window event with the design request that the server has accepted. */
const ACCEPTED = 'workspace-generation-accepted'
const NO_TEMPLATES: WorkspaceTemplate[] = []

interface Loaded {
  account?: string
  data: WorkspaceState | null
  /** When the request for `data` was sent. */
  readAt: number
  templates: WorkspaceTemplate[]
  /** The last design request that the user has sent from this page, and when the server accepted it. */
  accepted?: { generation: WorkspaceGeneration; at: number }
}

interface Answer {
  data: WorkspaceState
  /** When the request was sent. */
  askedAt: number
}

const NOTHING: Loaded = { data: null, readAt: 0, templates: NO_TEMPLATES }

export const isActiveGeneration = ({ status }: WorkspaceGeneration): boolean =>
  status === 'pending' || status === 'queued'

const withFirst = (generation: WorkspaceGeneration, data: WorkspaceState): WorkspaceState => ({
  ...data,
  generations: [generation, ...data.generations.filter(({ id }) => id !== generation.id)],
})

/**
 * Stores the server's response. If the response is too old to contain the user's last design request, adds the request.
 * Otherwise it would disappear from the page.
 */
function takeAnswer(before: Loaded, { data, askedAt }: Answer): Loaded {
  const { accepted } = before
  const isOlder = accepted && askedAt < accepted.at && !data.generations.some(({ id }) => id === accepted.generation.id)
  return { ...before, readAt: askedAt, data: isOlder ? withFirst(accepted.generation, data) : data }
}

const fetchState = async (signal?: AbortSignal): Promise<Answer> => {
  const askedAt = Date.now()
  return { askedAt, data: await workspaceApi.read(signal) }
}

/** Loads the user's workspace, and polls it while the assistant is changing it. */
export function useCustomWorkspace(account: string | undefined, { withTemplates = true } = {}) {
  const { canWork } = usePageActivity()
  const [loaded, setLoaded] = useState<Loaded>(NOTHING)
  const [error, setError] = useState('')
  const current = loaded.account === account ? loaded : NOTHING
  const { data, templates } = current

  const take = (answer: Answer, more?: Partial<Loaded>) =>
    setLoaded((before) => ({ ...takeAnswer(before.account === account ? before : NOTHING, answer), ...more, account }))

  const ask = (signal?: AbortSignal) =>
    Promise.allSettled([
      fetchState(signal),
      withTemplates && !templates.length ? workspaceApi.templates(signal) : templates,
    ])
  /** Stores the workspace and the templates. If one request failed, stores the result of the other, then throws. */
  const takeAll = ([answer, read]: Awaited<ReturnType<typeof ask>>) => {
    const more = read.status === 'fulfilled' ? { templates: read.value } : {}
    if (answer.status === 'fulfilled') take(answer.value, more)
    else setLoaded((before) => ({ ...(before.account === account ? before : NOTHING), ...more, account }))
    const failed = [answer, read].find((result) => result.status === 'rejected')
    if (failed) throw failed.reason
    setError('')
  }
  const request = useRef<AbortController>(undefined)
  const load = () => {
    request.current?.abort()
    const { signal } = (request.current = new AbortController())
    ask(signal)
      .then((answers) => !signal.aborted && takeAll(answers))
      .catch((failure: unknown) => setError(messageOf(failure, '工作台加载失败')))
  }
  // If the page isn't shown, `useRefreshOnFocus` loads the workspace when it is.
  const loadNow = useEffectEvent(() => canWork && load())
  useEffect(() => {
    if (!account) return
    loadNow()
    return () => request.current?.abort()
  }, [account])
  // Another device or tab may have published a version.
  const loadAgain = { active: !!account, onRefresh: load }
  useRefreshOnFocus(loadAgain)
  useRefreshAfterChanges(loadAgain)

  useEffect(() => {
    const accept = (event: Event) => {
      const { detail: generation } = event as CustomEvent<WorkspaceGeneration>
      setLoaded((before) =>
        before.data
          ? { ...before, data: withFirst(generation, before.data), accepted: { generation, at: Date.now() } }
          : before,
      )
    }
    window.addEventListener(ACCEPTED, accept)
    return () => window.removeEventListener(ACCEPTED, accept)
  }, [])

  usePolling({
    enabled: !!account && !!data?.generations.some(isActiveGeneration),
    intervalMs: POLL_MS,
    pollImmediately: false,
    scopeKey: account,
    resourceKey: 'custom-workspace',
    onPoll: fetchState,
    onData: (answer) => take(answer),
  })

  return {
    data,
    readAt: current.readAt,
    templates,
    error,
    /** Rejects on failure, so that the caller can show the error. */
    refresh: async (signal?: AbortSignal) => {
      const answers = await ask(signal)
      if (!signal?.aborted) takeAll(answers)
    },
    /**
     * Shows the request on all open pages. The user may have gone back from the editor to the workspace before the
     * server has responded.
     */
    acceptGeneration: (generation: WorkspaceGeneration) =>
      void window.dispatchEvent(new CustomEvent(ACCEPTED, { detail: generation })),
    /** Call this after the server has published the version. */
    showActive: (active: WorkspaceVersion) =>
      setLoaded((before) => (before.data ? { ...before, data: { ...before.data, active } } : before)),
    /** Call this to show an error after `refresh` has failed. */
    setError,
  }
}
