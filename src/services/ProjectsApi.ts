import { apiClient } from '@/core/http/apiClient'
import { deleteOnce } from '@/core/http/deleteOnce'
import { pathSegment } from '@/core/http/pathSegment'
import { UnknownOutcome } from '@/core/http/UnknownOutcome'
import { writeOnce } from '@/core/http/writeOnce'
import { creates, sets } from '@/core/http/writes'
import { changeQueryCacheNamespace, deleteQueryCacheEntry } from '@/localdata/queryCache/queryCacheStore'
import { refreshAfter, recordsChanged } from '@/localdata/queryCache/recordsChanged'
import { removeFromCache } from '@/localdata/queryCache/removeFromCache'
import type { QueryKey } from '@/localdata/queryCache/stableQueryKey'

export type DiskStatus = 'active' | 'paused' | 'exhausted' | 'released'

/** The disk with the files of the projects. The user pays for it with a deposit of credits. */
export interface CloudPcDisk {
  sizeGb: number
  status: DiskStatus
  remainingCredits?: number
  remainingHours?: number
  paidUntil?: string | null
  /** Until when the files are kept after the disk has expired. */
  snapshotKeptUntil?: string | null
}

export interface DiskOptions {
  minSizeGb?: number
  maxSizeGb?: number
  defaultSizeGb?: number
  tiers?: { sizeGb: number; depositCredits: number }[]
  creditsPerGbHour?: number
  retentionDays?: number
  archiveRetentionDays?: number
  /** The credits that the user has. */
  balance?: number
}

/** A group of conversations that share one folder for their files. */
export interface Project {
  id: string
  name: string
  description?: string | null
  pinned?: boolean
  archivedAt?: string | null
  createdAt: string
  lastTaskAt?: string | null
  taskCount: number
  /** Number of running conversations. */
  activeTaskCount: number
  workspaceFileCount?: number
  isDefault?: boolean
  repoUrl?: string | null
  repoBranch?: string | null
  /** The project's own disk. Only older projects have one; all others share a disk. */
  disk?: CloudPcDisk | null
}

export interface NewProject {
  name: string
  /** A repeated request with the same `clientId` creates no second project. */
  clientId?: string
  description?: string
  diskSizeGb?: number
  acceptDiskPolicy?: boolean
}

export interface ProjectDeleteResult {
  refundedCredits?: number
  workspaceDeleted?: boolean
  /** The cloud PC is off. The project's folder is deleted when it starts again. */
  workspaceDeletePending?: boolean
}

type Known<Value> = Value | null

/** The current resource usage of the cloud PC. Each value may be unknown. */
export interface ProjectEnvironment {
  online?: boolean
  storage?: Known<{ totalBytes?: Known<number>; usedBytes?: Known<number> }>
  cpu?: Known<{ usagePct?: Known<number>; cores?: Known<number>; freqMhz?: Known<number> }>
  memory?: Known<{ totalBytes?: Known<number>; usedBytes?: Known<number>; usedPct?: Known<number> }>
  /** In bytes a second. */
  network?: Known<{ rxBps?: Known<number>; txBps?: Known<number> }>
}

export interface CloudPc {
  status: 'running' | 'stopped' | 'error' | 'starting' | 'stopping' | 'provisioning' | 'releasing'
  nodeOnline?: boolean
  runningTaskCount?: number
  node?: {
    currentBuildId?: string
    latestBuildId?: string
    updateAvailable?: boolean
    updateStatus?: 'updating' | 'done' | 'failed'
    updateError?: string | null
    updatedAt?: string | null
  } | null
  power?: { canStart?: boolean; canStop?: boolean; canRestart?: boolean; canUpdate?: boolean } | null
}

export interface CloudPcSettings {
  /** 0 means that the cloud PC never turns itself off. */
  idleStopMinutes: number
  /** Absent if the server has no such setting. */
  maxConcurrency?: number
}

export interface CloudPcState {
  pc?: CloudPc | null
  settings?: CloudPcSettings | null
  disk?: CloudPcDisk | null
  diskOptions?: DiskOptions | null
}

interface CloudPcDiskResult {
  disk?: CloudPcDisk | null
  diskOptions?: DiskOptions | null
}

const NAMESPACE = 'project'
const pathOf = (id: string): string => `/projects/${pathSegment(id)}`

/** The cache key of one project. */
export const projectKey = (id: string): QueryKey => [NAMESPACE, 'detail', { id }]

const listOf = async (archived: '0' | '1') =>
  (await apiClient.get<{ projects?: Project[] }>('/projects', { archived })).projects ?? []

/** The states that show that a power command has taken effect. */
const EXPECTED_STATES: Record<'start' | 'stop' | 'restart', readonly CloudPc['status'][]> = {
  start: ['provisioning', 'starting', 'running'],
  stop: ['stopping', 'stopped'],
  restart: ['stopping', 'starting'],
}

type DiskLook = () => Promise<CloudPcDiskResult | undefined>

/** Projects and the cloud PC that they share. */
export const ProjectsApi = {
  list: () => listOf('0'),
  listArchived: () => listOf('1'),
  get: async (id: string) => apiClient.get<Project>(pathOf(id)),
  create: async (project: NewProject) => refreshAfter(creates.post<Project>('/projects', project), NAMESPACE),
  update: async (id: string, changes: { name?: string; description?: string; status?: string }) =>
    refreshAfter(sets.patch<Project>(pathOf(id), changes), NAMESPACE),
  updatePin: async (id: string, pinned: boolean) =>
    refreshAfter(sets.patch(`${pathOf(id)}/pin`, { pinned }), NAMESPACE),
  updateArchive: async (id: string, archived: boolean) =>
    refreshAfter(sets.patch(`${pathOf(id)}/archive`, { archived }), NAMESPACE),
  /** `confirm` means that the user agrees to lose the project's conversations and files. */
  async remove(id: string, { confirm }: { confirm: boolean }) {
    const path = `${pathOf(id)}?confirm=${confirm ? 1 : 0}`
    const result = (await deleteOnce<ProjectDeleteResult>(path)) ?? {}
    // All cached data of the project are deleted. Otherwise the back button would still show it.
    const isPartOfIt = (payload: unknown) =>
      JSON.stringify(payload ?? null).includes(`"projectId":${JSON.stringify(id)}`)
    await Promise.all([
      deleteQueryCacheEntry(projectKey(id)),
      removeFromCache(NAMESPACE, [id]),
      changeQueryCacheNamespace('project-conversation', (payload) => (isPartOfIt(payload) ? undefined : payload)),
    ])
    recordsChanged(NAMESPACE)
    return result
  },
  renewDisk: async (id: string) =>
    refreshAfter(
      writeOnce(() => apiClient.post<Project>(`${pathOf(id)}/disk/renew`)),
      NAMESPACE,
    ),

  async environment(): Promise<ProjectEnvironment> {
    const answer = await apiClient.get<ProjectEnvironment & { environment?: ProjectEnvironment }>(
      '/projects/environment',
    )
    return answer.environment ?? answer
  },

  cloudPc: () => apiClient.get<CloudPcState>('/cloud-pc'),
  updateCloudPcSettings: (changes: Partial<CloudPcSettings>) =>
    sets.patch<CloudPcSettings>('/cloud-pc/settings', changes),
  /** A repeated command would be refused. If the response is lost, the cloud PC's state shows whether it has worked. */
  powerCloudPc: async (action: keyof typeof EXPECTED_STATES) => {
    const look = async () => {
      const { pc } = await ProjectsApi.cloudPc()
      // The cloud PC is "running" before and after a restart, so this state doesn't show whether the restart has
      // worked.
      if (action === 'restart' && pc?.status === 'running') throw new UnknownOutcome()
      return pc && EXPECTED_STATES[action].includes(pc.status) ? { pc } : undefined
    }
    return (await writeOnce(() => apiClient.post<{ pc?: CloudPc }>('/cloud-pc/power', { action }), look)).pc
  },
  updateCloudPcNode: () =>
    sets.post<{ status: string; currentBuildId?: string; latestBuildId?: string }>('/cloud-pc/node/update'),
  /** A disk costs credits, so the request is never repeated: `look` finds out whether it has worked. */
  initCloudPcDisk: (disk: { sizeGb: number; acceptDiskPolicy: boolean }, look: DiskLook) =>
    writeOnce(() => apiClient.post<CloudPcDiskResult>('/cloud-pc/disk/init', disk), look),
  expandCloudPcDisk: (sizeGb: number, look: DiskLook) =>
    writeOnce(() => apiClient.post<CloudPcDiskResult>('/cloud-pc/disk/expand', { sizeGb }), look),
  renewCloudPcDisk: (look: DiskLook) =>
    writeOnce(() => apiClient.post<CloudPcDiskResult>('/cloud-pc/disk/renew'), look),
}
