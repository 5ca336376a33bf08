import { fitPastedMarkdown, htmlToMarkdown } from './htmlToMarkdown'

test.each([
  [
    'a web page',
    '<style>p{}</style><h2>海边</h2><p>风 <strong>很大</strong>，<a href="https://a.cn/x">看图</a></p><ul><li>帽子</li><li>水<ul><li>两瓶</li></ul></li></ul><script>x</script>',
    '## 海边\n\n风 **很大**，[看图](https://a.cn/x)\n\n- 帽子\n- 水\n  - 两瓶',
  ],
  [
    'a Word document',
    '<p class=MsoNormal><b><span lang=EN-US>今天：</span></b>下雨<o:p></o:p></p><p class=MsoListParagraph><span style="mso-list:Ignore">·<span>&nbsp;&nbsp;</span></span>买伞</p><p class=MsoListParagraph>·&nbsp;回家</p>',
    '**今天：**下雨\n\n- 买伞\n- 回家',
  ],
  [
    'an online document that wraps everything in a `b` of normal weight',
    '<b style="font-weight:normal"><span style="font-weight:700">粗</span><span style="font-weight:400">细</span><br>下一行</b>',
    '**粗**细\n下一行',
  ],
  [
    'a table, whose cells stay apart',
    '<table><thead><tr><th>项目</th><th>元</th><th>天</th></tr></thead><tbody><tr><td>房租</td><td><p>3200</p></td><td>15</td></tr></tbody></table>',
    '项目 元 天\n房租 3200 15',
  ],
  [
    'line breaks that are visible only because of their CSS',
    '<p style="margin: 0px; white-space: pre-wrap;">风大\n浪<b> 高</b></p><p style="white-space-collapse: preserve">回家\n睡觉</p>',
    '风大\n浪 **高**\n\n回家\n睡觉',
  ],
  [
    'notes with a `div` for each line',
    '<div>买菜</div><div><span>做饭</span></div><div><br></div><div>洗碗</div>',
    '买菜\n做饭\n\n洗碗',
  ],
  ['a page with scripts', '<p>好<a href="javascript:alert(1)">的</a><img src="x" onerror="alert(1)"></p>', '好的'],
])('%s', (_, html, markdown) => {
  expect(htmlToMarkdown(html)).toBe(markdown)
})

test.each([
  ['', '## 海边\n\n风大', '## 海边\n\n风大'],
  ['今天去', '## 海边', '海边'],
  ['今天去', '**海边**', '**海边**'],
  ['今天：', '- 帽子\n- 水', '\n\n- 帽子\n- 水'],
  ['- ', '- 帽子\n- 水', '帽子\n- 水'],
])('behind "%s" %j is pasted as %j', (before, markdown, pasted) => {
  expect(fitPastedMarkdown(before, markdown)).toBe(pasted)
})
