/*
 * Bundles a benchmark page in memory and serves it from a map of URLs to compressed bytes. The map
 * starts with the built files, the HTML that loads them and the extra script. API answers join it
 * when they are requested, so one lookup serves every response. The caller has to call `stop`, or
 * the server keeps listening.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { gzipSync } from 'node:zlib'
import tailwindcss from '@tailwindcss/vite'
import react from '@vitejs/plugin-react'
import { build } from 'vite'

interface BuiltFile {
  fileName: string
  isEntry?: boolean
  code?: string
  source?: string | Uint8Array
}

/**
 * Builds the page in the folder `name` beside this file, and serves it until `stop` is called. `answers` has the
 * response for each API resource. The script `before` loads together with the page's own, and runs before it.
 */
export async function servePage(name: string, answers: Record<string, unknown> = {}, before = '') {
  const { output } = (await build({
    configFile: false,
    logLevel: 'error',
    publicDir: false,
    plugins: [react({ compiler: true }), tailwindcss()],
    resolve: { tsconfigPaths: true },
    build: { write: false, rolldownOptions: { input: `bench/${name}/main.tsx` } },
  })) as { output: BuiltFile[] }
  // Scripts have their text in `code`, other files have theirs in `source`.
  const files = new Map(output.map((file) => [`/${file.fileName}`, gzipSync(file.code ?? file.source ?? '')]))
  const styles = output.filter(({ fileName }) => fileName.endsWith('.css'))
  const script = output.find(({ isEntry }) => isEntry)!
  const page = [
    '<!doctype html><html lang="zh-CN"><link rel="icon" href="data:,">',
    ...styles.map(({ fileName }) => `<link rel="stylesheet" href="/${fileName}">`),
    `<div id="root"></div><script type="module" src="/before.js"></script><script type="module" src="/${script.fileName}"></script>`,
  ]
  files.set('/', gzipSync(page.join('')))
  // Exists even when `before` is empty, because the HTML always asks for it. Module scripts run in
  // document order, so this one precedes the page's own.
  files.set('/before.js', gzipSync(before))

  const types: Record<string, string> = { js: 'text/javascript', css: 'text/css', '/': 'text/html' }
  const server = createServer(({ url = '/' }, answer) => {
    const [, resource] = /^\/api\/(?:.*\/)?([^/?]+)/.exec(url) ?? []
    // The resource is the last part of the path: `/api/v1/diaries?page=1` gives `diaries`. One
    // without an answer gets an empty list, not a 404.
    if (resource) files.set(url, gzipSync(JSON.stringify(answers[resource] ?? [])))
    // The address `/` has no dot, so the split leaves it whole and it finds its own entry in
    // `types`.
    const type = types[url.split('.').pop()!] ?? 'application/octet-stream'
    answer.writeHead(files.has(url) ? 200 : 404, { 'Content-Type': type, 'Content-Encoding': 'gzip' })
    answer.end(files.get(url) ?? gzipSync(''))
  }).listen(0, '127.0.0.1')
  // Port 0 lets the system choose a free port, which is known only once the server listens.
  await new Promise((resolve) => server.once('listening', resolve))
  return { url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`, stop: () => server.close() }
}
