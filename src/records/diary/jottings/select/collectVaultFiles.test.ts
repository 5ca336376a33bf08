import type { SendingMessage } from '@/chat/engine/attachments/sendingMedia'
import { collectVaultFiles } from './collectVaultFiles'

const picture = (id: string) => ({ id, filename: `${id}.png`, mimeType: 'image/png' })
const ids = (jotting: object) => collectVaultFiles([jotting as SendingMessage]).map(({ id, url }) => [id, url])

test.each([
  ['text', { type: 'text', content: '一句' }, []],
  ['a photo that is still being sent', { type: 'image', sending: true, imageFile: picture('a') }, []],
  ['what is private already', { type: 'image', privacyLocked: true, imageFileId: 'a' }, []],
  [
    'videos and a photo, one of them named twice',
    {
      type: 'video',
      videoFiles: [picture('a'), picture('b')],
      videoUrls: ['/a', '/b'],
      imageFiles: [picture('b'), picture('c')],
      imageUrls: ['/b', '/c'],
    },
    [
      ['a', '/a'],
      ['b', '/b'],
      ['c', '/c'],
    ],
  ],
  [
    'a document known by its id alone',
    { type: 'file', fileFileId: 'a', fileUrl: '/a', content: 'a.pdf' },
    [['a', '/a']],
  ],
])('%s', (_, jotting, files) => expect(ids(jotting)).toEqual(files))
