import { floatPlace } from './floatPlace'

const header = { left: 0, top: 0, right: 390, bottom: 56 }
const tabs = { left: 0, top: 56, right: 390, bottom: 100 }
const paneHeader = { left: 850, top: 0, right: 1440, bottom: 56 }
const menu = { left: 1380, top: 80, right: 1424, bottom: 124 }

test.each([
  ['a header that ends above it does not move it', 224, [header], 60],
  ['it moves below the tabs', 224, [tabs, header], 108],
  [
    'moved below one box it would cover the next one, and moves again',
    224,
    [menu, { ...menu, left: 300, top: 130, bottom: 150 }, tabs],
    158,
  ],
  ['boxes beside it do not move it', 224, [paneHeader, menu], 60],
  ['in the detail pane it moves below the menu of the record', 1274, [paneHeader, menu], 132],
])('%s', (_, x, keepClear, y) => {
  expect(floatPlace({ x, y: 60 }, { width: 150, height: 62 }, keepClear)).toEqual({ x, y })
})
