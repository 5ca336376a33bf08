import { queued } from '@/core/http/writes'

interface PushDevice {
  /** The id that the push service gave this device. */
  token: string
  platform: 'ios' | 'android'
}

export const PushDevicesApi = {
  registerDevice: (device: PushDevice): Promise<unknown> => queued.post('/push/devices', device),

  /**
   * Never repeated: if the user has signed in again meanwhile, a late second request would stop the notifications on this
   * phone.
   */
  unregisterDevice: (token: string): Promise<unknown> =>
    queued.delete(`/push/devices?token=${encodeURIComponent(token)}`),
}
