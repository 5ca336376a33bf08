import { builtinEnvironments, type Environment } from 'vitest/runtime'

// The database and the local server don't accept happy-dom's versions of these, so Node's own are kept.
const names = 'AbortController AbortSignal Blob File FormData Headers Request Response fetch'.split(' ')
const own = Object.fromEntries(names.map((name) => [name, Reflect.get(globalThis, name)]))

export default {
  name: 'screen',
  viteEnvironment: 'client',
  async setup(global, options) {
    // Newer versions of Node have storages of their own, which may not work in tests. happy-dom wouldn't replace them,
    // so they are removed first.
    for (const name of ['localStorage', 'sessionStorage']) Reflect.deleteProperty(global, name)
    const page = await builtinEnvironments['happy-dom'].setup(global, options)
    Object.assign(global, own)
    return page
  },
} satisfies Environment
