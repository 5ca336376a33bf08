import { matchSourceNoteIds, unmarkSentenceHeadings } from './sourceNotes'

test.each([
  ['marks and blanks make no difference', '**傍晚** 的<u>风</u>很大', ['傍晚的风', '`很` 大'], ['1', '2', '3']],
  ['an anchor of marks alone matches nothing', '傍晚的风', ['# ** '], []],
  ['an empty paragraph matches nothing', '**', ['风'], []],
])('%s', (_, paragraph, anchors, ids) => {
  const refs = anchors.map((anchor, at) => ({ anchor, ids: at ? ['2', '3'] : ['1', '2'] }))
  expect(matchSourceNoteIds(paragraph, refs)).toEqual(ids)
})

test('headings that are whole sentences become paragraphs', () => {
  const long = '长'.repeat(21)
  expect(unmarkSentenceHeadings(`## ${long}\n## 海边\n# 风很大。 #\n正文 # 不变`)).toBe(
    `${long}\n## 海边\n风很大。\n正文 # 不变`,
  )
})
