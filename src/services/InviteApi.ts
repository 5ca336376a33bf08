import { typedApiClient, unwrapData } from '@/core/http/typedApiClient'
import { changing } from '@/localdata/queryCache/recordsChanged'

/** A friend who joined with the user's code. */
export interface InviteRecord {
  inviteCode: string
  createdAt: string
  invitee: { username?: string; avatar?: string | null }
}

export const InviteApi = {
  getInviteCode: async () => unwrapData(await typedApiClient.GET<{ inviteCode: string }>('/share/invite-code')),
  getInviteRecords: async () => unwrapData(await typedApiClient.GET<InviteRecord[]>('/share/invite-records')),
  /** Both get their reward; a refusal comes with its reason. */
  useInviteCode: async (code: string) => {
    const write = typedApiClient.POST<{ success: boolean; message?: string }>('/share/use-invite-code', {
      body: { code },
    })
    return unwrapData(await changing(write, 'invite', 'subscriptions'))
  },
}
