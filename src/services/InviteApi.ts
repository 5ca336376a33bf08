import { typedApiClient, unwrapData } from '@/core/http/typedApiClient'

/** A friend who joined with the user's code. */
export interface InviteRecord {
  inviteCode: string
  createdAt: string
  invitee: { username?: string; avatar?: string | null }
}

export const InviteApi = {
  getInviteCode: async () => unwrapData(await typedApiClient.GET<{ inviteCode: string }>('/share/invite-code')),
  getInviteRecords: async () => unwrapData(await typedApiClient.GET<InviteRecord[]>('/share/invite-records')),
  useInviteCode: async (code: string) =>
    unwrapData(
      await typedApiClient.POST<{ success: boolean; message?: string }>('/share/use-invite-code', { body: { code } }),
    ),
}
