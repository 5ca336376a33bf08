// node tools/contrast.mjs [all]   checks the contrast (WCAG 2) of texts and controls in every palette of tokens.css.
// Run it after any change of a colour. It fails if a contrast is too low.
import fs from 'node:fs'

const css = fs.readFileSync(new URL('../src/ui/tokens.css', import.meta.url), 'utf8').replace(/\/\*[\s\S]*?\*\//g, '')
const rules = []
;(function walk(text) {
  for (let at = 0, open; (open = text.indexOf('{', at)) > -1;) {
    let depth = 1,
      end = open + 1
    while (depth) depth += { '{': 1, '}': -1 }[text[end++]] ?? 0
    const head = text.slice(at, open).split(';').pop().trim(),
      body = text.slice(open + 1, end - 1)
    if (head.startsWith('@supports (color')) walk(body)
    else if (!head.startsWith('@')) rules.push([head.split(',').map((s) => s.trim()), body])
    at = end
  }
})(css)

const themes = ['light', 'purple', 'dark', 'graphite', 'amber', 'forest', 'crimson', 'rose']
const matches = (sel, theme) => {
  let rest = sel.replace(/:not\(\[data-(theme|glass)="(\w+)"\]\)/g, (_, a, v) =>
    a === 'theme' && v === theme ? '!' : '',
  )
  rest = rest.replace(':root', '').replace('[data-theme]', '').replace(`[data-theme="${theme}"]`, '')
  return rest === '' ? (sel.match(/:root|\[/g) ?? []).length : 0
}
const tokens = (theme) => {
  const won = {}
  rules.forEach(([sels, body]) => {
    const weight = Math.max(...sels.map((s) => matches(s, theme)))
    if (weight)
      for (const [, name, value] of body.matchAll(/--([\w-]+):\s*([^;]+)/g))
        if (weight >= (won[name]?.[0] ?? 0)) won[name] = [weight, value.trim()]
  })
  return won
}

const read = (t, name) => {
  let v = name.startsWith('#') ? name : t[name][1]
  for (let i = 0; i < 9 && v.includes('var('); i++)
    v = v.replace(/var\(--([\w-]+)(?:,\s*([^()]+))?\)/g, (_, n, d) => t[n]?.[1] ?? d)
  return colour(v)
}
const colour = (v) => {
  if (v === 'transparent') return [0, 0, 0, 0]
  if (v[0] === '#')
    return [1, 3, 5]
      .map((i) => parseInt(v.slice(i, i + 2), 16))
      .concat(v.length > 7 ? parseInt(v.slice(7), 16) / 255 : 1)
  const mix = v.match(/^color-mix\(in srgb, (.+) ([\d.]+)%, (.+)\)$/)
  if (mix) {
    const [a, b, p] = [colour(mix[1]), colour(mix[3]), mix[2] / 100]
    return a.map((x, i) => x * p + b[i] * (1 - p))
  }
  const n = v.match(/[\d.]+/g).map(Number)
  return [n[0], n[1], n[2], n[3] ?? 1]
}
const over = (top, under) => [0, 1, 2].map((i) => top[i] * top[3] + under[i] * (1 - top[3])).concat(1)
const light = (c) =>
  [0.2126, 0.7152, 0.0722].reduce((s, k, i) => {
    const x = c[i] / 255
    return s + k * (x <= 0.04045 ? x / 12.92 : ((x + 0.055) / 1.055) ** 2.4)
  }, 0)

const grounds = ['background', 'card', 'popover'],
  pairs = []
const text = (f, ...on) => on.forEach((g) => pairs.push([4.5, f, g])),
  part = (f, ...on) => on.forEach((g) => pairs.push([3, f, g]))
for (const f of ['foreground', 'muted-foreground']) {
  text(f, ...grounds, 'muted', 'bubble-user', 'bubble-assistant')
  for (const g of grounds) text(f, 'fill ' + g, 'fill-hover ' + g, 'primary-soft ' + g, 'field ' + g, 'thumb ' + g)
  for (const bar of ['glass-chrome', 'glass-overlay']) text(f, bar + ' #ffffff', bar + ' #000000') // over any picture
}
for (const f of ['primary', 'success', 'warning', 'destructive', 'info'])
  text(f, ...grounds, ...grounds.map((g) => `${f}-soft ${g}`))
for (const f of [
  'primary',
  'accent',
  'action',
  'secondary',
  'card',
  'popover',
  'success',
  'warning',
  'destructive',
  'info',
  'badge',
  'bubble-user',
  'bubble-assistant',
])
  text(f + '-foreground', f)
text('action-foreground', 'action-hover')
text('strip-foreground', 'strip-conflict', 'strip-degraded', 'strip-offline')
for (const f of [
  'input',
  'ring',
  'action',
  'badge',
  'graph-northstar',
  'graph-ambient',
  ...['tech', 'life', 'relation', 'health', 'interest', 'mind'].map((d) => 'domain-' + d),
])
  part(f, ...grounds)

// The current tab and the menu of a message are translucent, and any picture may be below them. So their texts are
// checked over white and over black.
for (const picture of ['#ffffff', '#000000']) {
  text('primary', 'glass-chrome ' + picture)
  text('destructive', 'glass-overlay ' + picture)
}

let short = 0
for (const theme of themes) {
  const t = tokens(theme)
  for (const [least, f, on] of pairs) {
    const ground = on
      .split(' ')
      .reverse()
      .reduce((g, n) => (g ? over(read(t, n), g) : read(t, n)), null)
    const [a, b] = [light(over(read(t, f), ground)), light(ground)].sort((x, y) => y - x),
      ratio = (a + 0.05) / (b + 0.05)
    if (ratio < least) short++
    if (ratio < least || process.argv[2] === 'all')
      console.log(theme.padEnd(9), ratio.toFixed(2), ratio < least ? `< ${least}` : '', `${f} on ${on}`)
  }
}
console.log(`${themes.length} palettes × ${pairs.length} pairs, ${short} short`)
process.exit(short ? 1 : 0)
