import { gzipSync } from 'node:zlib'
import type { Plugin } from 'vite'

/** Stops the build when the scripts that every visit loads outgrow the budget. */
export const sizeBudget = (kilobytes: number): Plugin => ({
  name: 'size-budget',
  apply: 'build',
  writeBundle(_, bundle) {
    const chunks = Object.values(bundle).filter((file) => file.type === 'chunk')
    const first = new Set(chunks.filter((chunk) => chunk.isEntry))
    for (const { imports } of first)
      chunks.filter((chunk) => imports.includes(chunk.fileName)).forEach((chunk) => first.add(chunk))
    const size = [...first].reduce((sum, { code }) => sum + gzipSync(code).length / 1000, 0)
    this.info(`first bundle: ${size.toFixed(1)} KB gzipped`)
    if (size > kilobytes) this.error(`first bundle: ${size.toFixed(1)} KB gzipped, allowed are ${kilobytes}`)
  },
})
