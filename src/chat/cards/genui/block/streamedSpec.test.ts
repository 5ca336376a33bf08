import { createPatchReader } from './createPatchReader'
import { toDrawableSpec } from './toDrawableSpec'

const add = (path: string, value: unknown) => JSON.stringify({ op: 'add', path, value })
const text = (words: string) => ({ type: 'Text', props: { text: words } })

test('a long block is read while it streams, and every line only once', () => {
  const read = createPatchReader()
  let lines = [add('/root', 'list'), add('/elements', { list: { type: 'Stack', props: {}, children: [] } })]
  read(lines)
  const parse = vi.spyOn(JSON, 'parse')
  for (let at = 0; at < 2000; at++) {
    lines = [...lines, add('/elements/list/children/-', `${at}`)]
    read(lines)
    read(lines)
  }
  expect(parse).toHaveBeenCalledTimes(2000)
  expect(read(lines).elements!.list!.children).toHaveLength(2000)
})

test('a block that starts again is read from the beginning, and an invalid line is skipped', () => {
  const read = createPatchReader()
  read([add('/root', 'a'), add('/elements', { a: text('旧') })])
  const again = read([
    add('/root', 'b'),
    '{"op":"test","path":"/root","value":"c"}',
    add('/elements', { b: text('新') }),
  ])
  expect(again).toEqual({ root: 'b', elements: { b: text('新') } })
})

test('elements that would crash the page or contain themselves are left out', () => {
  const box = (...children: unknown[]) => ({ type: 'Stack', props: {}, children: children as string[] })
  const spec = toDrawableSpec({
    root: 'top',
    elements: {
      top: box('self', 'bad', 'line', 'line', 'missing', 'toString', 7),
      self: box('top', 'self', 'line'),
      bad: { type: 'Stack', children: 7 as unknown as string[] },
      line: text('行'),
      odd: null as never,
    },
  })
  const children = (key: string) => spec!.elements[key]!.children
  expect([children('top'), children('self'), children('bad')]).toEqual([['self', 'bad', 'line', 'line'], ['line'], []])
  expect(toDrawableSpec({ root: 'top' })).toBeNull()
})
