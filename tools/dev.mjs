/** Runs the local server, and the app with hot reload. When one of them ends, so does the other. */
import { spawn } from 'node:child_process'
import { createServer } from 'node:net'

const PORT = await new Promise((resolve) => {
  const probe = createServer().listen(0, '127.0.0.1', () => {
    const { port } = probe.address()
    probe.close(() => resolve(port))
  })
})
const env = {
  // Separate from the data of `npm start`, which may run at the same time.
  DATA_FOLDER: 'data/dev',
  ...process.env,
  PORT,
  LOCAL_SERVER: `http://127.0.0.1:${PORT}`,
  BEHIND_VITE: '1',
  SCENE_WORDS: '1',
}
const parts = [
  ['--watch', '--import', 'tsx', 'server/main.ts'],
  // A chat message is sent in the URL, and Node allows only 16 KB by default.
  ['--max-http-header-size=1048576', 'node_modules/vite/bin/vite.js'],
].map((args) => spawn(process.execPath, args, { stdio: 'inherit', env }))
const stop = () => parts.forEach((part) => part.kill())
parts.forEach((part) => part.on('exit', stop))
process.on('SIGINT', stop).on('SIGTERM', stop)
