import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { gzipSync } from 'node:zlib'
import tailwindcss from '@tailwindcss/vite'
import react from '@vitejs/plugin-react'
import { build } from 'vite'

/** Builds a page of this folder and serves it until `stop`. */
export async function servePage(name: string) {
  const { output } = (await build({
    root: `bench/${name}`,
    configFile: false,
    logLevel: 'error',
    plugins: [react({ compiler: true }), tailwindcss()],
    resolve: { tsconfigPaths: true },
    build: { write: false },
  })) as { output: { fileName: string; code?: string; source?: string | Uint8Array }[] }
  const files = new Map(output.map((file) => [`/${file.fileName}`, gzipSync(file.code ?? file.source ?? '')]))
  const types: Record<string, string> = { js: 'text/javascript', css: 'text/css', html: 'text/html' }
  const server = createServer(({ url = '/' }, answer) => {
    const file = url === '/' ? '/index.html' : url
    const type = types[file.split('.').pop()!] ?? 'application/octet-stream'
    answer.writeHead(files.has(file) ? 200 : 404, { 'Content-Type': type, 'Content-Encoding': 'gzip' })
    answer.end(files.get(file) ?? gzipSync(''))
  }).listen(0, '127.0.0.1')
  await new Promise((resolve) => server.once('listening', resolve))
  return { url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`, stop: () => server.close() }
}
