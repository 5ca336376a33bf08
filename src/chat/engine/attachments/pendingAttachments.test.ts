import { attachmentKind, checkAttachmentSize } from './attachmentKinds'
import {
  mergeAttachmentEntries,
  reorderAttachmentEntries,
  type PendingFile,
  type PendingImage,
} from './pendingAttachments'

const image = (id: string, order?: number) => ({ id, order }) as PendingImage
const file = (id: string, order?: number) => ({ id, order }) as PendingFile
const idsOf = (images: PendingImage[], files: PendingFile[]) =>
  mergeAttachmentEntries(images, files).map((entry) => (entry.kind === 'image' ? entry.image.id : entry.file.id))

test('images and files are sorted by their order; images come first where it is equal', () => {
  expect(idsOf([image('a', 5), image('b', 9), image('c', 7)], [file('f', 7)])).toEqual(['a', 'c', 'f', 'b'])
  expect(idsOf([image('a')], [file('f')])).toEqual(['a', 'f'])
})

test('a new order applies to images and files together, and is refused if an id is missing', () => {
  const images = [image('a', 1), image('b', 2)]
  const files = [file('f', 3)]
  const arranged = reorderAttachmentEntries(images, files, ['b', 'f', 'a'])!
  expect(idsOf(arranged.images, arranged.files)).toEqual(['b', 'f', 'a'])
  expect(reorderAttachmentEntries(images, files, ['b', 'a'])).toBeNull()
})

const MB = 1024 * 1024
test.each([
  ['旅行.mp4', 'video/mp4', 'video', 100],
  ['语音.m4a', '', 'audio', 50],
  ['歌.mp3', 'video/mp4', 'audio', 50],
  ['周报.pdf', 'application/pdf', 'document', 200],
])('%s of type "%s" is a %s of at most %i MB', (name, type, kind, limit) => {
  const sized = (size: number) => ({ name, type, size }) as File
  expect(attachmentKind({ name, type })).toBe(kind)
  expect(checkAttachmentSize(sized(limit * MB))).toBeNull()
  expect(checkAttachmentSize(sized(limit * MB + 1))).toBe(`「${name}」超过 ${limit}MB，无法发送`)
})
