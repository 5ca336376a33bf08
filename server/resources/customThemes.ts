/** The user's own themes, including those that 小汐 has made. */
import type { Fields } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'

const TIDAL_FLAT = {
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
  radius: 12,
  glass: false,
  markdown: 'default',
  iconStroke: 1.35,
  iconTile: true,
}

export const themesOf = (world: World) => world.records.table('themes')

/** The ids of the theme's icons and backgrounds. */
export const pictureIdsIn = ({ spec = {} }: Fields): string[] => [
  ...new Set(JSON.stringify(spec).match(/[0-9a-f]{8}-[0-9a-f-]{27}/g)),
]

/** The built-in theme with other colours. */
export const specWith = (colors: typeof TIDAL_FLAT.colors, isDark: boolean) => ({
  ...TIDAL_FLAT,
  mode: isDark ? 'dark' : 'light',
  colors,
})

export const createTheme = (world: World, userId: string, name = '潮间带') =>
  themesOf(world).insert(userId, { name, description: '退潮后的青和沙', spec: TIDAL_FLAT })
