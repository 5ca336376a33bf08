import tailwindcss from '@tailwindcss/vite'
import react from '@vitejs/plugin-react'
import { defineConfig } from 'vitest/config'
import { bundleGroups } from './tools/bundleGroups.ts'
import { cssForOldBrowsers } from './tools/cssForOldBrowsers.ts'
import { pageScripts } from './tools/pageScripts.ts'
import { preloadFirstPage } from './tools/preloadFirstPage.ts'
import { sizeBudget } from './tools/sizeBudget.ts'
import { versionFile } from './tools/versionFile.ts'

export default defineConfig({
  plugins: [
    react({ compiler: true }),
    tailwindcss(),
    bundleGroups(),
    pageScripts(),
    preloadFirstPage(),
    versionFile(),
    cssForOldBrowsers(),
    // With the parts that a deployment may switch on, too.
    sizeBudget({ first: 202, composer: 300 }),
  ],
  resolve: { tsconfigPaths: true },
  server: {
    host: '127.0.0.1',
    // All that the local server answers beside the app's own files.
    proxy: { '^/(api|cmaps|sounds|standard_fonts|wasm)/': { target: process.env.LOCAL_SERVER, ws: true } },
  },
  build: {
    target: ['chrome87', 'safari14'],
    // Styles that come later make the browser work out those of the whole page anew: 80 ms over a long chat.
    cssCodeSplit: false,
    // Readers of documents are large, and load when one is opened; what comes first has its own budget above.
    chunkSizeWarningLimit: 2000,
    rolldownOptions: { checks: { eval: false } }, // in the debug console
  },
  test: {
    setupFiles: ['fake-indexeddb/auto', './tools/testSetup.ts'],
    testTimeout: 60_000,
    hookTimeout: 60_000,
    execArgv: ['--disable-warning=ExperimentalWarning'], // newer versions of Node tell of their own localStorage
    silent: 'passed-only', // many tests make the app log an error
    globals: true, // else Testing Library never cleans up
    unstubGlobals: true,
    // A faked setImmediate hangs every database query.
    fakeTimers: { toFake: ['Date', 'setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] },
    projects: [
      // In processes: one of them changes the time zone, which a thread can't.
      { extends: true, test: { name: 'logic', include: ['{src,server}/**/*.test.ts'], pool: 'forks' } },
      {
        extends: true,
        test: {
          name: 'screens',
          include: ['src/**/*.test.tsx'],
          pool: 'threads',
          environment: './tools/screenEnvironment.ts',
          fakeTimers: { shouldAdvanceTime: true }, // or `findBy…` never ends
        },
      },
    ],
  },
})
