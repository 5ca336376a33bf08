import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { DailyDigestApi, type DailyDigestSummary } from '@/services/DailyDigestApi'
import { GroupsApi } from '@/services/GroupsApi'
import { RemoteJobsApi, type RemoteJob } from '@/services/RemoteJobsApi'
import { TrackingApi, type AssistantBriefing } from '@/services/TrackingApi'
import { toGroupItems, type SidebarGroupItem } from './groupItems'
import { toTaskItems, type SidebarTaskItem } from './taskItems'

/** Each list is undefined until it has been loaded once. */
interface FeedState {
  tasks?: readonly SidebarTaskItem[]
  groups?: readonly SidebarGroupItem[]
  briefings?: readonly AssistantBriefing[]
  digest?: DailyDigestSummary
  pendingInviteCount: number
  /**
   * Only true while a list has never been loaded. When the drawer is opened again, it shows the earlier lists at once.
   */
  isLoading: boolean
}

const listJobs = () => RemoteJobsApi.list({ limit: 20, sort: 'updated' })

/** The tasks, groups and briefings in one user's drawer. Responses may arrive late and in any order. */
export class SidebarFeed {
  private state: FeedState = { pendingInviteCount: 0, isLoading: true }
  private readonly listeners = new Set<() => void>()
  private jobs: readonly RemoteJob[] | undefined
  private newestLoad = 0
  private newestTaskRequest = 0
  private appliedTaskRequest = 0

  getState = (): FeedState => this.state

  subscribe = (listener: () => void): (() => void) => {
    this.listeners.add(listener)
    return () => void this.listeners.delete(listener)
  }

  async load(): Promise<void> {
    const load = ++this.newestLoad
    const taskRequest = ++this.newestTaskRequest
    const known = this.state
    if (!known.tasks || !known.groups || !known.briefings) this.publish({ isLoading: true })
    const [groups, tasks, briefings, digests, badge] = await Promise.allSettled([
      GroupsApi.getGroups().then((answer) => toGroupItems(answer.groups)),
      listJobs(),
      TrackingApi.getBriefings(),
      DailyDigestApi.list(1),
      GroupsApi.getBadge(),
    ])
    // If the drawer was closed and opened again in the meantime, a newer load is running. Only its result counts.
    if (load !== this.newestLoad) return
    const jobs = valueOf(tasks, '加载任务列表失败')?.jobs
    if (jobs) this.applyJobs(taskRequest, jobs)
    const { state } = this
    const invites = valueOf(badge, '加载群组角标失败')
    this.publish({
      groups: valueOf(groups, '加载群列表失败') ?? state.groups,
      briefings: valueOf(briefings, '加载简报失败') ?? state.briefings,
      digest: valueOf(digests, '加载每日精选失败')?.[0],
      pendingInviteCount: invites ? (invites.pendingInviteCount ?? 0) : state.pendingInviteCount,
      isLoading: false,
    })
  }

  async pollTasks(): Promise<void> {
    const taskRequest = ++this.newestTaskRequest
    try {
      this.applyJobs(taskRequest, (await listJobs()).jobs)
    } catch (failure) {
      warn('轮询任务列表失败', failure)
    }
  }

  /** Updates which tasks count as new. Called when the user has viewed a task. */
  reviewSeen = (): void => {
    if (this.jobs) this.publish({ tasks: toTaskItems(this.jobs) })
  }

  private applyJobs(taskRequest: number, jobs: readonly RemoteJob[]): void {
    if (taskRequest < this.appliedTaskRequest) return
    this.appliedTaskRequest = taskRequest
    this.jobs = jobs
    this.reviewSeen()
  }

  private publish(change: Partial<FeedState>): void {
    this.state = { ...this.state, ...change }
    this.listeners.forEach((listener) => listener())
  }
}

const warn = (what: string, failure: unknown) => appLogger.warn(`[Sidebar] ${what}`, { error: failureText(failure) })

function valueOf<T>(result: PromiseSettledResult<T>, complaint: string): T | undefined {
  if (result.status === 'fulfilled') return result.value
  warn(complaint, result.reason)
  return undefined
}
