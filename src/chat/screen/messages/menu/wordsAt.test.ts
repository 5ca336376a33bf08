import { menuPlace } from './placeMenu'
import { sentenceAt, wordAt } from './wordsAt'

const at = (text: string) => ({ text: text.replace('|', ''), offset: text.indexOf('|') })

test.each([
  ['今天天|气很好，去江边', '今天天气很好'],
  // Both words are equally near: the earlier one is taken.
  ['one | two', 'one'],
  ['one  | two', 'two'],
  ['写完 draft_2| 了', 'draft_2'],
  ['好。|', '好'],
  ['，|。', ''],
])('a double tap selects the word at the caret: %s', (marked, word) => {
  const { text, offset } = at(marked)
  expect(text.slice(...(wordAt(text, offset) ?? [0, 0]))).toBe(word)
})

test.each([
  ['他说“|好。”然后走了', '他说“好。”'],
  ['走了 3.5 公里|。累了', '走了 3.5 公里。'],
  ['先睡。 明天|再说', '明天再说'],
  ['  |', ''],
])('a double click selects the sentence: %s', (marked, sentence) => {
  const { text, offset } = at(marked)
  expect(text.slice(...(sentenceAt(text, offset) ?? [0, 0]))).toBe(sentence)
})

const phone = { width: 375, height: 700 }
test.each([
  ['above the finger', { x: 180, y: 400 }, true, { x: 80, y: 284 }],
  ['at the top under a finger', { x: 5, y: 90 }, true, { x: 8, y: 8 }],
  ['at the right edge', { x: 370, y: 400 }, true, { x: 167, y: 284 }],
  ['below the pointer', { x: 180, y: 30 }, false, { x: 80, y: 50 }],
  ['never below the window', { x: 180, y: 30 }, false, { x: 80, y: 32 }, { width: 375, height: 100 }],
])('the menu is placed %s', (_, { x, y }, isTouch, place, window = phone) => {
  expect(menuPlace({ x, top: y, bottom: y }, { width: 200, height: 60 }, window, isTouch)).toEqual(place)
})
