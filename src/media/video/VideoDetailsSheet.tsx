/*
 * Turns what is known about a video into labelled rows and shows them in a bottom sheet.
 * `videoDetails` does the merging and formatting without any React state, so the caller computes
 * the rows and hands them to `VideoDetailsSheet`, which lays them out as they are. A value that is
 * missing becomes an empty string on the way, and its row is dropped.
 */
import { formatDateTimeWithSeconds } from '@/core/text/dateTexts'
import { formatFileSize } from '@/core/text/formatFileSize'
import { Button } from '@/ui/form/Button'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { VIEWER_SHEET_PROPS } from '../viewer/viewerSheetProps'
import type { VideoFacts } from './useVideoPlayback'
import { videoNameFromUrl, videoStoragePath } from './videoFileNames'
import { formatVideoDuration } from './videoTexts'

export interface VideoFile {
  fileId?: string
  filename?: string
  createdAt?: string
  size?: number
  mimeType?: string
  duration?: number
  width?: number
  height?: number
  storagePath?: string
}

/** The rows of the details sheet. What the player has read from the video itself counts more than the stored values. */
export function videoDetails(src: string, file: VideoFile, seen?: VideoFacts): [label: string, value: string][] {
  const name = file.filename?.trim() || videoNameFromUrl(src)
  // Takes width and height from the same source, so the two are never mixed. If `seen` still has 0
  // × 0 and the stored file has 1920 × 1080, the row reads "1920 × 1080".
  const sizes = [seen, file].find((each) => each?.width && each.height)
  // "clip.mp4" gives "MP4", and with the type "video/mp4" the row reads "MP4（video/mp4）". A name
  // without an ending of one to eight letters or digits gives an empty string, which leaves the
  // type alone.
  const extension = /\.([a-z\d]{1,8})$/i.exec(name)?.[1]?.toUpperCase() ?? ''
  const { mimeType = '' } = file
  const rows: [string, string][] = [
    ['文件名', name],
    ['时长', formatVideoDuration(seen?.durationSec || file.duration)],
    ['文件大小', file.size ? formatFileSize(file.size) : ''],
    ['分辨率', sizes ? `${sizes.width} × ${sizes.height}` : ''],
    ['格式', extension && mimeType ? `${extension}（${mimeType}）` : extension || mimeType],
    ['存储路径', videoStoragePath(src, file.storagePath)],
    ['创建时间', file.createdAt ? formatDateTimeWithSeconds(file.createdAt) : ''],
    ['文件 ID', file.fileId ?? ''],
  ]
  return rows.filter(([, value]) => value.trim())
}

interface VideoDetailsSheetProps {
  open: boolean
  onClose: () => void
  details: [label: string, value: string][]
}

/**
 * The label is the React key of its row, so labels must be unique within `details`.
 */
export const VideoDetailsSheet = ({ open, onClose, details }: VideoDetailsSheetProps) => (
  <BottomSheet
    {...VIEWER_SHEET_PROPS}
    open={open}
    onClose={onClose}
    title="视频详情"
    maskClassName="bg-transparent"
    contentClassName="text-sm select-text"
    footer={
      <Button variant="secondary" size="lg" className="w-full" onClick={onClose}>
        关闭
      </Button>
    }
  >
    <dl className="grid grid-cols-[4.5rem_1fr] gap-x-3 gap-y-1.5">
      {details.map(([label, value]) => (
        <div key={label} className="contents">
          <dt className="text-muted-foreground">{label}</dt>
          <dd className="min-w-0 wrap-anywhere tabular-nums">{value}</dd>
        </div>
      ))}
    </dl>
  </BottomSheet>
)
