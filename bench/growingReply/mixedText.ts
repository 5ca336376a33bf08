/**
 * Repeats one section of Markdown until the text is long enough, then cuts it at exactly `length`,
 * even inside a table or a code block. Each N becomes the section's number, so the sections
 * differ.
 */
const SECTION = `## 第 N 段路

潮水退下去的时候，沙滩上会留下一道一道**很浅的纹路**。走近了看，每一道都不一样；退远了看，又像同一只手画出来的。

- 一盏刚亮的路灯，见[那天的日记](https://example.com/diary/N)
- 一句 \`没头没尾\` 的笑话
- 风里忽然有了*桂花*的味道

| 日子 | 心情 | 步数 |
| :-- | :-: | --: |
| 周一 | 平静 | 4,210 |
| 周二 | 开心 | 9,876 |

\`\`\`ts
const average = (steps: number[]) => steps.reduce((sum, each) => sum + each, 0) / steps.length
export const week = { monday: average([4210, 3054]), title: '第 N 周' }
\`\`\`

所以先别急着给今天打分。把看到的、听到的、吃到的，随手放下几笔，剩下的交给时间去整理。

`

/** What a long reply is made of: paragraphs, lists, links, tables and code. */
export function mixedText(length: number): string {
  let text = ''
  for (let index = 1; text.length < length; index++) text += SECTION.replaceAll('N', String(index))
  return text.slice(0, length)
}
