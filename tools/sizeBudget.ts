import { gzipSync } from 'node:zlib'
import type { Plugin, Rolldown } from 'vite'

interface Budgets {
  /** The scripts that every visit loads. */
  first: number
  /** All scripts that load before the composer of the home page accepts text. */
  composer: number
}

const HOME = 'src/home/HomePage.tsx'

/** Stops the build when the scripts of the first page are over their budget, in kilobytes. */
export const sizeBudget = (budgets: Budgets): Plugin => ({
  name: 'size-budget',
  apply: 'build',
  writeBundle(_, bundle) {
    const chunks = Object.values(bundle).filter((file) => file.type === 'chunk')
    const sizeOf = (isBegin: (chunk: Rolldown.OutputChunk) => boolean) => {
      const needed = new Set(chunks.filter(isBegin))
      for (const { imports } of needed)
        chunks.filter((chunk) => imports.includes(chunk.fileName)).forEach((chunk) => needed.add(chunk))
      return [...needed].reduce((sum, { code }) => sum + gzipSync(code).length / 1000, 0)
    }
    const sizes = {
      first: sizeOf(({ isEntry }) => isEntry),
      composer: sizeOf(({ isEntry, moduleIds }) => isEntry || moduleIds.some((id) => id.endsWith(HOME))),
    }
    const said = `${sizes.first.toFixed(1)} KB gzipped at first, ${sizes.composer.toFixed(1)} KB before the composer`
    this.info(said)
    if (sizes.first > budgets.first || sizes.composer > budgets.composer)
      this.error(`${said}; allowed are ${budgets.first} and ${budgets.composer}`)
  },
})
