import { drivePicker, type DrivePickerProps } from '@/chat/screen/composer/attach/drivePicker'
import { registerMemoryPane } from '@/memory/memoryPanes'
import { chatRecordPreview } from '@/previews/archive/chatRecordPreview'
import { lazySheet } from '@/ui/overlays/lazySheet'
import type { FeatureBindings } from './FeatureBindings'
import { card, page, PAGE_PRELOADS, part, segment } from './lazyParts'

const MediaPane = part(() => import('@/drive/audio/MediaPane'), 'MediaPane')
const ChatRecordPreview = part(
  () => import('@/drive/chatRecords/WechatRecordPreviewBridge'),
  'WechatRecordPreviewBridge',
)
const DrivePickerSheet = lazySheet<DrivePickerProps>(
  async () => (await import('@/drive/sheets/DrivePickerSheet')).DrivePickerSheet,
)

export const drive: FeatureBindings = {
  bind: () => {
    const parts = () => import('@/drive/page/DriveSegment')
    registerMemoryPane('assets', {
      Pane: segment(parts, 'DriveSegment'),
      Action: part(parts, 'DriveSegmentAction'),
      Dock: part(parts, 'DriveSegmentDock'),
    })
    // Preloaded, so that users can also attach files of the drive to a message while offline.
    PAGE_PRELOADS.push(() => import('@/drive/sheets/DrivePickerSheet'))
    drivePicker.Sheet = DrivePickerSheet
    chatRecordPreview.View = ChatRecordPreview
  },
  outboxSenders: {
    'drive-webpage': async () => (await import('@/drive/webpages/webPageEdits')).sendWebPageEdit,
  },
  pages: {
    '/drive': page(() => import('@/drive/page/DrivePage'), 'DrivePage'),
    '/album': page(() => import('@/drive/album/AlbumPage'), 'AlbumPage'),
    '/image-search': page(() => import('@/drive/album/ImageSearchPage'), 'ImageSearchPage'),
    '/audio': page(() => import('@/drive/audio/AudioFilesPage'), 'AudioFilesPage'),
    '/audio-player': page(() => import('@/drive/audio/AudioPlayerPage'), 'AudioPlayerPage'),
    '/browser': page(() => import('@/drive/browser/BrowserPage'), 'BrowserPage'),
    '/wechat-records': page(() => import('@/drive/chatRecords/page/WechatRecordsPage'), 'WechatRecordsPage'),
    '/wechat-records/detail': page(
      () => import('@/drive/chatRecords/page/WechatRecordDetailPage'),
      'WechatRecordDetailPage',
    ),
    '/share/message': page(() => import('@/drive/share/SharedMessagePage'), 'SharedMessagePage'),
  },
  cards: {
    audio: card(() => import('@/drive/audio/AudioCard'), 'AudioCard'),
    music: card(() => import('@/drive/audio/MusicCard'), 'MusicCard'),
    directory: card(() => import('@/drive/sheets/DirectoryCard'), 'DirectoryCard'),
    drive_change_proposal: card(() => import('@/drive/folders/DriveChangeProposalCard'), 'DriveChangeProposalCard'),
  },
  paneKinds: {
    media: { view: ({ entry }) => <MediaPane entry={entry} /> },
  },
  unsent: {
    网盘上传: async () =>
      Number((await import('@/drive/uploading/driveUploads')).useDriveUploading.getState().isUploading),
  },
  deviceTools: { control_app_audio: async () => (await import('@/media/audio/controlAudio')).controlAudio },
}
