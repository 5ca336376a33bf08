import { markdownToPlainText } from './markdownToPlainText'

test.each([
  ['## 标题\n- **一**\n\n\n\n[链接](/a)', '标题\n一\n\n链接'],
  ['算法：\n```ts\nrun(`a`)\n```\n用 `run`', '算法：\n\nrun(a)\n\n用 run'],
])('only the words are left: %j', (markdown, words) => expect(markdownToPlainText(markdown)).toBe(words))
