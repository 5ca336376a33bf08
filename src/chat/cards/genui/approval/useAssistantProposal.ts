import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { currentChatUserId } from '@/chat/engine/history/currentChatUserId'
import { usePolling } from '@/core/activity/usePolling'
import { useRefreshOnFocus } from '@/core/activity/useRefreshOnFocus'
import { isRefusal } from '@/core/http/ApiError'
import { isNetworkClassError } from '@/core/http/classifyError'
import { appLogger } from '@/core/log/appLogger'
import { messageOf } from '@/core/text/messageOf'
import { useRefreshAfterChanges } from '@/localdata/queryCache/useRefreshAfterChanges'
import { ProposalsApi, type RemoteJobProposal } from '@/services/ProposalsApi'
import { refreshAfterProposal } from './refreshAfterProposal'
import { useHasPassed } from './useHasPassed'

const POLL_MS = 3_000
const MEDIA_WAIT_MS = 150_000

const makesMedia = ({ operations }: RemoteJobProposal): boolean =>
  operations.some(({ type }) => type === 'generate_image' || type === 'generate_video')

const failuresOf = ({ results }: RemoteJobProposal): string =>
  results?.reduce((last, { ok, error }) => (ok ? last : error || '操作执行失败'), '') ?? ''

/** The state of one proposal: reads it, sends the user's decision and waits for the result. */
export function useAssistantProposal(proposalId: string, userId: string) {
  const [proposal, setProposal] = useState<RemoteJobProposal>()
  const [feedback, setFeedback] = useState('')
  /** The proposal could not be read because the device was offline. */
  const [isUnread, setIsUnread] = useState(false)
  const [isBusy, setIsBusy] = useState(false)
  /** A decision was sent, but the response was lost. The server may or may not have it. */
  const [isUncertain, setIsUncertain] = useState(false)
  const [isStalled, setIsStalled] = useState(false)
  /**
   * The proposal has expired according to this device's clock, but the server still accepts a decision. So this
   * device's clock is wrong.
   */
  const [isStillOpen, setIsStillOpen] = useState(false)
  const isOver = useHasPassed(proposal?.expiresAt)
  const isDeciding = useRef(false)

  const [openedAt] = useState(Date.now)
  /**
   * The proposal is from an old conversation. If the picture or video that it should create is still missing, it will
   * not arrive any more.
   */
  const isLongOver = !isStillOpen && Date.parse(proposal?.expiresAt ?? '') + MEDIA_WAIT_MS <= openedAt
  const isAwaitingMedia = proposal?.status === 'confirmed' && !proposal.results && makesMedia(proposal) && !isLongOver

  const take = (read: RemoteJobProposal) => {
    setIsStillOpen(read.status === 'pending' && Date.parse(read.expiresAt ?? '') <= Date.now())
    // Once the user has decided, the response to an earlier request is outdated and ignored.
    setProposal((known) => (known && known.status !== 'pending' ? known : read))
  }
  const takeNow = useEffectEvent(take)

  const finishDecision = (decided: RemoteJobProposal) => {
    isDeciding.current = false
    setIsBusy(false)
    setIsUncertain(false)
    setProposal(decided)
    // The decision has failed. The error message stays visible, and the user can try again.
    if (decided.status === 'pending') return
    setFeedback(failuresOf(decided))
    refreshAfterProposal(decided, userId)
  }

  useEffect(() => {
    const controller = new AbortController()
    ProposalsApi.get(proposalId, controller.signal).then(takeNow, (failure: unknown) => {
      if (controller.signal.aborted) return
      appLogger.warnUnlessTransient('[Chat] 读取操作提案失败', failure)
      setFeedback('暂时无法读取操作提案')
      setIsUnread(isNetworkClassError(failure))
    })
    return () => controller.abort()
  }, [proposalId])

  const isOpen = proposal?.status === 'pending'
  // The user may have decided on another device, or with a message such as "算了".
  const loadAgain = {
    active: true,
    onRefresh: () => void (isOpen && ProposalsApi.get(proposalId).then(take, () => undefined)),
  }
  useRefreshOnFocus(loadAgain)
  useRefreshAfterChanges(loadAgain)

  const isInDoubt = isOver && !isStillOpen && isOpen
  useEffect(() => {
    if (!isInDoubt) return
    const controller = new AbortController()
    // This device's clock says that the proposal has expired. It may be wrong, so the server is asked.
    void ProposalsApi.get(proposalId, controller.signal).then(takeNow, () => undefined)
    return () => controller.abort()
  }, [isInDoubt, proposalId])

  useEffect(() => {
    if (!isAwaitingMedia) return
    const timer = setTimeout(() => setIsStalled(true), MEDIA_WAIT_MS)
    return () => {
      clearTimeout(timer)
      setIsStalled(false)
    }
  }, [isAwaitingMedia])

  usePolling({
    enabled: isUnread || isUncertain || (isAwaitingMedia && !isStalled),
    intervalMs: POLL_MS,
    scopeKey: userId,
    resourceKey: `proposal:${proposalId}`,
    onPoll: (signal) => ProposalsApi.get(proposalId, signal),
    onData: (read) => {
      if (isUnread) {
        setIsUnread(false)
        setFeedback('')
        take(read)
      } else if (isUncertain) finishDecision(read)
      else if (read.results) {
        setFeedback('')
        finishDecision(read)
      }
    },
  })

  const decide = async (isConfirmed: boolean) => {
    if (!proposal || isDeciding.current) return
    isDeciding.current = true
    setIsBusy(true)
    setFeedback('')
    try {
      const decision = await (isConfirmed ? ProposalsApi.confirm(proposal) : ProposalsApi.reject(proposal.id))
      if (currentChatUserId() === userId) finishDecision({ ...proposal, ...decision })
    } catch (failure) {
      if (currentChatUserId() !== userId) return
      setFeedback(messageOf(failure, '操作请求失败，请重试'))
      if (!isRefusal(failure)) return setIsUncertain(true)
      // The server has refused the decision, so the user can decide again. But if the proposal was closed elsewhere,
      // its new state is shown.
      finishDecision(proposal)
      const read = await ProposalsApi.get(proposal.id).catch(() => proposal)
      if (read.status !== 'pending') finishDecision(read)
    }
  }

  const isOfTask = proposal !== undefined && !proposal.jobId.startsWith('assistant:')
  return {
    proposal: isOfTask ? undefined : proposal,
    feedback: isOfTask ? '此提案请在对应的任务会话中处理' : feedback,
    isExpired: isOver && !isStillOpen,
    isBusy,
    isAwaitingMedia,
    isStalled,
    confirm: () => void decide(true),
    reject: () => void decide(false),
  }
}
