import { namesOfUnstoredAttachments } from './draftAttachments'
import type { SentAttachments } from './sentAttachments'

const attachments = (size: number) =>
  ({
    images: [],
    files: [{ name: '旅行.mp4', size }],
    directories: [{ name: '照片' }],
    references: [{ filename: '云盘.pdf' }],
  }) as unknown as SentAttachments

test('a reload loses folders, and files that are too large together, but never files from the drive', () => {
  expect(namesOfUnstoredAttachments(attachments(200_000_000))).toEqual(['照片'])
  expect(namesOfUnstoredAttachments(attachments(200_000_001))).toEqual(['旅行.mp4', '照片'])
})
