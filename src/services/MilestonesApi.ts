import { deleteOnce } from '@/core/http/deleteOnce'
import { pathSegment } from '@/core/http/pathSegment'
import { typedApiClient, unwrapData } from '@/core/http/typedApiClient'
import { creates, sets } from '@/core/http/writes'
import { refreshAfter } from '@/localdata/queryCache/recordsChanged'
import { refreshAfterUpdate, refreshAfterDelete } from '@/localdata/queryCache/removeFromCache'

export interface MilestoneInput {
  /** A repeated request with the same `clientId` creates no second milestone. */
  clientId?: string
  title: string
  description?: string
  /** YYYY-MM-DD */
  date: string
  category: string
  tags?: string[]
}

export interface Milestone extends MilestoneInput {
  id: string
  /** The kind of record from which the milestone was generated; "manual" if the user created it. */
  sourceType: string
  sourceId?: string | null
}

const at = (id: string) => ({ params: { path: { id } } })

export const MilestonesApi = {
  list: async (limit = 50, offset = 0) =>
    unwrapData(
      await typedApiClient.GET<{ items: Milestone[]; total: number }>('/milestones', {
        params: { query: { limit, offset } },
      }),
    ),
  create: (milestone: MilestoneInput) =>
    refreshAfter(creates.POST<Milestone>('/milestones', { body: milestone }).then(unwrapData), 'milestones'),
  update: (id: string, changes: Partial<MilestoneInput>) =>
    refreshAfterUpdate(
      sets.PATCH<Milestone>('/milestones/{id}', { ...at(id), body: changes }).then(unwrapData),
      'milestones',
      id,
    ),
  /** Starts the generation. The server answers before it is finished. */
  generate: async () => unwrapData(await sets.POST<unknown>('/milestones/generate')),
  remove: async (id: string) => refreshAfterDelete(deleteOnce(`/milestones/${pathSegment(id)}`), 'milestones', id),
}
