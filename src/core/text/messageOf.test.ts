import { ApiError } from '@/core/http/ApiError'
import { messageOf } from './messageOf'

test.each([
  [new ApiError('这个名字已经有人用了', 409), '这个名字已经有人用了'],
  [new TypeError('Failed to fetch'), '保存失败，请重试'],
  [new TypeError('Load failed'), '保存失败，请重试'],
  [new TypeError('NetworkError when attempting to fetch resource.'), '保存失败，请重试'],
  [new ApiError('HTTP error! status: 502', 502), '保存失败，请重试'],
  ['保存不了', '保存失败，请重试'],
])('users only see Chinese messages, whatever the browser reports: %s', (failure, words) => {
  expect(messageOf(failure, '保存失败，请重试')).toBe(words)
})
