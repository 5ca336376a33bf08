import { test } from '@playwright/test'
import { report } from './figures'
import { PlainPage } from './PlainPage'
import { createPerson } from './years'

test('a day of 500 todos shows its first rows at once, and no tap waits for the others', async ({ baseURL }) => {
  test.slow()
  const person = await createPerson(baseURL!)
  // The page shows today's todos from the start, so opening them can't be measured. The test opens another day of this
  // week instead.
  const day = new Date()
  day.setDate(day.getDate() + (day.getDay() === 1 ? 1 : -1))
  const date = day.toLocaleDateString('sv')
  await person.keep(
    'todos',
    Array.from({ length: 500 }, (_, at) => ({
      title: `第 ${at} 件事`,
      date,
      completed: false,
    })),
  )
  await PlainPage.visit(`${baseURL}/goals?seg=todos`, person.begin, async (page) => {
    await page.run(async () => {
      while (!document.querySelector('[aria-label*="500 个待办"]')) await new Promise(requestAnimationFrame)
      // Waits until the app has finished its start, which must not be measured.
      await new Promise((resolve) => setTimeout(resolve, 10_000))
    })
    await page.slowDown()
    let shownAfter = Infinity
    const open = async () => {
      shownAfter = await page.run(async () => {
        const start = performance.now()
        document.querySelector<HTMLElement>('[aria-label*="500 个待办"]')!.click()
        while (!document.body.textContent?.includes('件事')) await new Promise(requestAnimationFrame)
        return performance.now() - start
      })
      await page.run(() => new Promise((resolve) => setTimeout(resolve, 10_000)))
    }
    const longest = await page.longestTask(open)
    report('500 todos: the first rows', shownAfter, 300)
    report('500 todos: the longest wait of a tap', longest, 100)
  })
})
