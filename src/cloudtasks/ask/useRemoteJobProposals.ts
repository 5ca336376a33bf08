import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { toast } from 'sonner'
import { refreshAfterProposal } from '@/chat/cards/genui/approval/refreshAfterProposal'
import { usePageActivity } from '@/core/activity/PageActivity'
import { usePolling } from '@/core/activity/usePolling'
import { messageOf } from '@/core/text/messageOf'
import { getDataOwner } from '@/localdata/currentUser'
import { ProposalsApi, type OperationResult, type RemoteJobProposal } from '@/services/ProposalsApi'

interface ProposalsOptions {
  /** The job or conversation whose proposals are shown. While it is empty, nothing is requested. */
  jobId: string
  /** Whether the job or conversation is still running and may propose more. */
  isActive: boolean
  /** Called when at least one operation was carried out. */
  onConfirmed?: () => unknown
}

const POLL_MS = 15_000

/** Loads the changes that a task proposes to the user's records, and sends the user's decisions about them. */
export function useRemoteJobProposals({ jobId, isActive, onConfirmed }: ProposalsOptions) {
  const { canWork } = usePageActivity()
  const isOn = jobId !== '' && canWork
  const [loaded, setLoaded] = useState<{ jobId: string; items: readonly RemoteJobProposal[] }>()
  const [busyId, setBusyId] = useState<string | null>(null)
  const [failed, setFailed] = useState<{ jobId: string; reason: string }>()
  const isDeciding = useRef(false)
  /**
   * Counts list requests and decisions. A list requested before a decision is ignored: it would show the decided
   * proposal again.
   */
  const asked = useRef(0)
  const items = loaded?.jobId === jobId ? loaded.items : []

  const load = async (signal?: AbortSignal) => {
    if (!isOn) return undefined
    asked.current += 1
    const own = asked.current
    const listed = await ProposalsApi.listOfJob(jobId, signal).catch(() => undefined)
    if (listed && !signal?.aborted && own === asked.current) setLoaded({ jobId, items: listed })
    return listed
  }
  const loadNow = useEffectEvent((signal: AbortSignal) => void load(signal))
  useEffect(() => {
    if (!isOn) return undefined
    const controller = new AbortController()
    loadNow(controller.signal)
    return () => controller.abort()
  }, [isOn, jobId, isActive])
  usePolling({ enabled: isOn && isActive, intervalMs: POLL_MS, pollImmediately: false, onPoll: load })

  const decide = async (id: string, send: (proposal: RemoteJobProposal) => Promise<unknown>) => {
    const proposal = items.find((each) => each.id === id)
    if (!proposal || isDeciding.current) return
    isDeciding.current = true
    setBusyId(id)
    setFailed(undefined)
    try {
      await send(proposal)
    } catch (failure) {
      const reason = messageOf(failure, '操作请求失败，请重试')
      setFailed({ jobId, reason })
      const listed = await load()
      // The reason is shown on the proposal's card, which disappears if the proposal has expired or was carried out.
      if (listed?.every((each) => each.id !== id)) toast.error(reason)
    } finally {
      isDeciding.current = false
      setBusyId(null)
    }
  }
  const takeOut = (id: string) => {
    asked.current += 1
    setLoaded((known) => known && { ...known, items: known.items.filter((each) => each.id !== id) })
  }

  const confirm = async (proposal: RemoteJobProposal) => {
    const owner = getDataOwner()
    const { status, results } = await ProposalsApi.confirm(proposal)
    if (owner !== getDataOwner()) return
    refreshAfterProposal({ ...proposal, results }, owner)
    takeOut(proposal.id)
    if (status === 'rejected') toast.error('这个提案已在别处拒绝')
    const succeeded = showOutcome(results ?? [])
    await load()
    if (succeeded) await onConfirmed?.()
  }
  const reject = async ({ id }: RemoteJobProposal) => {
    const { status } = await ProposalsApi.reject(id)
    takeOut(id)
    if (status === 'confirmed') toast.error('这个提案已在别处确认')
    else toast('已拒绝提案')
    await load()
  }
  return {
    items,
    busyId,
    error: failed?.jobId === jobId ? failed.reason : null,
    onConfirm: (id: string) => void decide(id, confirm),
    onReject: (id: string) => void decide(id, reject),
  }
}

/** Shows the outcome in a toast. Returns how many operations succeeded. */
function showOutcome(results: readonly OperationResult[]): number {
  // No results yet: the operation is still running, for example because it generates a picture.
  if (!results.length) return 0
  const failed = results.filter(({ ok }) => !ok)
  const succeeded = results.length - failed.length
  const areTodos = results.every(({ type }) => type === 'create_todo')
  const reason = failed[0]?.error || failed[0]?.type || '未知原因'
  if (!succeeded) toast.error(`${areTodos ? '未能加入待办' : '操作失败'}：${reason}`)
  else if (failed.length) toast.error(`已完成 ${succeeded} 项，${failed.length} 项未成功：${reason}`)
  else toast.success(areTodos ? `已加入待办 ${succeeded} 项` : `已执行 ${succeeded} 项操作`)
  return succeeded
}
