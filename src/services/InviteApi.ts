import { typedApiClient, unwrapData } from '@/core/http/typedApiClient'
import { writeOnce } from '@/core/http/writeOnce'
import { queued } from '@/core/http/writes'
import { refreshAfter } from '@/localdata/queryCache/recordsChanged'

/** A friend who joined with the user's code. */
export interface InviteRecord {
  inviteCode: string
  createdAt: string
  invitee: { username?: string; avatar?: string | null }
}

export const InviteApi = {
  getInviteCode: async () => unwrapData(await typedApiClient.GET<{ inviteCode: string }>('/share/invite-code')),
  getInviteRecords: async () => unwrapData(await typedApiClient.GET<InviteRecord[]>('/share/invite-records')),
  /**
   * Rewards the user and the friend who invited them. For a refused code, `success` is false and `message` says why.
   */
  useInviteCode: async (code: string) => {
    const send = async () =>
      unwrapData(
        await queued.POST<{ success: boolean; message?: string }>('/share/use-invite-code', { body: { code } }),
      )
    // If the retry is refused because the user was already invited ("邀请过"), the first request has worked.
    const sendAgain = async () => {
      const { success, message } = await send()
      return { success: success || !!message?.includes('邀请过'), message }
    }
    return refreshAfter(writeOnce(send, sendAgain), 'invite')
  },
}
