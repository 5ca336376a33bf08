import { typedApiClient, unwrapData } from '@/core/http/typedApiClient'

export interface Milestone {
  id: string
  title: string
  date?: string
  category?: string
  sourceType?: string
  [field: string]: unknown
}

type Body = Record<string, unknown>
const at = (id: string) => ({ params: { path: { id } } })

export const MilestonesApi = {
  list: async ({ limit = 50, offset = 0 } = {}) =>
    unwrapData(
      await typedApiClient.GET<{ items: Milestone[]; total: number }>('/milestones', {
        params: { query: { limit, offset } },
      }),
    ),
  create: async (milestone: Body) =>
    unwrapData(await typedApiClient.POST<Milestone>('/milestones', { body: milestone })),
  update: async (id: string, changes: Body) =>
    unwrapData(await typedApiClient.PATCH<Milestone>('/milestones/{id}', { ...at(id), body: changes })),
  generate: async <T>() => unwrapData(await typedApiClient.POST<T>('/milestones/generate')),
  remove: async <T>(id: string) => unwrapData(await typedApiClient.DELETE<T>('/milestones/{id}', at(id))),
}
