import { useRef, useState, type RefObject } from 'react'
import { toast } from 'sonner'
import { UnknownOutcome } from '@/core/http/UnknownOutcome'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { isLocalId } from '@/core/storage/localIds'
import { messageOf } from '@/core/text/messageOf'
import { writeLocalFirstAndNotify } from '@/localdata/queryCache/localFirst'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { GoalsApi, type TeamMember } from '@/services/GoalsApi'
import { startDiscussionOnce } from './startDiscussionOnce'

export interface TeamResolution {
  summary?: string
  advice?: string
  /** The proposed actions. `kr` is the text of the key result that an action supports. */
  actions?: { title: string; kr?: string | null }[]
  expertViews?: { id: string; name: string; title?: string; view: string }[]
}

/** A discussion as the history lists it. */
export interface ListedDiscussion {
  id: string
  topic: string
  /** "accepted", "pending", or whatever else the server says. */
  status: string
  createdAt: string
}

export interface TeamDiscussion {
  id?: string
  topic: string
  participants?: (TeamMember & { isDynamic?: boolean })[]
  resolution?: TeamResolution | null
}

export interface GoalTeam {
  base: TeamMember[]
  residents: TeamMember[]
  discussions?: ListedDiscussion[]
}

export const MAX_RESIDENTS = 2
export const MAX_MEMBERS = 4

/**
 * A fast server may respond between the two taps of a double tap. The button stays disabled for at least this long, so
 * that the second tap doesn't start another discussion.
 */
const BUSY_AT_LEAST_MS = 500

/** A goal's team of experts. It only exists on the server, so it isn't available offline. */
export function useGoalTeam(goalId: string) {
  const key = ['goals', 'team', { goalId }] as const
  const { data, isInitialLoading, refresh } = useLocalFirstQuery({
    key,
    // The server creates the team when it first gets the goal, so a goal that isn't synced yet has none.
    enabled: !isLocalId(goalId),
    policy: { persistent: false },
    fetcher: () => GoalsApi.getGoalTeam<GoalTeam>(goalId),
  })
  const [discussion, setDiscussion] = useState<TeamDiscussion>()
  const [isSummoning, setSummoning] = useState(false)
  /** The expert who is being added or removed. */
  const [changingId, setChangingId] = useState<string>()
  const summoning = useRef(false)
  const changing = useRef(false)
  const reload = () => void refresh({ force: true })

  const summon = () =>
    once(summoning, async () => {
      setSummoning(true)
      try {
        const [made] = await Promise.all([
          startDiscussionOnce(goalId, (find) => GoalsApi.startTeamDiscussion<TeamDiscussion>(goalId, {}, find)),
          new Promise((resolve) => setTimeout(resolve, BUSY_AT_LEAST_MS)),
        ])
        setDiscussion(made)
        toast.success('智囊团讨论完成', { description: '决议已生成，可在下方查看摘要' })
      } catch (failure) {
        fail('召集团队讨论失败', '召集团队失败', failure)
      } finally {
        setSummoning(false)
        // The team is loaded again even if the request has failed, because the discussion may still continue on the
        // server.
        reload()
      }
    })

  const changeTeam = (expertId: string, send: () => Promise<GoalTeam>, words: { done: string; failed: string }) =>
    once(changing, async () => {
      setChangingId(expertId)
      try {
        await writeLocalFirstAndNotify(key, await send(), { persistent: false })
        toast.success(words.done)
      } catch (failure) {
        fail(words.failed, words.failed, failure)
        reload()
      } finally {
        setChangingId(undefined)
      }
    })

  return {
    team: data,
    isLoading: isInitialLoading,
    discussion,
    closeDiscussion: () => setDiscussion(undefined),
    isSummoning,
    summon,
    changingId,
    addResident: (id: string) =>
      changeTeam(id, () => GoalsApi.addResident(goalId, id), { done: '已添加常驻专家', failed: '添加失败' }),
    removeResident: (id: string) =>
      changeTeam(id, () => GoalsApi.removeResident(goalId, id), { done: '已移除常驻专家', failed: '移除失败' }),
  }
}

/** Ignores a second tap, which may come before the buttons are rendered as busy. */
async function once(isRunning: RefObject<boolean>, work: () => Promise<void>): Promise<void> {
  if (isRunning.current) return
  isRunning.current = true
  await work()
  isRunning.current = false
}

export function fail(log: string, notice: string, failure: unknown): void {
  appLogger.error(`[TeamBanner] ${log}`, { error: failureText(failure) })
  // If the outcome is unknown, the toast has no title. A title that says "failed" would contradict the message.
  if (failure instanceof UnknownOutcome) toast.error(failure.message)
  else toast.error(notice, { description: messageOf(failure, '请稍后重试') })
}
