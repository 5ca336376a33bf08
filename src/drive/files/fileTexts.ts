import { formatDurationClock } from '@/core/text/dateTexts'
import { formatFileSize } from '@/core/text/formatFileSize'
import type { DriveCategory, DriveItem } from '@/services/driveApi'

/** 2026/3/5 */
export function shortDate(createdAt: string): string {
  const date = new Date(createdAt)
  return Number.isNaN(date.getTime()) ? createdAt : date.toLocaleDateString('zh-CN')
}

/** The file's details in the given order. */
export const factsOf = (item: DriveItem, ...facts: ('artist' | 'duration' | 'size' | 'date')[]): string =>
  facts
    .map((fact) => {
      if (fact === 'artist') return item.artist
      if (fact === 'duration') return item.duration && item.duration > 0 ? formatDurationClock(item.duration) : ''
      return fact === 'size' ? formatFileSize(item.size) : shortDate(item.createdAt)
    })
    .filter(Boolean)
    .join(' · ')

const KINDS: Record<DriveCategory, string> = {
  image: '图片',
  video: '视频',
  audio: '音频',
  file: '文档',
  webpage: '网页',
}

/** The type of an item, for lists that mix several types. */
export const kindOf = ({ category, fileType }: DriveItem): string =>
  fileType === 'office-doc' ? 'AI 文档' : KINDS[category]
