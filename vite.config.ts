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
    // These limits leave room for the features that a deployment can turn on (VITE_SKILLS_FEATURE, VITE_SYSTEM_FEATURE).
    sizeBudget({ first: 202, composer: 290 }),
  ],
  resolve: { tsconfigPaths: true },
  server: {
    host: '127.0.0.1',
    // The local server answers these paths. Vite serves the files of the app.
    proxy: { '^/(api|cmaps|sounds|standard_fonts|wasm)/': { target: process.env.LOCAL_SERVER, ws: true } },
  },
  build: {
    target: ['chrome87', 'safari14'],
    // For each page that loads later, the first script lists the files that load with it. The page's own file is left
    // out of its list: it is requested at the same moment anyway.
    modulePreload: { resolveDependencies: (page, files) => files.filter((file) => file !== page) },
    // One style sheet for the whole app. With several, each one that loads later makes the browser recalculate the styles
    // of the whole page, which takes 80 ms in a long chat.
    cssCodeSplit: false,
    // The document viewers are large, but load only when a document is opened. `sizeBudget` limits the first files.
    chunkSizeWarningLimit: 2000,
    rolldownOptions: { checks: { eval: false } }, // the debug console uses eval
  },
  test: {
    setupFiles: ['fake-indexeddb/auto', './tools/testSetup.ts'],
    testTimeout: 60_000,
    hookTimeout: 60_000,
    execArgv: ['--disable-warning=ExperimentalWarning'], // newer Node versions warn about their own localStorage
    silent: 'passed-only', // hides the logs of passed tests, many of which cause errors on purpose
    globals: true, // Testing Library needs a global `afterEach` to clean up after each test
    unstubGlobals: true,
    // `setImmediate` isn't faked: fake-indexeddb needs the real one, or every database query would hang.
    fakeTimers: { toFake: ['Date', 'setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] },
    projects: [
      // Processes instead of threads, because a test changes the time zone, which doesn't work in a thread.
      { extends: true, test: { name: 'logic', include: ['{src,server}/**/*.test.ts'], pool: 'forks' } },
      {
        extends: true,
        test: {
          name: 'screens',
          include: ['src/**/*.test.tsx'],
          pool: 'threads',
          environment: './tools/screenEnvironment.ts',
          fakeTimers: { shouldAdvanceTime: true }, // otherwise `findBy…` would wait forever
        },
      },
    ],
  },
})
