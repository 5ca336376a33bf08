import type { BuiltinThemeId } from './builtinThemes'
import { normalizeThemeSpec, themeVariables, type ThemeSpec } from './themeFormat'

export interface ThemeAsset {
  fileId: string
  /** Often a signed URL, which is different after each request. Use `fileId` to recognise a picture. */
  url: string
}

/** A theme of the user's library that is applied. */
export interface CustomTheme {
  id: string
  userId: string
  spec: ThemeSpec
  assets: ThemeAsset[]
  name: string
  description?: string
  /** A warning from the server. */
  warning?: string
  /** "generating" while the background is still being made. */
  imageStatus?: string
}

/** The CSS variables that the last call has set, and the next call has to remove. */
let appliedVariables: string[] = []

/** Applies an appearance to the page. If the custom theme is invalid, the palette is shown. */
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
    // The custom theme is invalid. The palette has already been applied, and stays.
  }
}

/**
 * Sets the colours of a custom theme on the page. Throws if the theme is invalid. The script that runs before the first
 * paint uses this function too.
 */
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
