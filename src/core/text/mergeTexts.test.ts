import { mergeTexts } from './mergeTexts'

const BASE = '第一段。\n第二段。'

test.each([
  [
    'each another paragraph',
    BASE,
    '第一段改了。\n第二段。',
    '第一段。\n第二段也改了。',
    '第一段改了。\n第二段也改了。',
  ],
  ['each a paragraph anew', BASE, '下雨。\n第二段。', '第一段。\n天晴。', '下雨。\n天晴。'],
  ['each another word', '早上去公园散步。', '早上去海边公园散步。', '早上去公园散步了。', '早上去海边公园散步了。'],
  [
    'both the same word',
    '去公园。\n\n回家。',
    '去海边。\n\n回家。',
    '去山上。\n\n回家。',
    '去海边。\n\n去山上。\n\n回家。',
  ],
  ['both a new paragraph', '早上', '早上\n\n中午', '早上\n\n晚上', '早上\n\n中午\n\n晚上'],
  [
    'both a new sentence',
    '早上跑步。',
    '早上跑步。中午吃面。',
    '早上跑步。晚上看书。',
    '早上跑步。中午吃面。晚上看书。',
  ],
  ['both the same, and one went on', '早', '早\n\n中午吃', '早\n\n中午吃面', '早\n\n中午吃面'],
  ['one removed what the other wrote on', BASE, '第二段。', '第一段很长。\n第二段。', '第一段很长。\n第二段。'],
  ['both removed the same', BASE, '第二段。', '第二段。\n第三段。', '第二段。\n第三段。'],
  ['both from an empty page', '', '江边散步。', '回家了', '江边散步。\n\n回家了'],
  ['one while a new line was begun', '早\n午', '早上\n午', '早\n午\n\n', '早上\n午\n\n'],
])('changed: %s', (_, base, theirs, own, merged) => expect(mergeTexts(base, theirs, own)).toBe(merged))

test('no word is lost, whatever two devices write', () => {
  let seed = 7
  const below = (limit: number) => (seed = (seed * 48_271) % 2_147_483_647) % limit
  const write = (text: string, mark: string) => {
    const lines = text.split('\n')
    lines.splice(below(lines.length + 1), below(2), `${mark}${below(100)}`)
    return lines.join('\n')
  }
  for (let round = 0; round < 2_000; round += 1) {
    const base = Array.from({ length: below(6) + 1 }, (_unused, at) => `第${at}行`).join('\n')
    const [theirs, own] = [write(write(base, '甲'), '甲'), write(write(base, '乙'), '乙')]
    const merged = mergeTexts(base, theirs, own)
    const written = `${theirs}${own}`.match(/[甲乙]\d+/g)!
    const lost = written.filter((word) => !merged.includes(word))
    if (lost.length) expect.fail(`${lost.join()} of ${JSON.stringify({ base, theirs, own, merged })}`)
  }
})
