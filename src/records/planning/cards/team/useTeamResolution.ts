import { useRef, useState } from 'react'
import { toast } from 'sonner'
import { isTransportFailure } from '@/core/http/transportFailure'
import { messageOf } from '@/core/text/messageOf'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { GoalsApi, type TeamMember } from '@/services/GoalsApi'
import { startDiscussionOnce } from '../../goals/team/startDiscussionOnce'
import type { TeamResolution } from '../../goals/team/useGoalTeam'

export interface TeamDiscussionCard {
  goalId: string
  discussionId: string
  topic?: string
  participants?: (TeamMember & { isDynamic?: boolean })[]
  resolution?: TeamResolution | null
  /** Experts who joined only for this discussion and offer to stay in the team. */
  inviteCandidates?: { id: string; name: string }[]
}

interface TeamWriteResult {
  keyResults: number
  todos: number
}

interface KnownDiscussion {
  status: string
  written?: TeamWriteResult
}

/**
 * The server's response to a decision. If the user asked for another discussion, its id is in `discussionId`, or in
 * `id` if the response was lost and the discussion was found in the history.
 */
type ConfirmAnswer = Partial<TeamDiscussionCard> & { id?: string; written?: TeamWriteResult }
type Decision = { action: 'accept' } | { action: 'rediscuss'; rediscussIssue: string }

export type TeamResolutionState = ReturnType<typeof useTeamResolution>

/** The discussion that a card shows, and the user's decisions about it. Only one request runs at a time. */
export function useTeamResolution(card: TeamDiscussionCard) {
  const [newer, setNewer] = useState<{ after: string; discussion: TeamDiscussionCard }>()
  const [decided, setDecided] = useState<TeamWriteResult>()
  const [residents, setResidents] = useState<readonly string[]>([])
  /** The request that is running: "accept", "rediscuss", or the id of the expert who is being added. */
  const [busy, setBusy] = useState<string>()
  const isRunning = useRef(false)
  const discussion = newer?.after === card.discussionId ? newer.discussion : card
  const { goalId, discussionId, inviteCandidates = [] } = discussion
  // Asks the server whether the resolution was accepted earlier or on another device.
  const { data: known } = useLocalFirstQuery({
    key: ['goals', 'discussion', { goalId, discussionId }],
    schema: 1,
    // Only loaded again after changes of goals: a long chat may have many such cards.
    policy: { ttlMs: 0 },
    fetcher: () => GoalsApi.getTeamDiscussion<KnownDiscussion>(goalId, discussionId),
  })
  const written = decided ?? known?.written

  const run = async (name: string, step: () => Promise<void>): Promise<boolean> => {
    if (isRunning.current || written) return false
    isRunning.current = true
    setBusy(name)
    try {
      await step()
      return true
    } catch (failure) {
      toast.error(
        isTransportFailure(failure) ? '操作失败，请检查网络后重试' : messageOf(failure, '操作失败，请稍后重试'),
      )
      return false
    } finally {
      isRunning.current = false
      setBusy(undefined)
    }
  }

  /**
   * Checks whether the resolution was accepted before. Without this, an old card or another try after a lost response
   * could save it to the goal twice.
   */
  const findWritten = async (): Promise<ConfirmAnswer | undefined> => {
    const { status, written: found } = await GoalsApi.getTeamDiscussion<KnownDiscussion>(goalId, discussionId)
    if (status === 'accepted' && !found) throw new Error('The resolution was accepted, but the answer has no counts')
    return found && { written: found }
  }
  const decide = async (decision: Decision) => {
    const send = (find: () => Promise<ConfirmAnswer | undefined>) =>
      GoalsApi.confirmTeamDiscussion<ConfirmAnswer>(goalId, discussionId, decision, find)
    const answer =
      (await findWritten()) ??
      (await (decision.action === 'accept' ? send(findWritten) : startDiscussionOnce(goalId, send)))
    if (answer.written) {
      setDecided(answer.written)
      toast.success('决议已采纳，已写入目标')
      return
    }
    const { discussionId: newId = answer.id ?? discussionId, topic, participants, resolution } = answer
    const next = { goalId, discussionId: newId, topic, participants, resolution }
    setNewer({ after: card.discussionId, discussion: { ...next, inviteCandidates: answer.inviteCandidates } })
    setResidents([])
    if (decision.action === 'rediscuss') toast.success('已按你的补充意见重新讨论')
  }

  return {
    discussion,
    written,
    busy,
    candidates: written ? [] : inviteCandidates.filter(({ id }) => !residents.includes(id)),
    accept: () => run('accept', () => decide({ action: 'accept' })),
    /** Returns whether the experts have discussed the topic again. */
    rediscuss: (remark: string) =>
      run('rediscuss', () => decide({ action: 'rediscuss', rediscussIssue: remark.trim() })),
    invite: ({ id, name }: { id: string; name: string }) =>
      run(id, async () => {
        await GoalsApi.addResident(goalId, id)
        setResidents((known) => [...known, id])
        toast.success(`${name} 已常驻你的智囊团`)
      }),
  }
}
