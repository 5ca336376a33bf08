/**
 * The colours of stars, as CSS variables. The colour of a type may differ from that of its domain, for example for
 * habits.
 */
export const AMBIENT_COLOR = 'var(--graph-ambient)'

const STAR_DOMAIN_COLORS: Readonly<Record<string, string>> = {
  技术: 'var(--domain-tech)',
  生活: 'var(--domain-life)',
  关系: 'var(--domain-relation)',
  健康: 'var(--domain-health)',
  兴趣: 'var(--domain-interest)',
  思维: 'var(--domain-mind)',
}

export const STAR_TYPE_COLORS: Readonly<Record<string, string>> = {
  person: 'var(--domain-relation)',
  interest: 'var(--domain-interest)',
  item: 'var(--domain-life)',
  place: 'var(--domain-life)',
  event: 'var(--domain-tech)',
  habit: 'var(--domain-mind)',
  skill: 'var(--domain-tech)',
  goal: 'var(--graph-northstar)',
  value: 'var(--domain-mind)',
}

export const starDomainColor = (domain: string): string => STAR_DOMAIN_COLORS[domain] ?? AMBIENT_COLOR
export const starTypeColor = (type: string): string => STAR_TYPE_COLORS[type] ?? AMBIENT_COLOR

/** Makes a colour partly transparent, for glows and tinted backgrounds. */
export const colorMixAlpha = (color: string, percent: number): string =>
  `color-mix(in srgb, ${color} ${percent}%, transparent)`
