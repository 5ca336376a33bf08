import cascadeLayers from '@csstools/postcss-cascade-layers'
import postcss, { type Root } from 'postcss'
import type { Plugin } from 'vite'

/** For web views that don't know `dvh`: they get `vh`, which doesn't follow changes of the window's height. */
const plainHeights = (sheet: Root): void => {
  sheet.walkDecls((declaration) => {
    const { value } = declaration
    if (/\ddvh/.test(value)) declaration.cloneBefore({ value: value.replace(/(\d)dvh/g, '$1vh') })
  })
}

/**
 * Web views without support for cascade layers ignore all rules in them, so each style sheet gets a copy without
 * layers.
 */
export const cssForOldBrowsers = (): Plugin => ({
  name: 'css-for-old-browsers',
  apply: 'build',
  enforce: 'post',
  async generateBundle(_, bundle) {
    for (const file of Object.values(bundle)) {
      if (file.type !== 'asset' || !file.fileName.endsWith('.css')) continue
      const sheet = postcss([plainHeights]).process(String(file.source), { from: undefined })
      file.source = sheet.css
      const twin = await postcss([cascadeLayers()]).process(sheet.css, { from: undefined })
      this.emitFile({ type: 'asset', fileName: file.fileName.replace(/css$/, 'unlayered.css'), source: twin.css })
    }
  },
})
