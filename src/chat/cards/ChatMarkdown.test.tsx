import { render } from '@testing-library/react'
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
])('%j reads %j, and nothing in it can be tapped by mistake', (content, words) => {
  const { container } = render(<ChatMarkdown content={content} deepLinks />)
  expect([container.textContent, container.querySelector('a')]).toEqual([words, null])
})
