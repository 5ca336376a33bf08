import { mergeKeyResults } from './mergeKeyResults'

const row = (id: string, completed: boolean) => ({ id, text: '每周两次', completed, order: 0 })

test.each([
  ['is on the server and was ticked there since', { before: [], after: [row('s1', false)] }, [row('s1', true)]],
  ['is missing in a stale answer', { before: [row('kr_1', false)], after: [row('kr_1', true)] }, []],
])('a key result that was created on this device stays ticked when it %s', (_, changes, now) => {
  expect(mergeKeyResults(changes, now)).toMatchObject([{ completed: true }])
})

test('a key result that was created on this device and renamed on another one is not duplicated', () => {
  const renamed = { ...row('s1', false), text: '每周三次' }
  expect(mergeKeyResults({ before: [row('kr_1', false)], after: [row('kr_1', true)] }, [renamed])).toEqual([renamed])
})
