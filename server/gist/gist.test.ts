/*
 * Runs single sentences through the classifier, then looks for the title under the expected gist,
 * so both steps are checked separately.
 */
import { gistOf } from './gistOf.ts'
import { titleIn } from './titleIn.ts'

/** None of these sentences is among the training examples. */
test.each([
  ['下周四要交车检报告，周三晚上喊我一声', 'todo', '交车检报告'],
  ['天天晚上九点吼我刷牙', 'repeat', '刷牙'],
  ['往后每天跳绳两百个，你盯着我', 'habit', '跳绳两百个'],
  ['赶在端午前把吉他谱练熟', 'goal', '把吉他谱练熟'],
  ['夜市烤冷面花了十二', 'bill', '烤冷面'],
  ['房客转来下季度押金 3600', 'income', '押金'],
  ['车检报告已经交上去了', 'done', ''],
  ['楼上阿姨拉着我聊了半个钟头，耳朵都起茧了', 'talk', ''],
])('%s is about %s, and names %s', (said, gist, title) => {
  expect(gistOf(said)[0]!.name).toBe(gist)
  // Extra words around the title pass; an empty title skips this check.
  if (title) expect(titleIn(said, gist)).toContain(title)
})
