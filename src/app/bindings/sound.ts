import type { FeatureBindings } from './FeatureBindings'

export const sound: FeatureBindings = {
  deviceTools: { control_app_audio: async () => (await import('@/media/audio/controlAudio')).controlAudio },
}
