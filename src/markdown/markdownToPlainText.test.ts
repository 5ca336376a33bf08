import { markdownToPlainText } from './markdownToPlainText'
import { prepareMarkdown } from './prepareMarkdown'
import { withoutSecrets } from './secrets/withoutSecrets'

test.each([
  ['## 标题\n- **一**\n\n\n\n[链接](/a)', '标题\n一\n\n链接'],
  ['算法：\n```ts\nrun(`a`)\n```\n用 `run`', '算法：\n\nrun(`a`)\n\n用 run'],
  ['- [x] 浇花\n- [ ] 写信\n\n| 日子 | 心情 |\n| :-- | --: |\n| 周一 | 平静 |', '浇花\n写信\n\n日子，心情\n周一，平静'],
  ['先看图\n```mermaid\ngraph LR\n  a --> b\n```\n再说', '先看图\n\n再说'],
  ['| 一<br>二 | 三 |\n用 `<br>`', '一\n二，三\n用 <br>'],
  ['<u>江边</u>的==晚风==，`<u>`，a==b 还是 c==d', '江边的晚风，<u>，a==b 还是 c==d'],
  [
    '`MAX_RETRY` 和 user_name_field，2 * 3 * 4，2*3*4，`**a` 与 `**b`',
    'MAX_RETRY 和 user_name_field，2 * 3 * 4，2*3*4，**a 与 **b',
  ],
  ['138****5678 和 139****1234，^_^ 好 ^_^', '138****5678 和 139****1234，^_^ 好 ^_^'],
  ['[![海](https://a.cn/b_(c).png)](https://a.cn) 与 [山](/a)', '海 与 山'],
  ['```\r\n# 注\r\n```\r\n**好**\r\n', '# 注\n\n好'],
  ['```py\n# 注\na_b_c = d[0](e)\n```', '# 注\na_b_c = d[0](e)'],
  [
    '**一**，_二_，*三* *四*，__五__，[[1]](https://a.cn/b_(c))，\\*六\\*，=== 七 ===',
    '一，二，三 四，五，[1]，*六*，=== 七 ===',
  ],
])('markdown becomes plain text: %j', (markdown, words) => expect(markdownToPlainText(markdown)).toBe(words))

test.each([' ', '\\[', '[\\]', '<a'])(
  'a text that repeats %j is processed quickly',
  (mark) => {
    const text = `${mark.repeat(200_000)}.`
    expect(markdownToPlainText(text)).toContain('.')
    expect(withoutSecrets(text)).toBe(text)
    expect(prepareMarkdown(text).markdown).toBe(text)
  },
  4000,
)
