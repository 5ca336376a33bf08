import { apiClient } from '@/core/http/apiClient'

interface PushDevice {
  /** The id that the push service gave this device. */
  token: string
  platform: 'ios' | 'android'
}

export const PushDevicesApi = {
  registerDevice: (device: PushDevice): Promise<unknown> => apiClient.post('/push/devices', device),

  unregisterDevice: (token: string): Promise<unknown> =>
    apiClient.delete(`/push/devices?token=${encodeURIComponent(token)}`),
}
