import { test } from '@playwright/test'
import { report } from './figures'
import { PlainPage } from './PlainPage'
import { settleIn } from './years'

interface DayWindow extends Window {
  longestTask: number
}
declare const window: DayWindow

test('a day of 500 todos shows its first rows at once, and no tap waits for the others', async ({ baseURL }) => {
  test.slow()
  const person = await settleIn(baseURL!)
  const date = new Date().toLocaleDateString('sv')
  await person.keep(
    'todos',
    Array.from({ length: 500 }, (_, at) => ({
      title: `第 ${at} 件事`,
      date,
      completed: false,
    })),
  )
  await PlainPage.visit(`${baseURL}/settings`, person.begin, async (page) => {
    // The app has started, and has brought the todos and its pages onto the device.
    await page.run(() => new Promise((resolve) => setTimeout(resolve, 20_000)))
    await page.slowDown()
    const shownAfter = await page.run(async () => {
      window.longestTask = 0
      new PerformanceObserver((tasks) => {
        for (const { duration } of tasks.getEntries()) window.longestTask = Math.max(window.longestTask, duration)
      }).observe({ entryTypes: ['longtask'] })
      const start = performance.now()
      // As a link of the app does it.
      history.pushState(null, '', '/goals?seg=todos')
      while (!document.body.textContent?.includes('件事')) await new Promise(requestAnimationFrame)
      return performance.now() - start
    })
    report('500 todos: the first rows', shownAfter, 300)
    await page.run(() => new Promise((resolve) => setTimeout(resolve, 10_000)))
    report('500 todos: the longest wait of a tap', await page.run(() => window.longestTask), 100)
  })
})
