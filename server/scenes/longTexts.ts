export const markdownText = `# 一周小结

这周你写了 **五篇**日记，比上周多了 *两篇*。最常出现的词是“散步”，~~“加班”~~ 少了很多。

## 三件值得记住的事

1. 周二傍晚绕远路回家，看到了很长的晚霞
2. 给妈妈打了四十分钟电话
   - 她说阳台的茉莉开了
   - 你答应下个月回去
3. 把拖了很久的体检约好了

- [x] 约体检
- [ ] 买一双合脚的跑鞋

> 不必每天都很好，能认出哪一刻好，就够了。

| 日子 | 心情 | 步数 |
| :-- | :-: | --: |
| 周一 | 平静 | 4,210 |
| 周二 | 开心 | 9,876 |
| 周三 | 有点累 | 3,054 |

如果想自己算平均值，可以用 \`average\`：

\`\`\`ts
const average = (steps: number[]) => steps.reduce((sum, each) => sum + each, 0) / steps.length
\`\`\`

\`\`\`mermaid
graph LR
  下班 --> 散步 --> 写两句 --> 早睡
\`\`\`

更多记录在[日记](/notes?seg=diary)里。

---

下周只留一个小目标：**周三早点睡**。`

const PARAGRAPHS = [
  '潮水退下去的时候，沙滩上会留下一道一道很浅的纹路。走近了看，每一道都不一样；退远了看，又像同一只手画出来的。',
  '很多事情也是这样。当时觉得乱糟糟的一天，过几个星期再翻出来，会发现它其实有自己的形状。',
  '所以先别急着给今天打分。把看到的、听到的、吃到的，随手放下几笔，剩下的交给时间去整理。',
  '如果只能记一件事，就记一件让你停下脚步的小事：一盏刚亮的路灯，一句没头没尾的笑话，或者风里忽然有了桂花的味道。',
  '等你哪天觉得走得太慢，再回来读这些，会知道自己已经走了很远。',
]

/** A text of exactly `length` characters, in sections with headings. */
export function longText(length: number): string {
  let text = ''
  for (let index = 0; text.length < length; index++) {
    if (index % PARAGRAPHS.length === 0) text += `## 第 ${index / PARAGRAPHS.length + 1} 段路\n\n`
    text += `${PARAGRAPHS[index % PARAGRAPHS.length]}\n\n`
  }
  return text.slice(0, length)
}
