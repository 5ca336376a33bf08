import type { FeatureBindings } from './FeatureBindings'
import { card, page, part } from './lazyParts'

const MediaPane = part(() => import('@/drive/audio/MediaPane'), 'MediaPane')

export const sound: FeatureBindings = {
  pages: {
    '/audio': page(() => import('@/drive/audio/AudioFilesPage'), 'AudioFilesPage'),
    '/audio-player': page(() => import('@/drive/audio/AudioPlayerPage'), 'AudioPlayerPage'),
    '/browser': page(() => import('@/drive/browser/BrowserPage'), 'BrowserPage'),
  },
  cards: {
    audio: card(() => import('@/drive/audio/AudioCard'), 'AudioCard'),
    music: card(() => import('@/drive/audio/MusicCard'), 'MusicCard'),
  },
  paneKinds: {
    media: { view: ({ entry }) => <MediaPane entry={entry} /> },
  },
  deviceTools: { control_app_audio: async () => (await import('@/media/audio/controlAudio')).controlAudio },
}
