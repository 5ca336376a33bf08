import type { BuiltinThemeId } from './builtinThemes'
import { normalizeThemeSpec, themeVariables, type ThemeSpec } from './themeFormat'

export interface ThemeAsset {
  fileId: string
  /** Often a signed address that changes; the file id stays. */
  url: string
}

/** A theme of the user's library, as it is applied. */
export interface CustomTheme {
  id: string
  userId: string
  spec: ThemeSpec
  assets: ThemeAsset[]
  name: string
  description?: string
  /** A note of the server's. */
  warning?: string
  /** "generating" while the background is still being made. */
  imageStatus?: string
}

/** Names set last time, so that exactly these can be taken away again. */
let appliedVariables: string[] = []

/** Paints an appearance onto the page. A custom theme that fails leaves the palette below it. */
export function applyThemeToDocument(custom: CustomTheme | null, theme: BuiltinThemeId, glass: boolean): void {
  if (typeof document === 'undefined') return
  const root = document.documentElement
  const fromFirstScript = root.dataset.themeKeys?.split(',') ?? []
  for (const name of [...appliedVariables, ...fromFirstScript])
    if (name.startsWith('--')) root.style.removeProperty(name)
  appliedVariables = []
  delete root.dataset.themeKeys
  delete root.dataset.customTheme
  delete root.dataset.themeRevision
  root.style.colorScheme = ''
  root.dataset.theme = theme
  root.dataset.glass = glass ? 'on' : 'off'
  if (!custom) return
  try {
    paintCustomTheme(custom.id, custom.spec)
    appliedVariables = Object.keys(themeVariables(custom.spec))
  } catch {
    // The palette stands already.
  }
}

/** Shared with the page's first script, which paints the stored theme before anything else runs. */
export function paintCustomTheme(id: string, unchecked: unknown): void {
  const spec = normalizeThemeSpec(unchecked)
  const variables = themeVariables(spec)
  const root = document.documentElement
  Object.entries(variables).forEach(([name, value]) => root.style.setProperty(name, value))
  root.dataset.themeKeys = Object.keys(variables).join(',')
  root.dataset.customTheme = id
  root.dataset.themeRevision = id
  root.dataset.theme = spec.mode
  root.dataset.glass = spec.glass ? 'on' : 'off'
  root.style.colorScheme = spec.mode
}
