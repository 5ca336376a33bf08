/**
 * A short test in Firefox and in WebKit (`npm run browsers`). The test creates a todo, and then leaves the page several
 * times while it is starting: the todo must be shown whenever the user comes back. It also leaves the chat right after
 * a reply, and the next page must be able to write to the database: WebKit freezes a page that was left, together with
 * any lock that it holds on the database.
 */
import { spawn } from 'node:child_process'
import { randomInt } from 'node:crypto'
import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { openFirefox, openWebKit, type Tab } from './tabs.ts'

const DEPARTURES = 10
const REPLIES = 5
const PATIENCE_MS = 20_000

const server = spawn(process.execPath, ['--import', 'tsx', 'server/main.ts'], {
  env: { ...process.env, PORT: '0', TEST_SWITCH: '1', DATA_FOLDER: mkdtempSync(join(tmpdir(), 'browsers-')) },
})
const app = await new Promise<string>((resolve) => {
  server.stdout.on('data', (said) => {
    const address = /http:\S+/.exec(String(said))
    if (address) resolve(address[0])
  })
})

async function waitFor(tab: Tab, expression: string): Promise<void> {
  const end = Date.now() + PATIENCE_MS
  while ((await tab.read(expression).catch(() => '')) !== 'true') {
    if (Date.now() > end) throw new Error(`never true: ${expression}`)
    await new Promise((resolve) => setTimeout(resolve, 50))
  }
}

const shows = (text: string) => `document.body.innerText.includes(${JSON.stringify(text)})`
const press = (name: string) =>
  `[...document.querySelectorAll('button')].some((button) =>
    (button.ariaLabel ?? button.textContent).trim() === ${JSON.stringify(name)} && (button.click(), true))`
const type = (selector: string, text: string) =>
  `(() => {
    const field = document.querySelector('${selector}')
    if (!field) return false
    Object.getOwnPropertyDescriptor(field.constructor.prototype, 'value').set.call(field, ${JSON.stringify(text)})
    return field.dispatchEvent(new Event('input', { bubbles: true }))
  })()`

const ask = (text: string) =>
  `${type('textarea', text)} && [...document.querySelectorAll('[data-testid=chat-send-button]')].some((button) =>
    !button.disabled && (button.click(), true))`
/** Writes to the app's database on the device, without the app's code. */
const WRITE = `(() => {
  indexedDB.open('VelmorineDB').onsuccess = ({ target: { result } }) => {
    const transaction = result.transaction([...result.objectStoreNames], 'readwrite')
    transaction.objectStore('syncMetadata').put({ key: 'browsers', value: 1, updatedAt: new Date() })
    transaction.oncomplete = () => (result.close(), (window.hasWritten = true))
  }
  return true
})()`

async function signIn(tab: Tab): Promise<void> {
  const phone = `137${String(randomInt(1e8)).padStart(8, '0')}`
  const headers = { 'Content-Type': 'application/json' }
  const answer = await fetch(`${app}/api/_test/sign-in`, { method: 'POST', headers, body: JSON.stringify({ phone }) })
  const { token } = (await answer.json()) as { token: string }
  const known = { token, 'velmorine-onboarding-completed': '{"state":{"isCompleted":true},"version":0}' }
  await fetch(`${app}/api/users/me/onboarding-complete`, {
    method: 'POST',
    headers: { Authorization: `Bearer ${token}` },
  })
  await tab.goto(`${app}/icon-192.png`)
  await tab.read(`Object.assign(localStorage, ${JSON.stringify(known)})`)
}

async function travel(tab: Tab): Promise<void> {
  await signIn(tab)
  await tab.goto(`${app}/todos`)
  await waitFor(tab, press('新建待办'))
  await waitFor(tab, type('[role=dialog] [aria-label="标题"], [role=dialog] input', '给外婆打电话'))
  await waitFor(tab, press('创建'))
  await waitFor(tab, `!document.querySelector('[role=dialog]') && ${shows('给外婆打电话')}`)
  for (let departure = 0; departure < DEPARTURES; departure += 1) {
    await tab.goto(`${app}/todos`)
    // Leaves the page while it is still starting, each time a little later.
    await new Promise((resolve) => setTimeout(resolve, departure * 200))
    await tab.read(`location.assign('/icon-192.png')`)
    await waitFor(tab, `location.pathname === '/icon-192.png'`)
    await tab.read(`location.assign('/todos')`)
    await waitFor(tab, shows('给外婆打电话'))
  }
  for (let reply = 0; reply < REPLIES; reply += 1) {
    await tab.goto(`${app}/`)
    await waitFor(tab, ask(`你好，第 ${reply} 次`))
    await waitFor(tab, `document.body.innerText.split('你好呀，我是小汐').length > ${reply + 1}`)
    await new Promise((resolve) => setTimeout(resolve, reply * 100))
    await tab.read(`location.assign('/icon-192.png')`)
    await waitFor(tab, `location.pathname === '/icon-192.png'`)
    await waitFor(tab, WRITE)
    await waitFor(tab, 'window.hasWritten === true')
  }
}

for (const [name, open] of Object.entries({ Firefox: openFirefox, WebKit: openWebKit })) {
  const tab = await open()
  const begin = Date.now()
  try {
    await travel(tab)
    console.log(
      `${name}: the todo is there after ${DEPARTURES} departures, the database free after ${REPLIES} replies, ${Date.now() - begin} ms`,
    )
  } catch (failure) {
    console.error(`${name}: ${String(failure)}`)
    process.exitCode = 1
  }
  tab.close()
}
server.kill()
