import { detectCodeLanguage } from './codeLanguages'
import { fileKindFromName, fileKindHint, fileKindStyle, formatPreviewSize, mediaKindOf } from './fileKinds'

test.each([
  ['report.PDF', 'pdf', 'PDF'],
  ['archive.tar.gz', 'unsupported', '文件'],
  ['旧表.xls', 'unsupported', 'Excel'],
  ['没有后缀', 'unsupported', '文件'],
  ['CMakeLists.txt', 'code', '代码'],
  ['说明.txt', 'text', '文本'],
  ['data.json', 'code', '代码'],
  ['聊天记录_2024.zip', 'zip', '微信聊天记录'],
])('%s opens as %s and is called %s', (name, kind, label) => {
  expect([fileKindFromName(name), fileKindStyle(name).label]).toEqual([kind, label])
})

test.each([
  ['src/app.tsx', 'TypeScript'],
  ['a/CMakeLists.txt', 'Makefile'],
  ['nginx.conf', 'Nginx'],
  ['server.conf', 'INI / TOML'],
  ['Dockerfile.dev', 'Dockerfile'],
  ['.env.local', 'INI / TOML'],
  ['.gitignore', '纯文本'],
  ['notes.txt', undefined],
])('%s is written in %s', (name, label) => expect(detectCodeLanguage(name)?.label).toBe(label))

const MIB = 1024 * 1024

test.each([
  ['a.zip', 7 * MIB, '压缩包 · 7.0 MB · 仅支持下载'],
  ['a.zip', 2.5 * MIB, '压缩包 · 2.5 MB'],
  ['a.bin', 5 * MIB, '文件 · 5.0 MB · 可尝试以文本打开'],
  ['a.bin', 0, '文件 · 0 B · 仅支持下载'],
  ['a.apk', 1023, '安装包 · 1023 B · 仅支持下载'],
])('the card of %s tells what a tap does', (name, size, line) => {
  const { label } = fileKindStyle(name)
  expect(`${label} · ${formatPreviewSize(size)}${fileKindHint(fileKindFromName(name), size)}`).toBe(line)
})

test('the MIME type counts more than the name, except for code that browsers report as video', () => {
  expect([mediaKindOf('clip.bin', 'video/mp4'), mediaKindOf('photo.JPG')]).toEqual(['video', 'image'])
  expect(mediaKindOf('main.ts', 'video/mp2t')).toBeUndefined()
})
