import { ApiError } from './ApiError'
import { outcomeText, UnknownOutcome } from './UnknownOutcome'

test.each([
  ['the server has refused', new ApiError('标题太长', 400), '保存失败，请重试'],
  ['another device has deleted the record', new ApiError('消息不存在', 404), '消息不存在'],
  ['no response has arrived', new UnknownOutcome('可能已经保存'), '可能已经保存'],
])('the message for a failed write if %s', (_when, failure, text) => {
  expect(outcomeText(failure, '保存失败，请重试')).toBe(text)
})
