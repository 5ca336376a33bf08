import { TEXT, withoutExternalResources } from './fileKinds.ts'

test('a picture that a model adds to a text becomes a link, and the pictures that were there stay', () => {
  const own = '![图[1]](https://example.com/a_(b).png)'
  expect(withoutExternalResources(`${own} ![](https://example.com/?q=1) ![x][1]`, TEXT, own)).toBe(
    `${own} ! [](https://example.com/?q=1) ! [x][1]`,
  )
})

test('a text full of unfinished pictures does not block the server', () => {
  const start = performance.now()
  withoutExternalResources('![]('.repeat(100_000), TEXT)
  expect(performance.now() - start).toBeLessThan(2000)
})
