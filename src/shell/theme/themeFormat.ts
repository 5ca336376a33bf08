/**
 * The format of a custom theme: its allowed values, and the CSS variables made from it. The script that runs before the
 * first paint contains a copy of this file, so it must import nothing and stay small.
 */

export const THEME_COLOR_KEYS = [
  'background',
  'foreground',
  'card',
  'cardForeground',
  'primary',
  'primaryForeground',
  'muted',
  'mutedForeground',
  'border',
  'accent',
] as const

export const MARKDOWN_THEME_IDS = ['default', 'briefing', 'classic', 'magazine', 'digest'] as const

export const themeIconKeys = [
  'assistant',
  'memory',
  'action',
  'constellation',
  'note',
  'diary',
  'profile',
  'insight',
  'track',
  'todo',
  'task',
  'goal',
  'project',
  'drive',
  'connection',
  'group',
  'skill',
  'system',
  'focus',
  'map',
  'health',
  'workout',
  'calm',
  'theme',
  'notification',
  'privacy',
  'voice',
  'settings',
  'finance',
  'habit',
] as const

export type ThemeColorKey = (typeof THEME_COLOR_KEYS)[number]
export type MarkdownThemeId = (typeof MARKDOWN_THEME_IDS)[number]
export type ThemeIconKey = (typeof themeIconKeys)[number]

export interface ThemeSpec {
  version: 1 | 2
  mode: 'light' | 'dark'
  colors: Record<ThemeColorKey, string>
  radius: number
  glass: boolean
  markdown: MarkdownThemeId
  iconStroke: number
  iconTile: boolean
  /** Ids of drive files that replace brand icons. */
  icons?: Partial<Record<ThemeIconKey, string>>
  backgroundFileId?: string
  decorationFileId?: string
}

const IMAGE_REFERENCE = '^[a-zA-Z0-9_-]{1,100}$'
const HEX_COLOR = '^#[0-9a-fA-F]{6}$'
const imageReference = { type: 'string', pattern: IMAGE_REFERENCE }

const everyKey = <Key extends string, Value>(keys: readonly Key[], value: Value) =>
  Object.fromEntries(keys.map((key) => [key, value])) as Record<Key, Value>

/** The JSON Schema of a theme, for the assistant, which can create themes. */
export const themeSpecSchema = {
  type: 'object',
  additionalProperties: false,
  required: ['version', 'mode', 'colors', 'radius', 'glass', 'markdown', 'iconStroke', 'iconTile'],
  properties: {
    version: { type: 'integer', enum: [1, 2] },
    mode: { type: 'string', enum: ['light', 'dark'] },
    colors: {
      type: 'object',
      additionalProperties: false,
      required: THEME_COLOR_KEYS,
      properties: everyKey(THEME_COLOR_KEYS, { type: 'string', pattern: HEX_COLOR }),
    },
    radius: { type: 'number', minimum: 4, maximum: 24 },
    glass: { type: 'boolean' },
    markdown: { type: 'string', enum: MARKDOWN_THEME_IDS },
    iconStroke: { type: 'number', minimum: 1, maximum: 3 },
    iconTile: { type: 'boolean' },
    icons: {
      type: 'object',
      additionalProperties: false,
      maxProperties: themeIconKeys.length,
      properties: everyKey(themeIconKeys, imageReference),
    },
    backgroundFileId: imageReference,
    decorationFileId: imageReference,
  },
}

type Fields = Record<string, unknown>

function requireKeys(value: unknown, allowed: readonly string[]): asserts value is Fields {
  const known = typeof value === 'object' && value !== null && !Array.isArray(value)
  if (!known || !Object.keys(value).every((key) => allowed.includes(key))) throw new Error('主题包含不支持的配置')
}

function requireThat(holds: boolean, message: string): void {
  if (!holds) throw new Error(message)
}

const isWithin = (value: unknown, min: number, max: number): boolean =>
  typeof value === 'number' && Number.isFinite(value) && value >= min && value <= max

function requireImage(value: unknown): string {
  requireThat(typeof value === 'string' && new RegExp(IMAGE_REFERENCE).test(value), '图片引用无效')
  return value as string
}

/**
 * Validates a theme, replaces unreadable text colours and converts it to the newest version. Throws an error that
 * describes the first fault.
 */
export function normalizeThemeSpec(spec: unknown): ThemeSpec {
  requireKeys(spec, Object.keys(themeSpecSchema.properties))
  const { version, mode, markdown, glass, iconTile, radius, iconStroke, colors, icons } = spec
  requireThat(
    (version === 1 || version === 2) &&
      (mode === 'light' || mode === 'dark') &&
      (MARKDOWN_THEME_IDS as readonly unknown[]).includes(markdown),
    '主题版本或模式无效',
  )
  requireThat(typeof glass === 'boolean' && typeof iconTile === 'boolean', '主题开关无效')
  requireThat(isWithin(radius, 4, 24) && isWithin(iconStroke, 1, 3), '主题尺寸超出范围')
  requireKeys(colors, THEME_COLOR_KEYS)
  if (icons !== undefined) {
    // If both the colours and the icons are wrong, the error has to describe the colours.
    readColors(colors)
    requireThat(version === 2, '主题版本或模式无效')
    requireKeys(icons, themeIconKeys)
    Object.values(icons).forEach(requireImage)
  }
  const normalized: ThemeSpec = {
    version: 2,
    mode: mode as ThemeSpec['mode'],
    colors: readColors(colors),
    radius: radius as number,
    glass: glass as boolean,
    markdown: markdown as MarkdownThemeId,
    iconStroke: iconStroke as number,
    iconTile: iconTile as boolean,
    icons: { ...(icons as ThemeSpec['icons']) },
  }
  for (const key of ['backgroundFileId', 'decorationFileId'] as const)
    if (spec[key] !== undefined) normalized[key] = requireImage(spec[key])
  return normalized
}

function readColors(colors: Fields): ThemeSpec['colors'] {
  const read = {} as ThemeSpec['colors']
  for (const key of THEME_COLOR_KEYS) {
    const value = colors[key]
    requireThat(typeof value === 'string' && new RegExp(HEX_COLOR).test(value), '主题颜色必须为六位 HEX')
    read[key] = (value as string).toLowerCase()
  }
  read.foreground = readableOn(read.background, read.foreground)
  read.cardForeground = readableOn(read.card, read.cardForeground)
  read.primaryForeground = readableOn(read.primary, read.primaryForeground)
  read.mutedForeground = readableOn(read.muted, read.mutedForeground)
  return read
}

/** The text colour if it is readable on this background, otherwise black or white. */
function readableOn(ground: string, text: string): string {
  if (contrast(text, ground) >= 4.5) return text
  return contrast('#000000', ground) > contrast('#ffffff', ground) ? '#000000' : '#ffffff'
}

const channels = (color: string): number[] => [1, 3, 5].map((at) => parseInt(color.slice(at, at + 2), 16))

function luminance(color: string): number {
  const [red, green, blue] = channels(color).map((byte) => {
    const share = byte / 255
    return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4
  })
  return 0.2126 * red! + 0.7152 * green! + 0.0722 * blue!
}

/** The contrast ratio of two colours, from 1 to 21. */
export function contrast(one: string, other: string): number {
  const [dark, light] = [luminance(one), luminance(other)].sort((a, b) => a - b)
  return (light! + 0.05) / (dark! + 0.05)
}

/**
 * The border colour of fields and checkboxes. The theme's border colour is made stronger until it is visible on the
 * card.
 */
function inputBorderColor({ border, card, cardForeground }: ThemeSpec['colors']): string {
  const [from, to] = [channels(border), channels(cardForeground)]
  const mixed = (tenths: number) =>
    `#${from
      .map((byte, at) =>
        Math.round(byte + ((to[at]! - byte) * tenths) / 10)
          .toString(16)
          .padStart(2, '0'),
      )
      .join('')}`
  let tenths = 0
  while (tenths < 10 && contrast(mixed(tenths), card) < 1.6) tenths += 1
  return mixed(tenths)
}

const variableName = (key: string): string => `--${key.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`)}`

/** The CSS variables of a theme, in the order in which they are set on the page. */
export function themeVariables(spec: unknown): Record<string, string> {
  const { colors, radius, glass, iconStroke, iconTile } = normalizeThemeSpec(spec)
  return {
    ...Object.fromEntries(THEME_COLOR_KEYS.map((key) => [variableName(key), colors[key]])),
    '--action': colors.primary,
    '--action-foreground': colors.primaryForeground,
    '--action-hover': colors.primary,
    '--primary-rgb': channels(colors.primary).join(' '),
    '--accent-rgb': channels(colors.accent).join(' '),
    '--gl-surface-1': colors.card,
    '--gl-surface-2': colors.muted,
    '--shadow-color': `${colors.primary}26`,
    '--popover': colors.card,
    '--popover-foreground': colors.cardForeground,
    '--secondary': colors.muted,
    '--secondary-foreground': colors.mutedForeground,
    '--accent-foreground': readableOn(colors.accent, colors.foreground),
    '--input': inputBorderColor(colors),
    '--ring': colors.primary,
    '--radius': `${radius}px`,
    '--surface-content': colors.card,
    '--surface-content-border': colors.border,
    '--surface-content-shadow': 'none',
    '--surface-raised-shadow': '0 4px 16px #00000018',
    '--surface-chrome': colors.card,
    '--surface-chrome-border': colors.border,
    '--surface-overlay': glass ? `${colors.card}ee` : colors.card,
    '--surface-overlay-border': colors.border,
    '--surface-overlay-blur': glass ? 'blur(16px)' : 'none',
    '--surface-overlay-shadow': '0 8px 32px #00000020',
    '--theme-icon-stroke': String(iconStroke),
    '--theme-icon-tile': iconTile ? colors.muted : 'transparent',
  }
}
