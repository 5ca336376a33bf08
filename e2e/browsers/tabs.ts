/** A tab of Firefox or WebKit. Playwright can't drive the versions that the system's packages install. */
import { spawn, type ChildProcess } from 'node:child_process'
import { mkdtempSync, writeFileSync } from 'node:fs'
import { createServer, type AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { WebSocket } from 'ws'

export interface Tab {
  goto: (address: string) => Promise<void>
  /** Returns the value of an expression in the page, as text. */
  read: (expression: string) => Promise<string>
  close: () => void
}

const freePort = () =>
  new Promise<number>((resolve) => {
    const probe = createServer().listen(0, '127.0.0.1', () => {
      const { port } = probe.address() as AddressInfo
      probe.close(() => resolve(port))
    })
  })

/** Repeats `ask` until the program that was just started answers. */
async function whenReady<T>(ask: () => Promise<T>): Promise<T> {
  for (let tries = 1; ; tries += 1)
    try {
      return await ask()
    } catch (failure) {
      if (tries > 100) throw failure
      await new Promise((resolve) => setTimeout(resolve, 200))
    }
}

/** Uses WebDriver, where each command is an HTTP request. */
export async function openWebKit(): Promise<Tab> {
  const port = await freePort()
  const driver = run('WebKitWebDriver', [`--port=${port}`])
  const call = async <T>(path: string, body: object): Promise<T> => {
    const answer = await fetch(`http://127.0.0.1:${port}${path}`, { method: 'POST', body: JSON.stringify(body) })
    const { value } = (await answer.json()) as { value: T & { message?: string } }
    if (!answer.ok) throw new Error(value.message)
    return value
  }
  const wanted = { alwaysMatch: { 'webkitgtk:browserOptions': { args: ['--automation'] } } }
  const { sessionId } = await whenReady(() => call<{ sessionId: string }>('/session', { capabilities: wanted }))
  const at = `/session/${sessionId}`
  return {
    goto: (url) => call(`${at}/url`, { url }),
    read: (expression) => call(`${at}/execute/sync`, { script: `return String(${expression})`, args: [] }),
    close: () => stop(driver),
  }
}

/** Uses WebDriver BiDi, where commands and answers go through one WebSocket. */
export async function openFirefox(): Promise<Tab> {
  const port = await freePort()
  const profile = mkdtempSync(join(tmpdir(), 'firefox-'))
  writeFileSync(join(profile, 'user.js'), 'user_pref("datareporting.policy.dataSubmissionEnabled", false);')
  const browser = run('firefox', ['--headless', `--remote-debugging-port=${port}`, '--profile', profile])
  const socket = await whenReady(
    () =>
      new Promise<WebSocket>((resolve, reject) => {
        const begun = new WebSocket(`ws://127.0.0.1:${port}/session`)
        begun.once('open', () => resolve(begun)).once('error', reject)
      }),
  )
  let last = 0
  const call = <T>(method: string, params: object) =>
    new Promise<T>((resolve, reject) => {
      const id = (last += 1)
      const listen = (data: Buffer) => {
        const answer = JSON.parse(String(data)) as { id?: number; result: T; message?: string }
        if (answer.id !== id) return
        socket.off('message', listen)
        if (answer.message) reject(new Error(answer.message))
        else resolve(answer.result)
      }
      socket.on('message', listen)
      socket.send(JSON.stringify({ id, method, params }))
    })
  await call('session.new', { capabilities: {} })
  const { contexts } = await call<{ contexts: { context: string }[] }>('browsingContext.getTree', {})
  const { context } = contexts[0]!
  return {
    goto: (url) => call('browsingContext.navigate', { context, url, wait: 'interactive' }),
    read: async (text) => {
      const expression = `String(${text})`
      const ask = { expression, target: { context }, awaitPromise: true }
      return (await call<{ result?: { value: string } }>('script.evaluate', ask)).result?.value ?? ''
    },
    close: () => stop(browser),
  }
}

/** Starts the program in a process group of its own, so that `stop` also ends the processes that it has started. */
const run = (program: string, args: string[]): ChildProcess =>
  spawn(program, args, { stdio: 'ignore', detached: true }).on('error', () => {
    console.error(`${program} is missing: apt-get install firefox-esr webkit2gtk-driver xvfb`)
    process.exit(1)
  })

const stop = ({ pid }: ChildProcess) => process.kill(-pid!)
