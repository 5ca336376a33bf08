import { offerTags, tagForEnter } from './chooseTag'

test.each([
  ['wo', 'Awork', ['Awork', 'work', 'work-out'], undefined],
  ['work', 'work', ['Awork', 'work', 'work-out'], undefined],
  ['WO', 'WO', ['Awork', 'work', 'work-out'], undefined],
  [' 海 ', '海', [], '海'],
  ['#海', '海', [], '海'],
  [' ', undefined, ['Awork', 'work', 'work-out'], undefined],
])('"%s" and Enter gives %s', (query, taken, names, newName) => {
  const all = ['散步', 'Awork', 'work', 'work-out']
  expect(tagForEnter(all, ['散步'], query)).toBe(taken)
  expect(offerTags(all, ['散步'], query)).toEqual({ names, newName })
})
