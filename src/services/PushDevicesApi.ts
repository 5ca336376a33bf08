import { deleteOnce } from '@/core/http/deleteOnce'
import { kept } from '@/core/http/writes'

interface PushDevice {
  /** The id that the push service gave this device. */
  token: string
  platform: 'ios' | 'android'
}

export const PushDevicesApi = {
  registerDevice: (device: PushDevice): Promise<unknown> => kept.post('/push/devices', device),

  unregisterDevice: (token: string): Promise<unknown> => deleteOnce(`/push/devices?token=${encodeURIComponent(token)}`),
}
