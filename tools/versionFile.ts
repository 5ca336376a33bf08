import { readFileSync } from 'node:fs'
import type { Plugin } from 'vite'

/** "/version.json" tells a running app which version the server has. */
export function versionFile(): Plugin {
  const { version } = JSON.parse(readFileSync('package.json', 'utf8')) as { version: string }
  const source = JSON.stringify({ version })
  return {
    name: 'version-file',
    generateBundle() {
      this.emitFile({ type: 'asset', fileName: 'version.json', source })
    },
    configureServer: (server) =>
      void server.middlewares.use('/version.json', (_, answer) => {
        answer.setHeader('Content-Type', 'application/json')
        answer.end(source)
      }),
  }
}
