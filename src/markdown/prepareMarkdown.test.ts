import { parseMarkdown, type Token } from './parseMarkdown'
import { prepareMarkdown } from './prepareMarkdown'

/** Writes links as `<address>`, mentions of pages as `{path}`, secrets as `?secret?`, and emphasis as `*`. */
function draw(tokens: Token[]): string {
  const drawOne = ({ type, content, tag, children }: Token) => {
    if (children) return `${draw(children)}\n`
    if (type === 'code_inline') return `{${content}}`
    if (type === 'secret') return `?${content}?`
    if (type === 'link_open') return '<'
    if (type === 'link_close') return '>'
    if (type === 'hardbreak') return '/'
    return ['strong', 'em', 's', 'mark'].includes(tag) ? '*' : content
  }
  return tokens.map(drawOne).join('')
}

const HEAD = '|a|b|\n|-|-|\n'

test.each([
  ['**官网：https://a.cn/a**', '*官网：<https://a.cn/a>*'],
  ['**https://a.cn**：官网', '*<https://a.cn>*：官网'],
  ['_https://a.cn/a_b_，**看**https://a.cn/c**d', '*<https://a.cn/a_b>*，*看*<https://a.cn/c**d>'],
  ['https://a.cn/a~~b~~/_c_/*d*?==e==', '<https://a.cn/a~~b~~/_c_/*d*?==e==>'],
  ['“https://a.cn/a”', '“<https://a.cn/a>”'],
  [`${HEAD}|https://a.cn|https://b.cn|`, 'a\nb\n<https://a.cn>\n<https://b.cn>'],
  ['**/goals?seg=todos**', '*{/goals?seg=todos}*'],
  ['(/goals?seg=todos), 「/goals?seg=todos」', '({/goals?seg=todos}), 「{/goals?seg=todos}」'],
  ['/goals?seg=todos,看看', '{/goals?seg=todos},看看'],
  ['**密码：abc123456**', '*?密码：abc123456?*'],
  ['**密码**：abc123456', '*密码*：?abc123456?'],
  ['账号：`a`，**密码**：`abc123456`', '账号：{a}，*密码*：?abc123456?'],
  ['密码：`abc123456`，端口 `8080`', '密码：?abc123456?，端口 {8080}'],
  ['**密码：**abc123456', '*密码：*?abc123456?'],
  ['密码：**abc123456**', '密码：*?abc123456?*'],
  ['密码：ab**cd|123', '?密码：ab**cd|123?'],
  [`${HEAD}|pass=abc123|pass=def456|`, 'a\nb\n?pass=abc123?\n?pass=def456?'],
  ['**https://a.cn**密码：abc123456', '*<https://a.cn>*?密码：abc123456?'],
  ['a==b 还是 c==d，这是==重点==内容，==a==b==', 'a==b 还是 c==d，这是*重点*内容，*a==b*'],
  [`${HEAD}|一<br>二<BR />三|四|`, 'a\nb\n一/二/三\n四'],
  ['=== 是严格相等，== 是宽松相等，a === b 和 c === d', '=== 是严格相等，== 是宽松相等，a === b 和 c === d'],
  ['2*3*4，2**3 和 3**2，**2*3**', '2*3*4，2**3 和 3**2，*2*3*'],
  ['138****5678 和 139****1234', '138****5678 和 139****1234'],
  ['```\r\na\r\n```\r\n密码：abc123456', 'a\n?密码：abc123456?'],
  ['按 ` 键\r\n\r\n密码：abc123456，再按 ` 键', '按 ` 键\n?密码：abc123456?，再按 ` 键'],
  ['>_< 好^_^ (*^▽^*) 好^_^ (*^▽^*)', '>_< 好^_^ (*^▽^*) 好^_^ (*^▽^*)'],
  ['~~~好的~~~', '~~~好的~~~'],
  ['据报道[[1]](https://a.cn/x)，[[重磅] 新](https://a.cn/y)', '据报道<[1]>，<[重磅] 新>'],
  ['(https://a.cn/x). https://a.cn/x.', '(<https://a.cn/x>). <https://a.cn/x>.'],
  ['https://a.cn/b_(c) https://a.cn/?d[]=1', '<https://a.cn/b_(c)> <https://a.cn/?d[]=1>'],
  ['(密码：abc123456), 密码：abc(12)', '(?密码：abc123456?), ?密码：abc(12)?'],
  ['甲|乙 密码：Ab|cdefgh', '甲|乙 ?密码：Ab|cdefgh?'],
  ['1. a\n    - 密码：abc123456\n    - https://a.cn\n\n    10086', 'a\n?密码：abc123456?\n<https://a.cn>\n<10086>'],
  ['- a\n\n      curl https://a.cn\n- 按 ` 键\n- `https://a.cn`', 'a\ncurl https://a.cn\n按 ` 键\n{https://a.cn}'],
  ['- ```\n  https://a.cn\n  ```\n  密码：abc123456', 'https://a.cn\n?密码：abc123456?'],
])('markdown marks are told apart from links, paths and secrets: %j', (text, drawn) => {
  const prepared = prepareMarkdown(text, { linkAddresses: true, deepLinks: true })
  expect(draw(parseMarkdown(prepared)).trim()).toBe(drawn)
})
