/*
 * Measures how much script time the chat spends on a streamed reply, with a short history and with
 * 500 messages, and what a keystroke costs there. A CDP session reads counters that only grow, so
 * a step is the difference between two readings. `ask` sends the prompt and returns once the reply
 * is running. `scriptSteps` then samples until `isAnswered` finds the stop button gone, and
 * `report` compares the medians with their budgets.
 */
import { expect, test, type Page } from '@playwright/test'
import { signIn } from '../e2e/signIn'
import { median, report } from './figures'

/** The time that scripts take in each interval of 50 ms, until `isOver` returns true. */
async function scriptSteps(page: Page, isOver: () => Promise<boolean>): Promise<number[]> {
  const session = await page.context().newCDPSession(page)
  await session.send('Performance.enable')
  const scriptTime = async () => {
    const { metrics } = await session.send('Performance.getMetrics')
    return metrics.find(({ name }) => name === 'ScriptDuration')!.value * 1_000
  }
  const steps: number[] = []
  let last = await scriptTime()
  // The page is asked whether the reply is over only in every 20th round, about once a second, so
  // that the question itself hardly disturbs the samples. The shortest result thus has 19 steps.
  for (let round = 1; round % 20 || !(await isOver()); round += 1) {
    await page.waitForTimeout(50)
    const now = await scriptTime()
    steps.push(now - last)
    last = now
  }
  return steps
}

async function ask(page: Page, text: string): Promise<void> {
  await page.locator('textarea[data-chat-input]').fill(text)
  await page.getByRole('button', { name: '发送消息' }).click()
  // Without this wait, `isAnswered` could find no stop button before the reply has begun, and the
  // sampling would end too early.
  await page.getByRole('button', { name: '停止回复' }).waitFor()
}

const isAnswered = (page: Page) => async (): Promise<boolean> =>
  (await page.getByRole('button', { name: '停止回复' }).count()) === 0

test('a step of a reply of 20,000 characters takes as long at its end as at its start', async ({ page }) => {
  await signIn(page)
  await ask(page, '#long')
  const steps = await scriptSteps(page, isAnswered(page))
  const tenth = Math.ceil(steps.length / 10)
  // Leaves out the first and the last tenth, where the reply starts and finishes. With 99 steps,
  // `tenth` is 10, so steps 10 to 29 are compared with steps 69 to 88.
  const [first, end] = [median(steps.slice(tenth, 3 * tenth)), median(steps.slice(-3 * tenth, -tenth))]
  report('long reply in the app: a step', median(steps), 8)
  report('long reply in the app: the worst step', Math.max(...steps), 50)
  report('long reply in the app: a step near its end', end, first + 2)
})

test('with 500 messages, neither a keystroke nor a step of the reply is slow', async ({ page }) => {
  await page.route('**/api/ai/chat-history?*', async (route) => {
    // The messages start 24 hours ago and follow each other by a minute, so even the last one, 499
    // minutes later, lies in the past.
    const at = Date.now() - 86_400_000
    const messages = Array.from({ length: 500 }, (_, index) => ({
      id: `old-${index}`,
      role: index % 2 ? 'assistant' : 'user',
      content: `第 ${index} 句：**今天**去了海边，风很大，浪也很大。`.repeat(1 + (index % 5)),
      createdAt: new Date(at + index * 60_000).toISOString(),
    }))
    await route.fulfill({ json: { messages, hasMore: false } })
  })
  await signIn(page)
  await expect(page.locator('[data-message-id]')).toHaveCount(500)
  // Waits until the app has finished its start, which would slow the keystrokes down.
  await page.waitForTimeout(3_000)
  const field = page.locator('textarea[data-chat-input]')
  const session = await page.context().newCDPSession(page)
  await session.send('Performance.enable')
  const taskTime = async () => {
    const { metrics } = await session.send('Performance.getMetrics')
    return metrics.find(({ name }) => name === 'TaskDuration')!.value * 1_000
  }
  await field.focus()
  const before = await taskTime()
  await field.pressSequentially('今天想和你聊聊海边的事情', { delay: 30 })
  const keystroke = (await taskTime()) - before
  await field.fill('')
  await ask(page, '#long 4000')
  const steps = await scriptSteps(page, isAnswered(page))
  // The typed text has 12 characters. The pauses between them don't count, because the counter
  // grows only while a task runs.
  report('over 500 messages: a keystroke', keystroke / 12, 16)
  report('over 500 messages: a step of the reply', median(steps), 8)
})
