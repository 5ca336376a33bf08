import { apiClient } from '@/core/http/apiClient'

export const SmsApi = {
  sendCode: (phone: string) => apiClient.post<unknown>('/sms/send', { phone }),
}
