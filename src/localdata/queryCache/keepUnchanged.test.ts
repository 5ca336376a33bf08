import { keepUnchanged } from './keepUnchanged'

const fog = () => ({ id: 'fog', tags: ['江'], goal: { title: '散步' } })
const rain = () => ({ id: 'rain', tags: [], goal: null })

test('the same response keeps the earlier object, and a changed one keeps its unchanged parts', () => {
  const before = { days: [fog(), rain()], total: 2 }
  expect(keepUnchanged(before, { days: [fog(), rain()], total: 2 })).toBe(before)

  const now = keepUnchanged(before, { days: [rain(), { ...fog(), tags: ['江', '雾'] }], total: 2 })
  expect(now).toEqual({ days: [rain(), { ...fog(), tags: ['江', '雾'] }], total: 2 })
  expect(now.days[0]).toBe(before.days[1])
  expect(now.days[1]).toMatchObject({ goal: expect.toSatisfy((goal) => goal === before.days[0]!.goal) })
})

test.each<[string, unknown, unknown]>([
  ['a removed field', { a: 1, b: undefined }, { a: 1 }],
  ['another field', { a: 1 }, { b: 1 }],
  ['another field without a value', { a: 1 }, { b: undefined }],
  ['an empty list instead of an empty object', {}, []],
  ['a shorter list', ['a', 'b'], ['a']],
  ['another order', [fog(), rain()], [rain(), fog()]],
  ['null', fog(), null],
  ['another file', new Blob(['a']), new Blob(['b'])],
])('%s counts as a change', (_, before, now) => {
  const copy = structuredClone(now)
  expect(keepUnchanged(before, now)).toBe(now)
  expect(now).toStrictEqual(copy)
})
