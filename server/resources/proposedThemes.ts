/** A theme that the assistant has made. It stands in their library like any other. */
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

export const createTheme = (world: World, userId: string, name = '潮间带') =>
  world.records.table<Fields>('themes').insert(userId, { name, description: '退潮后的青和沙', spec: TIDAL_FLAT })
