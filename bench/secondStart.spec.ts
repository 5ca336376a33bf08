import { expect, test } from '@playwright/test'
import { report } from './figures'
import { addFiveYears, createPerson } from './years'

test('a second start without changes loads almost nothing, however large the account', async ({ context, baseURL }) => {
  test.slow()
  const person = await createPerson(baseURL!)
  await addFiveYears(person)
  await context.addInitScript(person.begin)
  const start = async (): Promise<number> => {
    const page = await context.newPage()
    const session = await context.newCDPSession(page)
    await session.send('Network.enable')
    let bytes = 0
    session.on('Network.loadingFinished', ({ encodedDataLength }) => (bytes += encodedDataLength))
    await page.goto('/')
    // Waits while the app syncs its records and preloads the other pages.
    await page.waitForTimeout(20_000)
    await page.close()
    return bytes / 1_000
  }
  // The first start must load the records. If it didn't, a small second start would prove nothing.
  expect(await start()).toBeGreaterThan(1_000)
  report('second start with five years: fetched', await start(), 50, 'KB')
})
