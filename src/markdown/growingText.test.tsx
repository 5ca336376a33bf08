import { render } from '@testing-library/react'
import { ChatMarkdown } from '@/chat/cards/ChatMarkdown'
import { LinkPreviewApi } from './links/useLinkTitle'

beforeEach(() => void vi.spyOn(LinkPreviewApi, 'getMetadata').mockResolvedValue({}))

const TEXT = `## 一周 **小结**

他**，真**她，*两篇*，~~“加班”~~，==要紧==，<u>下划</u>，用 \`average(a*b)\` 算，见[日记本](https://a.cn/x_y)和 [文档][1]。
![海](https://a.cn/1.png) 还有 **https://b.cn/long/path**后的话，%%{.sec id=k1}sk-…%% 在

1. **周二**：绕路
2. [x] 不是
- [x] 约体检
- [ ] 买 \`鞋\`

说明：
- 一
- **二**

| 日子 | 心情 |
| :-- | --: |
| **周一** | **平静**<br>有风 |

1. 装：
    - 用 \`npm i\`，见 [\`说明\`](https://a.cn) 和 <https://b.cn/long/path>，据报道[[2]](https://b.cn/c_(d))和[看 \`它\` 吧](https://a.cn)

\`\`\`ts
const a = b ** 2
\`\`\`

**最后**

[1]: https://a.cn/doc`

test('a growing reply never shows a markdown mark that is still incomplete', () => {
  const { container, rerender } = render(<ChatMarkdown content="" isStreaming />)
  const raw: string[] = []
  for (let end = 1; end <= TEXT.length; end++) {
    rerender(<ChatMarkdown content={TEXT.slice(0, end)} isStreaming />)
    const words = container.cloneNode(true) as HTMLElement
    words.querySelectorAll('code').forEach((code) => code.remove())
    const found = /[*_~`=|#<\\]|\]\(|!\[|\[(?!x\] 不|文档|[12]\])|https?:(?!\/\/b\.cn)/.exec(words.textContent ?? '')
    if (found) raw.push(`${JSON.stringify(TEXT.slice(Math.max(0, end - 20), end))} → ${words.textContent?.slice(-30)}`)
    if (container.querySelector('h2')?.textContent?.includes('说明')) raw.push('a list made a heading')
  }
  expect(raw).toEqual([])
})
