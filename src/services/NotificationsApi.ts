import { assertOk, typedApiClient, unwrapData } from '@/core/http/typedApiClient'
import { queued, sets } from '@/core/http/writes'

/** A goal reminder that the server has scheduled. */
export interface PendingReminder {
  id: string
  title: string
  body: string
  scheduledAt: string
  goalId?: string | null
  type?: string
}

export const NotificationsApi = {
  getPending: async (): Promise<PendingReminder[]> => unwrapData(await typedApiClient.GET('/notifications/pending')),

  markSent: async (id: string): Promise<void> =>
    assertOk(await queued.POST('/notifications/{id}/sent', { params: { path: { id } } })),

  delete: async (id: string): Promise<unknown> =>
    unwrapData(await sets.DELETE('/notifications/{id}', { params: { path: { id } } })),
}
