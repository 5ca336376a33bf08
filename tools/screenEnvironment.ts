import { builtinEnvironments, type Environment } from 'vitest/runtime'

// Database and local server refuse happy-dom's versions of these.
const names = 'AbortController AbortSignal Blob File FormData Headers Request Response fetch'.split(' ')
const own = Object.fromEntries(names.map((name) => [name, Reflect.get(globalThis, name)]))

export default {
  name: 'screen',
  viteEnvironment: 'client',
  async setup(global, options) {
    // Newer versions of Node have an empty one of their own, and the page's would not take its place.
    for (const name of ['localStorage', 'sessionStorage']) Reflect.deleteProperty(global, name)
    const page = await builtinEnvironments['happy-dom'].setup(global, options)
    Object.assign(global, own)
    return page
  },
} satisfies Environment
