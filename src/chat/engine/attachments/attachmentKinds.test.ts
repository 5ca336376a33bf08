import { attachmentKind } from './attachmentKinds'

test.each([
  ['main.ts', 'video/mp2t', 'document'],
  ['clip', 'video/mp4', 'video'],
  ['clip.MOV', '', 'video'],
])('%s of the type "%s" is a %s', (name, type, kind) => expect(attachmentKind({ name, type })).toBe(kind))
