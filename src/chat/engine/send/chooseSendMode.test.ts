import type { ComposedMessage } from '../Conversation'
import { chooseSendMode } from './chooseSendMode'

const items = {
  photo: { images: [{}] },
  video: { files: [{ file: new File([], 'a.mp4') }] },
  report: { files: [{ file: new File([], 'a.pdf') }] },
  folder: { directories: [{}] },
  drive: { references: [{}] },
  quote: { quoted: {} },
} as unknown as Record<string, Partial<ComposedMessage>>

test.each([
  ['  ', [], false, 'nothing'],
  ['早', [], false, 'question'],
  ['早', [], true, 'resend'],
  ['  ', [], true, 'nothing'],
  ['早', ['photo'], true, 'question'],
  ['', ['photo', 'drive'], false, 'question'],
  ['早', ['video'], false, 'video'],
  ['早', ['video', 'photo'], false, 'bundle'],
  ['早', ['video', 'drive'], false, 'bundle'],
  ['早', ['video', 'quote'], false, 'bundle'],
  ['', ['report'], false, 'bundle'],
  ['早', ['folder'], true, 'bundle'],
])('%j with %j, editing %s: %s', (text, names, isEditing, mode) => {
  expect(chooseSendMode(Object.assign({ text }, ...names.map((name) => items[name])), { isEditing })).toBe(mode)
})
