import { themeIconKeys } from '@/shell/theme/themeFormat'
import { matchIconFileName } from './iconFileNames'

test.each([
  ['Memory.png', 'memory'],
  ['memory_icon.PNG', 'memory'],
  ['to-do 图标.webp', 'todo'],
  ['icons/Habit-Icon.jpg', 'habit'],
  ['logo.png', undefined],
  ['.png', undefined],
])('%s is for %s', (filename, key) => {
  expect(matchIconFileName(filename, themeIconKeys)).toBe(key)
})
