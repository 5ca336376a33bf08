import { registerMemoryPane } from '@/memory/memoryPanes'
import type { FeatureBindings } from './FeatureBindings'
import { card, page, part, segment } from './lazyParts'

const MediaPane = part(() => import('@/drive/audio/MediaPane'), 'MediaPane')

export const drive: FeatureBindings = {
  bind: () =>
    registerMemoryPane('assets', { Pane: segment(() => import('@/drive/page/DriveSegment'), 'DriveSegment') }),
  pages: {
    '/drive': page(() => import('@/drive/page/DrivePage'), 'DrivePage'),
    '/album': page(() => import('@/drive/album/AlbumPage'), 'AlbumPage'),
    '/image-search': page(() => import('@/drive/album/ImageSearchPage'), 'ImageSearchPage'),
    '/audio': page(() => import('@/drive/audio/AudioFilesPage'), 'AudioFilesPage'),
    '/audio-player': page(() => import('@/drive/audio/AudioPlayerPage'), 'AudioPlayerPage'),
    '/browser': page(() => import('@/drive/browser/BrowserPage'), 'BrowserPage'),
    '/share/message': page(() => import('@/drive/share/SharedMessagePage'), 'SharedMessagePage'),
  },
  cards: {
    audio: card(() => import('@/drive/audio/AudioCard'), 'AudioCard'),
    music: card(() => import('@/drive/audio/MusicCard'), 'MusicCard'),
    directory: card(() => import('@/drive/folders/DirectoryCard'), 'DirectoryCard'),
    drive_change_proposal: card(() => import('@/drive/folders/DriveChangeProposalCard'), 'DriveChangeProposalCard'),
  },
  paneKinds: {
    media: { view: ({ entry }) => <MediaPane entry={entry} /> },
  },
  cleaners: { 网盘清理标记: async () => (await import('@/services/driveCache')).clearDriveItemPurges() },
  deviceTools: { control_app_audio: async () => (await import('@/media/audio/controlAudio')).controlAudio },
}
