/** Starts an HTTP server that stands in for an external service. It stops when the test ends. */
import { createServer, type RequestListener } from 'node:http'
import type { AddressInfo } from 'node:net'

export async function startTestService(answer: RequestListener) {
  const service = createServer(answer).listen(0, '127.0.0.1')
  await new Promise((resolve) => service.once('listening', resolve))
  const stop = () => service.close().closeAllConnections()
  onTestFinished(stop)
  return { origin: `http://127.0.0.1:${(service.address() as AddressInfo).port}`, stop }
}
