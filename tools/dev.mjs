/** The local server and the hot-reloading app side by side; ending one ends both. */
import { spawn } from 'node:child_process'
import { createServer } from 'node:net'

const PORT = await new Promise((resolve) => {
  const probe = createServer().listen(0, '127.0.0.1', () => {
    const { port } = probe.address()
    probe.close(() => resolve(port))
  })
})
const env = {
  // Beside a running `npm start`, whose records stay as they are.
  DATA_FOLDER: 'data/dev',
  ...process.env,
  PORT,
  LOCAL_SERVER: `http://127.0.0.1:${PORT}`,
  BEHIND_VITE: '1',
}
const parts = [
  ['--watch', '--import', 'tsx', 'server/main.ts'],
  // A chat message travels in the address, which Node cuts at 16 KB by default.
  ['--max-http-header-size=1048576', 'node_modules/vite/bin/vite.js'],
].map((args) => spawn(process.execPath, args, { stdio: 'inherit', env }))
const stop = () => parts.forEach((part) => part.kill())
parts.forEach((part) => part.on('exit', stop))
process.on('SIGINT', stop).on('SIGTERM', stop)
