import cascadeLayers from '@csstools/postcss-cascade-layers'
import postcss from 'postcss'
import type { Plugin } from 'vite'

/** Web views older than cascade layers would ignore every layered rule, so each sheet gets a twin without them. */
export const styleTwins = (): Plugin => ({
  name: 'style-twins',
  apply: 'build',
  enforce: 'post',
  async generateBundle(_, bundle) {
    for (const file of Object.values(bundle)) {
      if (file.type !== 'asset' || !file.fileName.endsWith('.css')) continue
      const twin = await postcss([cascadeLayers()]).process(String(file.source), { from: undefined })
      this.emitFile({ type: 'asset', fileName: file.fileName.replace(/css$/, 'unlayered.css'), source: twin.css })
    }
  },
})
