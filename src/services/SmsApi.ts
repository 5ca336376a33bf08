import { apiClient } from '@/core/http/apiClient'
import { writeOnce } from '@/core/http/writeOnce'

export const SmsApi = {
  sendCode: (phone: string) =>
    writeOnce(
      () => apiClient.post<unknown>('/sms/send', { phone }),
      undefined,
      '没有等到答复，验证码可能已经发出，请留意短信',
    ),
}
