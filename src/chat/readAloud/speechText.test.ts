import { findReadAloudBlockIndex, splitReadAloudBlocks } from './readAloudBlocks'
import { computeChunkStarts, findChunkIndexAtOffset, splitSpeechChunks } from './speechChunks'
import { cleanTextForSpeech, collapseWhitespace, hasSpeakableText, truncateForSpeech } from './speechText'

test.each([
  ['**周报**写好了，见 [这里](https://a.cn/x) 或 https://a.cn/y', '周报写好了，见 这里 或'],
  ['见[文档][1]。\n\n[1]: https://a.cn/x', '见文档。'],
  ['## 要点\n- ✅ 散步\n- [x] 早睡\n1. 喝水\n> 慢慢来', '要点 散步 早睡 喝水 慢慢来'],
  ['| 日子 | 步数 |\n| :-- | --: |\n| 周一 | 3 |\n\n---\n完', '日子 步数 周一 3 完'],
  ['好[微笑]\n```js\nrun()\n```\n![图](a.png)<tool_calls>\n{"a":1}\n</tool_calls>[[card:todo:1]]', '好🙂'],
  ['```\nrun()\n```\n![图](a.png)', ''],
  [undefined, ''],
])('only the words of %j are spoken', (text, spoken) => {
  expect(cleanTextForSpeech(text)).toBe(spoken)
  expect(hasSpeakableText(text)).toBe(spoken !== '')
})

test('a long text is cut after a sentence, unless too much of it would be lost', () => {
  const text = (end: number) => `${'字'.repeat(end)}。${'字'.repeat(3_500 - end)}`
  expect(truncateForSpeech(text(2_950))).toEqual({ text: `${'字'.repeat(2_950)}。`, truncated: true })
  expect(truncateForSpeech(text(1_500)).text).toHaveLength(3_000)
  expect(truncateForSpeech('短')).toEqual({ text: '短', truncated: false })
})

test('a text is split after sentences, then after clauses, then anywhere', () => {
  const lengths = (text: string) => splitSpeechChunks(text).map(({ length }) => length)
  expect(lengths(`${'长'.repeat(299)}。好。`)).toEqual([120, 120, 62])
  expect(lengths(`${'长'.repeat(70)}，${'长'.repeat(80)}，短。`)).toEqual([71, 83])
  expect(splitSpeechChunks('Hi! You there\n好。')).toEqual(['Hi!You there 好。'])
  expect(splitSpeechChunks(' \n')).toEqual([])
})

test('paragraphs and chunks use the same offsets', () => {
  const text = `一段。\n\n两段  有空格。\n${'三'.repeat(130)}。\n四段。`
  const spoken = collapseWhitespace(text)
  const blocks = splitReadAloudBlocks(text)
  expect(blocks.map(({ key, start }) => [key, spoken.slice(start, start + 2)])).toEqual([
    ['0', '一段'],
    ['1', '两段'],
    ['2', '三三'],
    ['3', '四段'],
  ])
  const starts = computeChunkStarts(spoken, splitSpeechChunks(spoken))
  expect(starts.every((start, index) => !index || start > starts[index - 1]!)).toBe(true)
  expect(computeChunkStarts('好。好。', ['好。', '好。'])).toEqual([0, 2])
  expect([-5, 0, starts[1]!, 9_999].map((offset) => findChunkIndexAtOffset(starts, offset))).toEqual([
    0,
    0,
    1,
    starts.length - 1,
  ])
  expect([-1, 0, blocks[2]!.start - 1, 9_999].map((offset) => findReadAloudBlockIndex(blocks, offset))).toEqual([
    -1, 0, 1, 3,
  ])
})

test('the start of a chunk is exact, although the spaces between its sentences have been removed', () => {
  const spoken = Array.from({ length: 60 }, (_, index) => `第${index}句。`).join(' ')
  const chunks = splitSpeechChunks(spoken)
  const starts = computeChunkStarts(spoken, chunks)
  expect(starts.map((start) => spoken.slice(start, start + 4))).toEqual(chunks.map((chunk) => chunk.slice(0, 4)))
})
