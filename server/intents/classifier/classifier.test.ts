/*
 * Checks both trained classifiers on whole sentences. The most likely intent has to match, and the
 * title, which is searched with the expected intent, has to contain the given words.
 */
import { classifyIntent } from './classifyIntent.ts'
import { extractTitle } from './extractTitle.ts'

/** None of these sentences is among the training examples. */
test.each([
  ['下周四要交车检报告，周三晚上喊我一声', 'todo', '交车检报告'],
  ['天天晚上九点吼我刷牙', 'recurringReminder', '刷牙'],
  ['往后每天跳绳两百个，你盯着我', 'habit', '跳绳两百个'],
  ['赶在端午前把吉他谱练熟', 'goal', '把吉他谱练熟'],
  ['夜市烤冷面花了十二', 'expense', '烤冷面'],
  ['房客转来下季度押金 3600', 'income', '押金'],
  ['车检报告已经交上去了', 'done', ''],
  ['楼上阿姨拉着我聊了半个钟头，耳朵都起茧了', 'smallTalk', ''],
])('%s is about %s, and names %s', (said, intent, title) => {
  expect(classifyIntent(said)[0]!.name).toBe(intent)
  if (title) expect(extractTitle(said, intent)).toContain(title)
})
