import { readFileSync } from 'node:fs'
import { request, type IncomingMessage } from 'node:http'
import { createServer } from 'node:https'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { expect, test } from '@playwright/test'
import { setUpVault, signIn, watchConsole } from './signIn'

/** A certificate with its private key. The key is in the repository, so it is for tests only. */
const certificate = readFileSync(join(import.meta.dirname, 'testCertificate.pem'))

/** Starts an https proxy for the server at `target`, which adds the header that the server's README asks for. */
async function startProxy(target: string) {
  const passOn = ({ url, method, headers }: IncomingMessage) =>
    request(new URL(url!, target), { method, headers: { ...headers, 'x-forwarded-proto': 'https' } })
  const proxy = createServer({ key: certificate, cert: certificate, maxHeaderSize: 1 << 20 }, (asked, answer) => {
    const passed = passOn(asked).on('error', () => answer.destroy())
    passed.on('response', (got) => {
      answer.writeHead(got.statusCode!, got.headers)
      got.pipe(answer)
    })
    answer.on('close', () => passed.destroy())
    asked.pipe(passed)
  })
  proxy.on('upgrade', (asked, socket) => {
    const passed = passOn(asked).on('error', () => socket.destroy())
    passed.on('upgrade', ({ rawHeaders }, behind) => {
      const lines = rawHeaders.map((word, at) => word + (at % 2 ? '\r\n' : ': '))
      socket.write(`HTTP/1.1 101 Switching Protocols\r\n${lines.join('')}\r\n`)
      socket.on('error', () => behind.destroy()).pipe(behind)
      behind.on('error', () => socket.destroy()).pipe(socket)
    })
    passed.end()
  })
  await new Promise<void>((resolve) => proxy.listen(0, '127.0.0.1', resolve))
  return proxy
}

test.use({
  ignoreHTTPSErrors: true,
  permissions: ['microphone'],
  launchOptions: async ({ launchOptions }, provide) =>
    provide({ ...launchOptions, args: ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'] }),
  baseURL: async ({ baseURL }, provide) => {
    const proxy = await startProxy(baseURL!)
    await provide(`https://localhost:${(proxy.address() as AddressInfo).port}`)
    proxy.close()
    proxy.closeAllConnections()
  },
})

test('chat, calls and the private space work behind an https proxy @phone', async ({ page }) => {
  const complaints = watchConsole(page)
  const user = await signIn(page)
  await user.put('/auth/password', { newPassword: 'Password1' })
  await page.locator('textarea[data-chat-input]').fill('#legacy')
  await page.getByRole('button', { name: '发送消息' }).click()
  await expect(page.getByText('隐私空间里有三张以前的照片，还没有加密。').last()).toBeVisible()
  await page.getByTestId('chat-attach-button').click()
  await page.getByRole('button', { name: '打电话' }).click()
  // The timer of the call runs only after the server has answered.
  await expect(page.getByText(/^00:\d[1-9]$/).last()).toBeVisible()

  await setUpVault(page)
  await expect(page.getByText('隐私内容已全部加密')).toBeVisible()
  await page
    .getByRole('tabpanel')
    .getByRole('button', { name: /\.png$/ })
    .first()
    .click()
  await expect(page.locator('[role=dialog] img[src^="blob:"]').first()).toBeVisible()
  expect(complaints).toEqual([])
})
