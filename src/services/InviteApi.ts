import { typedApiClient, unwrapData } from '@/core/http/typedApiClient'

export const InviteApi = {
  getInviteCode: async <T>() => unwrapData(await typedApiClient.GET<T>('/share/invite-code')),
  getInviteRecords: async <T>() => unwrapData(await typedApiClient.GET<T>('/share/invite-records')),
  useInviteCode: async <T>(code: string) =>
    unwrapData(await typedApiClient.POST<T>('/share/use-invite-code', { body: { code } })),
}
