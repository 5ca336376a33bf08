import { apiClient } from '@/core/http/apiClient'
import { deleteOnce } from '@/core/http/deleteOnce'
import { withLocalFallback } from '@/core/http/localFallback'
import { pathSegment } from '@/core/http/pathSegment'
import { writeOnce } from '@/core/http/writeOnce'
import { queued, sets } from '@/core/http/writes'
import { generateUuid } from '@/core/storage/generateUuid'
import { getCurrentUserId } from '@/localdata/currentUser'
import type { LocalGoal, SyncFields } from '@/localdata/db'
import { refreshAfter } from '@/localdata/queryCache/recordsChanged'
import { fieldsBy } from '@/localdata/repositories/fieldsBy'
import {
  GOAL_FIELDS,
  goalRepository,
  toLocalGoal,
  type EditedGoal,
  type ServerGoal,
} from '@/localdata/repositories/goalRepository'
import { dispatchGrowthAward, type GrowthReward } from './dispatchGrowthAward'
import { hasLocalId } from './mergeKeyResults'
import {
  changeRecord,
  deleteRecord,
  listCopies,
  mustExist,
  offlineError,
  pickGiven,
  readRecord,
  applyPendingChanges,
  withoutSyncFields,
  withUnsentChanges,
  writeRecord,
  type CallOptions,
  type WriteOptions,
} from './recordCalls'

/** Timeout for expert discussions: the server's model may need minutes to write them. */
const DISCUSSION_TIMEOUT_MS = 600_000

export interface KeyResult {
  id: string
  text: string
  completed: boolean
  order: number
}

export interface TeamMember {
  /** The expert's id. */
  id: string
  name: string
  title?: string
  /** "steward" for the assistant itself. */
  role?: string
}

export interface Goal extends Omit<ServerGoal, 'keyResults'> {
  keyResults: KeyResult[]
  growthReward?: GrowthReward
  /** In percent; absent in this device's copies. */
  progress?: number
  expertTeam?: { base?: TeamMember[]; residents?: TeamMember[] } | null
  /** Set while the goal is in the trash. */
  deletedAt?: string | null
}

interface Residents {
  residents: TeamMember[]
}

type GivenKeyResult = Partial<KeyResult> & Pick<KeyResult, 'text'>

export interface GoalInput extends Partial<Omit<LocalGoal, keyof SyncFields | 'lastUpdate' | 'keyResults'>> {
  /** A repeated request with the same `clientId` creates no second goal. */
  clientId?: string
  title: string
  keyResults?: GivenKeyResult[]
}

const NOT_HERE = '本地缓存中不存在该目标'
const CHANGEABLE = fieldsBy(GOAL_FIELDS, 'written', 'own')

export const GoalsApi = {
  getAll: (): Promise<Goal[]> =>
    withLocalFallback(
      async () => {
        const goals = await goalRepository.readServer(() => apiClient.get<Goal[]>('/goals'))
        return applyPendingChanges(goalRepository, goals, { show: fromLocalGoal })
      },
      () => listCopies(goalRepository, goalRepository.getByUserId, fromLocalGoal),
    ),

  getById: (id: string, options?: CallOptions): Promise<Goal> => {
    const request = async (serverId: string) => apiClient.get<Goal>(`/goals/${pathSegment(serverId)}`)
    if (options?.serverOnly) return request(id)
    return readRecord(goalRepository, id, {
      request,
      toRow: toLocalGoal,
      show: fromLocalGoal,
      refusal: offlineError(NOT_HERE),
    })
  },

  /** The goal with the changes that this device has not sent yet. Undefined if it was deleted on this device. */
  withUnsentChanges: <Shown extends { id: string }>(goal: Shown): Promise<Shown | undefined> =>
    withUnsentChanges(goalRepository, goal, fromLocalGoal),

  /** This device's copy, if there is one. */
  async getCopy(id: string): Promise<Goal | undefined> {
    const row = await goalRepository.find(id)
    return row && row.userId === getCurrentUserId() ? fromLocalGoal(row) : undefined
  },

  async create(body: GoalInput, options?: CallOptions): Promise<Goal> {
    const clientId = body.clientId ?? generateUuid()
    const goal = await writeRecord<Goal, Goal>(
      goalRepository,
      {
        send: () => queued.post('/goals', { ...body, clientId }),
        store,
        writeLocal: async () => fromLocalGoal(await goalRepository.create({ ...body, clientId })),
        refusal: '未登录，无法离线创建目标',
      },
      options,
    )
    dispatchGrowthAward(goal.growthReward)
    return goal
  },

  /**
   * `seen` are the key results that the user saw before the change. The server compares them with its own. So it finds
   * out what another device has added or ticked since, and keeps it.
   */
  update: (
    id: string,
    body: Partial<GoalInput>,
    { seen, ...options }: WriteOptions & { seen?: readonly KeyResult[] } = {},
  ): Promise<Goal> =>
    // The server doesn't know the local ids of key results. So a change that contains one is stored on this device. The
    // sync looks up the server's ids before it sends the change.
    change(
      id,
      { ...options, isLocal: options.isLocal || body.keyResults?.some(hasLocalId) },
      {
        send: async (path) => queued.put(seen ? `${path}?${seenQuery(seen)}` : path, body),
        writeLocal: () => goalRepository.update(id, pickGiven(body, CHANGEABLE)),
        refusal: '未登录，无法离线更新目标',
      },
    ),

  delete: (id: string, options?: CallOptions) =>
    deleteRecord(goalRepository, id, async (serverId) => queued.delete(`/goals/${pathSegment(serverId)}`), options),

  updateKeyResult: (
    goalId: string,
    keyResultId: string,
    body: Partial<Pick<KeyResult, 'text' | 'completed'>>,
    options?: CallOptions,
  ): Promise<KeyResult> =>
    changeRecord<KeyResult, KeyResult, LocalGoal>(
      goalRepository,
      goalId,
      {
        send: async (id) => queued.patch(`/goals/${pathSegment(id)}/key-results/${pathSegment(keyResultId)}`, body),
        store: (keyResult) => goalRepository.importKeyResultFromServer(goalId, keyResultId, keyResult),
        async writeLocal() {
          const changes = pickGiven(body, ['text', 'completed'])
          const row = await goalRepository.updateKeyResult(goalId, keyResultId, changes)
          const { id, text, completed } = mustExist(row, '本地缓存中不存在该关键成果')
          return { id, text, completed, order: 0 }
        },
        refusal: '未登录，无法离线更新关键成果',
      },
      // The server doesn't know a key result with a local id, so the change is stored on this device and sent later.
      { ...options, isLocal: keyResultId.startsWith('kr_') },
    ),

  complete: (id: string, completedDate?: string, options?: CallOptions): Promise<Goal> =>
    change(id, options, {
      send: (path) => queued.post(`${path}/complete`, { completedDate }),
      writeLocal: () => goalRepository.complete(id, completedDate),
      refusal: '未登录，无法离线完成目标',
    }),

  uncomplete: (id: string, options?: CallOptions): Promise<Goal> =>
    change(id, options, {
      send: (path) => queued.post(`${path}/uncomplete`),
      writeLocal: () => goalRepository.reactivate(id),
      refusal: '未登录，无法取消完成目标',
    }),

  pause: (id: string, options?: CallOptions): Promise<Goal> =>
    change(id, options, {
      send: (path) => queued.post(`${path}/pause`),
      writeLocal: () => goalRepository.update(id, { isActive: false }),
      refusal: '未登录，无法暂停目标',
    }),

  resume: (id: string, options?: CallOptions): Promise<Goal> =>
    change(id, options, {
      send: (path) => queued.post(`${path}/resume`),
      writeLocal: () => goalRepository.reactivate(id),
      refusal: '未登录，无法恢复目标',
    }),

  getTrash: () => apiClient.get<Goal[]>('/goals/trash'),
  restore: async (id: string) => refreshAfter(sets.post<Goal>(`/goals/${pathSegment(id)}/restore`), 'goals'),
  permanentDelete: async (id: string) => deleteOnce(`/goals/${pathSegment(id)}/permanent`),
  emptyTrash: () => deleteOnce('/goals/trash/empty'),
  reorder: (items: { id: string; order: number }[]) => refreshAfter(sets.patch('/goals/reorder', { items }), 'goals'),

  // The team of experts that discusses a goal

  getExpertAgents: <T>() => apiClient.get<T>('/expert-agents'),
  getExpertAgent: async <T>(id: string) => apiClient.get<T>(`/expert-agents/${pathSegment(id)}`),
  getGoalTeam: async <T>(goalId: string) => apiClient.get<T>(teamPath(goalId)),
  getTeamDiscussion: async <T>(goalId: string, discussionId: string) =>
    apiClient.get<T>(`${teamPath(goalId)}/discussions/${pathSegment(discussionId)}`),
  addResident: async <T extends Residents>(goalId: string, expertId: string) => {
    // If the response is lost, look for the expert in the team. A repeated request would be refused if the first one
    // has worked.
    const findAdded = async () => {
      const team = await GoalsApi.getGoalTeam<T>(goalId)
      return team.residents.some(({ id }) => id === expertId) ? team : undefined
    }
    return refreshAfter(
      writeOnce(() => apiClient.post<T>(`${teamPath(goalId)}/residents`, { expertId }), findAdded),
      'goals',
    )
  },
  removeResident: async <T>(goalId: string, expertId: string) =>
    refreshAfter(sets.delete<T>(`${teamPath(goalId)}/residents/${pathSegment(expertId)}`), 'goals'),
  /** `find` looks for the discussion if the response is lost. */
  startTeamDiscussion: async <T>(goalId: string, body: object, find: () => Promise<T | undefined>) =>
    writeOnce(() => apiClient.post<T>(`${teamPath(goalId)}/discussions`, body, DISCUSSION_TIMEOUT_MS), find),
  /** Turns the experts' advice into key results and todos. */
  confirmTeamDiscussion: async <T>(
    goalId: string,
    discussionId: string,
    body: object,
    find: () => Promise<T | undefined>,
  ) => {
    const path = `${teamPath(goalId)}/discussions/${pathSegment(discussionId)}/confirm`
    return refreshAfter(
      writeOnce(() => apiClient.post<T>(path, body, DISCUSSION_TIMEOUT_MS), find),
      'goals',
      'todos',
    )
  },
  confirmChangeProposal: async <T>(goalId: string, changeProposalId: string, body: object) => {
    const path = `/goals/${pathSegment(goalId)}/change-proposals/${pathSegment(changeProposalId)}/confirm`
    return refreshAfter(sets.post<T>(path, body), 'goals')
  },
}

const teamPath = (goalId: string): string => `/goals/${pathSegment(goalId)}/team`

const store = (goal: Goal, userId: string, askedAt: number) =>
  goalRepository.importFromServer([toLocalGoal(goal, userId)], askedAt)

interface GoalChange {
  send: (path: string) => Promise<Goal>
  writeLocal: () => Promise<LocalGoal | undefined>
  refusal: string
}

const change = (id: string, options: WriteOptions | undefined, { send, writeLocal, refusal }: GoalChange) =>
  changeRecord<Goal, Goal, LocalGoal>(
    goalRepository,
    id,
    {
      send: async (serverId) => send(`/goals/${pathSegment(serverId)}`),
      store,
      writeLocal: async () => fromLocalGoal(mustExist(await writeLocal(), NOT_HERE)),
      refusal,
    },
    options,
  )

const seenQuery = (seen: readonly KeyResult[]): string => {
  const idsOf = (keyResults: readonly KeyResult[]) => keyResults.map(({ id }) => pathSegment(id)).join()
  return `seenKeyResults=${idsOf(seen)}&seenTicks=${idsOf(seen.filter(({ completed }) => completed))}`
}

function fromLocalGoal(row: EditedGoal): Goal {
  const { userId: _userId, keyResultsBefore: _before, ...goal } = withoutSyncFields(row)
  return {
    ...goal,
    keyResults: row.keyResults.map(({ id, text, completed }) => ({ id, text, completed, order: 0 })),
    createdAt: row.createdAt.toISOString(),
    updatedAt: row.updatedAt.toISOString(),
  }
}
