import { contrast, normalizeThemeSpec, themeVariables } from './themeFormat'

const spec = {
  version: 2,
  mode: 'dark',
  colors: {
    background: '#111019',
    foreground: '#ECEAF1',
    card: '#1c1924',
    cardForeground: '#eceaf1',
    primary: '#a78bfa',
    primaryForeground: '#111019',
    muted: '#282432',
    mutedForeground: '#adaab7',
    border: '#2d2938',
    accent: '#c4b5fd',
  },
  radius: 12.5,
  glass: true,
  markdown: 'default',
  iconStroke: 1.5,
  iconTile: true,
}
const withColors = (colors: object) => ({ ...spec, colors: { ...spec.colors, ...colors } })
const { version: _version, ...withoutVersion } = spec

test.each([
  ['a field too many', { ...spec, name: '晚潮' }, '主题包含不支持的配置'],
  ['a colour too many', withColors({ extra: '#ffffff' }), '主题包含不支持的配置'],
  ['icons of null', { ...spec, icons: null }, '主题包含不支持的配置'],
  ['an unknown icon', { ...spec, icons: { membership: 'a' } }, '主题包含不支持的配置'],
  ['no version', withoutVersion, '主题版本或模式无效'],
  ['icons in version 1', { ...spec, version: 1, icons: {} }, '主题版本或模式无效'],
  ['two faults: the first', { ...spec, mode: 'dim', glass: 'true' }, '主题版本或模式无效'],
  ['a switch as text', { ...spec, glass: 'true' }, '主题开关无效'],
  ['a radius of 25', { ...spec, radius: 25 }, '主题尺寸超出范围'],
  ['an infinite stroke', { ...spec, iconStroke: Infinity }, '主题尺寸超出范围'],
  ['a short colour', withColors({ accent: '#FFF' }), '主题颜色必须为六位 HEX'],
  ['a bad colour before bad icons', { ...withColors({ card: 'x' }), version: 1, icons: {} }, '主题颜色必须为六位 HEX'],
  ['a path as picture', { ...spec, backgroundFileId: '../a' }, '图片引用无效'],
  ['a long picture id', { ...spec, icons: { diary: 'a'.repeat(101) } }, '图片引用无效'],
])('%s is refused', (_, faulty, message) => {
  expect(() => normalizeThemeSpec(faulty)).toThrow(new Error(message))
})

test('a valid theme stays the same, except for the newest version number', () => {
  const normalized = normalizeThemeSpec({ ...spec, version: 1 })
  expect(normalized).toMatchObject({ version: 2, icons: {}, colors: { foreground: '#eceaf1' } })
  expect(normalizeThemeSpec(normalized)).toEqual(normalized)
})

test('an unreadable text colour becomes black or white', () => {
  const { colors } = normalizeThemeSpec(withColors({ background: '#808080', foreground: '#777777' }))
  expect(colors.foreground).toBe('#000000')
  expect(contrast('#ffffff', '#000000')).toBeCloseTo(21)
})

test('the border of an empty checkbox is visible on its card', () => {
  const soft = themeVariables(withColors({ card: '#fffaf0', border: '#f0e4d0' }))
  expect(contrast(soft['--input']!, '#fffaf0')).toBeGreaterThanOrEqual(1.6)
  expect(soft['--border']).toBe('#f0e4d0')
  expect(themeVariables(withColors({ card: '#ffffff', border: '#888888' }))['--input']).toBe('#888888')
})

test('a theme becomes 38 CSS variables, the colours first', () => {
  const variables = themeVariables(spec)
  expect(Object.keys(variables)).toHaveLength(38)
  expect(Object.keys(variables)[3]).toBe('--card-foreground')
  expect(variables).toMatchObject({
    '--primary-rgb': '167 139 250',
    '--radius': '12.5px',
    '--surface-overlay': '#1c1924ee',
    '--theme-icon-stroke': '1.5',
  })
})
