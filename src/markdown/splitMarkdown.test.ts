import { extractMarkdownImageUrls, parseMarkdownVideoSrc } from '@/markdown/media/mediaAddresses'
import { markdownBlocks, splitDiagramBlocks, splitMarkdownImageRuns } from './splitMarkdown'
import { replaceWechatEmojiCodes } from './wechatEmoji'

const blocksOf = (text: string) => [...markdownBlocks(text)]

test.each([
  ['before\n\n```Mermaid\ngraph TD\n```\n\nafter', ['before', { code: 'graph TD' }, 'after']],
  ['```mermaid\ngraph TD', ['```mermaid\ngraph TD']],
  ['~~~mermaid\nx\n~~~', ['~~~mermaid\nx\n~~~']],
  ['````md\n```mermaid\nx\n```\n````', ['````md\n```mermaid\nx\n```\n````']],
  ['```mermaid\n```', [{ code: '' }]],
])('diagrams of %j', (text, parts) => {
  expect(splitDiagramBlocks(text).map((part) => (part.kind === 'text' ? part.text : { code: part.code }))).toEqual(
    parts,
  )
})

test('pictures with only blank lines between them form one run; a sound or a sentence ends it', () => {
  const segments = splitMarkdownImageRuns('看\n\n![a](1.png)\n\n![b](2.png "岸")\n\n![c](3.mp3)\n![d](4.png)')
  expect(segments.map(({ type, images, content }) => [type, images.length || content.join('\n')])).toEqual([
    ['text', '看'],
    ['images', 2],
    ['text', '![c](3.mp3)'],
    ['images', 1],
  ])
  expect(segments[1]!.images[1]!.src).toBe('2.png')
})

test('pictures in code stay code', () => {
  const code = '```md\n![a](1.png)\n```'
  expect(splitMarkdownImageRuns(code)).toMatchObject([{ type: 'text', content: code.split('\n') }])
})

test('while a text grows, only its last two blocks change: a lone dash may still join the list above it', () => {
  const text =
    '# 标题\n\n一段\n第二行\n\n- 一\n\n- 二\n  \n  续\n\n1. x\n\n```js\na\n\nb\n```\n\n    code\n\n> 引\n\n' +
    '末'.repeat(5)
  expect(blocksOf(text).join('')).toBe(text)
  for (let end = 1; end < text.length; end++) {
    const now = blocksOf(text.slice(0, end))
    const next = blocksOf(text.slice(0, end + 1))
    expect(next.slice(0, Math.max(0, now.length - 2))).toEqual(now.slice(0, -2))
  }
  expect(blocksOf(text)).toContain('```js\na\n\nb\n```\n\n    code\n\n')
})

test('a very long list is cut between its items', () => {
  const blocks = blocksOf('- 一件要做的事情\n'.repeat(1000))
  expect(Math.max(...blocks.map((block) => block.length))).toBeLessThan(1600)
})

test('bracketed names become emoji, except in links, pictures and code', () => {
  expect(replaceWechatEmojiCodes('[微笑] [微笑](a) ![微笑] [没有] `[OK]` [OK]')).toBe(
    '🙂 [微笑](a) ![微笑] [没有] `[OK]` 👌',
  )
})

test('a picture whose address has video fields after # is a video', () => {
  expect(parseMarkdownVideoSrc('a/photo.png#vld=12.4&vlv= f ')).toMatchObject({
    isVideo: true,
    durationSec: 12,
    fileId: 'f',
  })
  expect(parseMarkdownVideoSrc('clip.MP4?x=1').isVideo).toBe(true)
  expect(parseMarkdownVideoSrc('a.png#vld=0').isVideo).toBe(false)
  expect(extractMarkdownImageUrls('![a](1.png) ![](2.mp4) ![](3.mp3)\n```\n![](4.png)\n```\n![](5.png#x)')).toEqual([
    '1.png',
    '5.png',
  ])
})
