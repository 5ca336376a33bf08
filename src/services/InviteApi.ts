import { doOnce } from '@/core/http/doOnce'
import { typedApiClient, unwrapData } from '@/core/http/typedApiClient'
import { kept } from '@/core/http/writes'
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
    const send = async () =>
      unwrapData(await kept.POST<{ success: boolean; message?: string }>('/share/use-invite-code', { body: { code } }))
    // That the user was invited already is then the work of the first request.
    const sendAgain = async () => {
      const { success, message } = await send()
      return { success: success || !!message?.includes('邀请过'), message }
    }
    return changing(doOnce(send, sendAgain), 'invite', 'subscriptions')
  },
}
