import { build, type Plugin, type Rolldown } from 'vite'

const PLACE = /<!-- script: (\S+) -->/g

/**
 * Inserts small scripts into the HTML page, in place of `<!-- script: src/… -->`. They run before the first paint, and
 * before anything else loads. Each is bundled separately, and can import modules of the app.
 */
export function pageScripts(): Plugin {
  const texts = new Map<string, Promise<string>>()
  let isServing = false

  const textOf = (entry: string): Promise<string> => {
    const text = texts.get(entry) ?? buildScript(entry)
    // The development server builds a script again for each page load, because it may have changed.
    if (!isServing) texts.set(entry, text)
    return text
  }

  return {
    name: 'page-scripts',
    configResolved: ({ command }) => void (isServing = command === 'serve'),
    transformIndexHtml: {
      order: 'pre',
      async handler(html) {
        const entries = [...html.matchAll(PLACE)].map(([, entry]) => entry!)
        const scripts = new Map(await Promise.all(entries.map(async (entry) => [entry, await textOf(entry)] as const)))
        return html.replace(PLACE, (_, entry: string) => `<script>${scripts.get(entry)}</script>`)
      },
    },
  }
}

async function buildScript(entry: string): Promise<string> {
  const [result] = (await build({
    configFile: false,
    logLevel: 'error',
    resolve: { tsconfigPaths: true },
    build: {
      write: false,
      target: ['chrome87', 'safari14'],
      lib: { entry, formats: ['iife'], name: 'page' },
    },
  })) as Rolldown.RolldownOutput[]
  const { code } = result!.output[0]
  return code.trim().replace(/<\/script/g, '<\\/script')
}
