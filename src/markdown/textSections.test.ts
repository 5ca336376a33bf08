import { createSectionReader } from './textSections'

const TEXT = Array.from({ length: 60 }, (_, index) =>
  [
    `第 ${index} 段，见[那天][${index % 3}]。`.repeat(5),
    `- 一\n- 二\n\n- 三`,
    '```md\n![码](0.png)\n\n还是代码\n```',
    `![a](${index}.png)\n\n![b](1.png)`,
    `[${index}]: https://a.cn/${index}`,
  ].join('\n\n'),
).join('\n\n')

test('finished sections stay the same while a text grows, and are those of the complete text', () => {
  const read = createSectionReader()
  let finished: string[] = []
  for (let end = 7; end < TEXT.length; end += 7) {
    const texts = read(TEXT.slice(0, end)).sections.map(({ text }) => text)
    expect(texts.slice(0, finished.length)).toEqual(finished)
    finished = texts.slice(0, -1)
  }
  const grown = read(TEXT)
  expect(grown).toEqual(createSectionReader()(TEXT))
  expect(grown.sections.map(({ text }) => text).join('')).toBe(TEXT)
  expect(grown.sections.length).toBeGreaterThan(3)
  for (const { text } of grown.sections.slice(1)) expect(text).not.toMatch(/^!/)
  expect([grown.pictures.length, grown.definitions.length]).toEqual([120, 60])
  expect(read(`${TEXT}。`).pictures).toBe(grown.pictures)
  expect(read('[官网]: https://a.cn').definitions).toEqual([])
  expect(read('另一段').sections).toMatchObject([{ text: '另一段' }])
})
