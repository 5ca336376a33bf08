/*
 * Renders whole messages and compares the visible text, the links and the state of the image
 * viewer. The cases cover text that must be masked or must not become a link, and content whose
 * meaning depends on a distant part of the same answer.
 */
import { fireEvent, render } from '@testing-library/react'
import { useImageViewerStore } from '@/core/navigation/imageViewerStore'
import { ChatMarkdown } from './ChatMarkdown'

test.each([
  ['密码：13812345678', '密码：*****'],
  ['%%密码：13812345678%%', '密码：*****'],
  ['```\n密码：13812345678\n```', '密码：*****'],
  ['%%打 13812345678%%', '打 13812345678'],
  ['**注意：**请看 /login', '注意：请看 /login'],
  ['[甲](javascript:alert(1)) [乙](ftp://a.cn) [丙](//a.cn)', '甲 乙 丙'],
  ['<tool_call name="find">好', '好'],
  [`甲 \`\0${'0\0\0'.repeat(240)}\` 乙`, `甲 ${'0'.repeat(240)} 乙`],
])('%j is shown as %j, without a link', (content, words) => {
  // Deep links are switched on, so `/login` stays plain text even where mentions of the app's
  // pages can become links.
  const { container } = render(<ChatMarkdown content={content} deepLinks />)
  expect([container.textContent, container.querySelector('a')]).toEqual([words, null])
})

test('a reference link works, even if its definition is in another part of a long text', () => {
  // The long filler keeps the reference and its definition far apart.
  const answer = `看[文档][1]。\n\n${'长'.repeat(4000)}\n\n结束\n\n[1]: https://a.cn/doc`
  const { container } = render(<ChatMarkdown content={answer} />)
  expect(container.querySelector('a')?.getAttribute('href')).toBe('https://a.cn/doc')
  expect(container.textContent).toMatch(/^看文档。长+结束$/)
})

test('a picture that occurs twice in an answer is shown twice, in the text and in the viewer', () => {
  const answer = '![海](https://a.cn/1.png)\n\n再看\n\n![岸](https://a.cn/2.png)\n\n一次\n\n![海](https://a.cn/1.png)'
  const { getAllByAltText } = render(<ChatMarkdown content={answer} />)
  const pictures = getAllByAltText('海')
  fireEvent.click(pictures[1]!)
  // The viewer counts from 0 over 海, 岸, 海, so the second 海 has index 2, not the 0 of its first
  // occurrence.
  expect([pictures.length, useImageViewerStore.getState().state]).toMatchObject([2, { index: 2 }])
})
