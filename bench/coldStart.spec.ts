/*
 * Times a cold opening of the chat on a throttled connection and CPU, and adds up the compressed
 * scripts that a start needs. Each round has a fresh browser context, which signs in and gets one
 * reply at full speed before `slowDown` takes effect. It then opens an empty page, a page with
 * idle scripts and the chat under the same limits. The medians of the first two set the budgets
 * for the chat, so the limits follow the speed of the machine. The size test only reads the built
 * files in `dist`.
 */
import { randomBytes } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { gzipSync } from 'node:zlib'
import { expect, test, type BrowserContext, type Page } from '@playwright/test'
import { newPhone, signIn } from '../e2e/signIn'
import { median, report } from './figures'
import { servePage } from './servePage'

/** A slow mobile connection, and a CPU four times slower than this one. */
async function slowDown(context: BrowserContext, page: Page): Promise<void> {
  const session = await context.newCDPSession(page)
  await session.send('Network.enable')
  // Signing in has already loaded the app's scripts. From the HTTP cache they would arrive at
  // once, and the start wouldn't be a cold one.
  await session.send('Network.clearBrowserCache')
  // The latency is in ms and the throughput in bytes per second, hence the division by 8: the
  // download gets about 210 KB per second.
  await session.send('Network.emulateNetworkConditions', {
    offline: false,
    latency: 150,
    downloadThroughput: (1.6 * 1024 * 1024) / 8,
    uploadThroughput: (750 * 1024) / 8,
  })
  await session.send('Emulation.setCPUThrottlingRate', { rate: 4 })
}

/** Returns a script of functions that are never called. `size` is in KB after compression. */
function idleScript(size: number): string {
  // Random names keep gzip from shrinking the repeated lines to almost nothing. A `size` of 290
  // gives 12,084 lines.
  const name = () => `a${randomBytes(4).toString('hex')}`
  const lines: string[] = []
  // Each line has four new names, and takes some 24 bytes after compression.
  for (let at = 0; at < (size * 1_000) / 24; at += 1)
    lines.push(`function ${name()}(one,other){return one.${name()}>other.${name()}?one:other.${name()}(one)}`)
  return lines.join('\n')
}

const FIELD = 'textarea[data-chat-input]'

test('on a slow phone the chat is readable within twice the time of an empty page', async ({ browser, baseURL }) => {
  test.slow()
  const { url, stop } = await servePage('emptyPage')
  // This page loads 350 KB of scripts but does nothing. The app's composer should be ready in nearly the same time.
  const heavy = await servePage('emptyPage', {}, idleScript(290))
  const phone = { viewport: { width: 390, height: 844 }, baseURL }
  const times: { empty: number; heavy: number; chat: number; composer: number }[] = []
  for (let round = 0; round < 3; round += 1) {
    const context = await browser.newContext(phone)
    const page = await context.newPage()
    await signIn(page, '/', newPhone(), { withPicture: true })
    await page.locator(FIELD).fill('你好')
    await page.getByRole('button', { name: '发送消息' }).click()
    // The button has to appear first. Otherwise the check that it is hidden would pass before the
    // reply has started.
    await expect(page.getByRole('button', { name: '停止回复' })).toBeVisible()
    await expect(page.getByRole('button', { name: '停止回复' })).toBeHidden({ timeout: 15_000 })
    await page.waitForTimeout(2_000)
    await slowDown(context, page)
    const open = async (address: string, ...awaited: string[]) => {
      const start = Date.now()
      // Returns as soon as the navigation is committed, so the waits for all selectors begin early
      // and run side by side. Each time counts from before the request.
      await page.goto(address, { waitUntil: 'commit' })
      return Promise.all(
        awaited.map(async (selector) => {
          await page.locator(selector).first().waitFor()
          return Date.now() - start
        }),
      )
    }
    const [empty] = await open(url, '[data-ready]')
    const [weighty] = await open(heavy.url, '[data-ready]')
    const [chat, composer] = await open('/', 'text=你好 >> visible=true', `${FIELD}:enabled`)
    times.push({ empty: empty!, heavy: weighty!, chat: chat!, composer: composer! })
    await context.close()
  }
  stop()
  heavy.stop()
  // Takes the median of each figure separately, so one slow round out of three doesn't decide the
  // result.
  const middle = (of: keyof (typeof times)[number]) => median(times.map((time) => time[of]))
  report('slow phone: the last messages are readable', middle('chat'), 2 * middle('empty'))
  report('slow phone: the composer takes text', middle('composer'), 1.1 * middle('heavy'))
})

test('the scripts that the user has to wait for are small', () => {
  const read = (file: string) => readFileSync(`dist/${file}`, 'utf8')
  const withImports = (...files: string[]) => {
    // A set also visits the items added during the loop, so imports of imports are followed. A
    // file that is imported twice counts once, and circular imports come to an end. Dynamic
    // imports don't match, because the pattern allows no bracket after `import`.
    const all = new Set(files)
    for (const file of all)
      for (const [, name] of read(file).matchAll(/(?:^|[;}])import(?:[^"'()]*from)?["']\.\/([^"']+)["']/g))
        all.add(`assets/${name}`)
    return [...all].reduce((sum, file) => sum + gzipSync(read(file)).length / 1_000, 0)
  }
  // The captured path leaves out the leading slash, so that `read` can append it to `dist/`.
  const first = /<script type="module"[^>]* src="\/([^"]+)"/.exec(read('index.html'))![1]!
  const home = /"\/(assets\/home-[^"]+)"/.exec(read('index.html'))![1]!
  report('first bundle, gzipped', withImports(first), 200, 'KB')
  report('before the composer takes text, gzipped', withImports(first, home), 290, 'KB')
})
