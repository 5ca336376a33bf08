import { cleanDrawing } from './cleanDrawing'

const draw = (inner: string) => cleanDrawing(`<svg xmlns="http://www.w3.org/2000/svg">${inner}</svg>`)

test('shapes, texts and web links stay; everything that loads files, sends data or runs code is removed', () => {
  const kept = '<g style="fill:url(#a)"><foreignObject><div>早饭<br></div></foreignObject></g>'
  expect(draw(kept)).toContain(kept)
  expect(draw('<a href="https://a.cn"><text>甲</text></a>')).toContain('rel="noopener noreferrer"')
  const hostile = [
    '<foreignObject><form action="//x.cn"><input type="password"><button>登录</button></form></foreignObject>',
    '<foreignObject><div><img src="//x.cn"><iframe src="//x.cn"></iframe></div></foreignObject>',
    '<image href="//x.cn"></image><script>x.cn</script>',
    '<a href="javascript:x.cn"><text>甲</text></a>',
    '<rect onclick="x.cn" style="fill:url(//x.cn)"></rect><style>@import "//x.cn"</style>',
  ]
  for (const part of hostile) expect(draw(part)).not.toMatch(/x\.cn|<form|<input|<button/)
})
