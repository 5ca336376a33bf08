import type { ThemeSpec } from './themeFormat'

/** A dark custom theme, for tests. */
export const testThemeSpec = (fields: Partial<ThemeSpec> = {}): ThemeSpec => ({
  version: 2,
  mode: 'dark',
  colors: {
    background: '#0b1418',
    foreground: '#dfeef2',
    card: '#12212a',
    cardForeground: '#dfeef2',
    primary: '#5fc9c4',
    primaryForeground: '#06201f',
    muted: '#1b303b',
    mutedForeground: '#93b0b8',
    border: '#203844',
    accent: '#f2b880',
  },
  radius: 8,
  glass: false,
  markdown: 'default',
  iconStroke: 1.35,
  iconTile: false,
  ...fields,
})
