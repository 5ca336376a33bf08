/**
 * Lists the palettes by id and name; `as const` keeps the ids literal, so `PaletteId` is their
 * union.
 */
export const PALETTES = [
  { id: 'purple', name: '烟紫' },
  { id: 'light', name: '浅色' },
  { id: 'dark', name: '暗黑' },
  { id: 'graphite', name: '石墨' },
  { id: 'amber', name: '琥珀' },
  { id: 'forest', name: '森林' },
  { id: 'crimson', name: '赤红' },
  { id: 'rose', name: '马卡龙' },
] as const

export type PaletteId = (typeof PALETTES)[number]['id']
