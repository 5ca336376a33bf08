import { spawn, type ChildProcess } from 'node:child_process'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

const folder = mkdtempSync(join(tmpdir(), 'server-'))
const running: ChildProcess[] = []
afterEach(() => running.splice(0).forEach((server) => server.kill()))
afterAll(() => rmSync(folder, { recursive: true, force: true, maxRetries: 20 }))

/** Starts a server. Resolves with its output when the output matches `until`, or when the server has exited. */
function start(until: RegExp, env: NodeJS.ProcessEnv = {}): Promise<string> {
  const server = spawn(process.execPath, ['--import', 'tsx', 'server/main.ts'], {
    env: { ...process.env, DATA_FOLDER: folder, ...env },
  })
  running.push(server)
  let printed = ''
  return new Promise((resolve) => {
    server.stdout.on('data', (text: Buffer) => {
      printed += text.toString()
      if (until.test(printed)) resolve(printed)
    })
    server.on('exit', () => resolve(printed))
  })
}

test('a second server on the same folder prints the address of the first and exits', async () => {
  const address = /http:\S+/.exec(await start(/http/, { PORT: '0' }))![0]
  expect(await start(/never/, { PORT: '0' })).toBe(`岚汐记已经在运行：${address}\n`)
  expect((await fetch(`${address}/api/healthz`)).ok).toBe(true)
})

test('no other site may show the app in a frame', async () => {
  const address = /http:\S+/.exec(await start(/http/, { PORT: '0' }))![0]
  expect((await fetch(address)).headers.get('X-Frame-Options')).toBe('SAMEORIGIN')
})

test('with an unusable data folder the server prints one sentence and exits', async () => {
  const file = join(folder, 'file')
  writeFileSync(file, '')
  expect(await start(/never/, { PORT: '0', DATA_FOLDER: file })).toMatch(/^数据文件夹 \S+ 用不了：.+\n$/)
})

test('with an invalid port the server prints one sentence and exits', async () => {
  const printed = await Promise.all(['abc', '70000', '-1'].map((port) => start(/never/, { PORT: port })))
  printed.forEach((line) => expect(line).toMatch(/^端口 \S+ 用不了：.+\n$/))
})

test('when another program uses the chosen port, the server says so and takes no other', async () => {
  const other = createServer().listen(0, '127.0.0.1')
  await new Promise((resolve) => other.once('listening', resolve))
  const { port } = other.address() as { port: number }
  expect(await start(/never/, { PORT: String(port) })).toContain(`端口 ${port} 用不了`)
  other.close()
})
