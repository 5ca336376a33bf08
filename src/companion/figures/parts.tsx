import type { ReactNode } from 'react'

/* Every figure sits on the same 240 x 240 sheet: the head around 120, 98, the neck at 143, the feet at 214.
 * What they share is drawn here, so that all of them come from one hand. */

export const INK = '#251f33'

interface PairProps {
  /** Distance of each from the middle. */
  apart?: number
  y?: number
}

export const Eyes = ({ apart = 23, y = 103 }: PairProps) => (
  <g className="companion-eyes" style={{ transformOrigin: `120px ${y}px` }}>
    {[120 - apart, 120 + apart].map((x) => (
      <g key={x}>
        <ellipse cx={x} cy={y} rx="5.6" ry="7" fill={INK} />
        <circle cx={x + 2} cy={y - 2.6} r="2" fill="#fff" />
      </g>
    ))}
  </g>
)

export const Cheeks = ({ apart = 37, y = 117 }: PairProps) => (
  <g fill="#ef8f93" opacity=".5">
    <ellipse cx={120 - apart} cy={y} rx="8" ry="5" />
    <ellipse cx={120 + apart} cy={y} rx="8" ry="5" />
  </g>
)

export const Smile = ({ y = 115, width = 6, color = INK }: { y?: number; width?: number; color?: string }) => (
  <path
    d={`M${120 - width} ${y}q${width / 2} ${width * 0.75} ${width} 0q${width / 2} ${width * 0.75} ${width} 0`}
    fill="none"
    stroke={color}
    strokeWidth="2.4"
    strokeLinecap="round"
    strokeLinejoin="round"
  />
)

/** The house's star: the same as in its icons. */
export const Star = ({ x, y, size }: { x: number; y: number; size: number }) => (
  <path
    transform={`translate(${x} ${y}) scale(${size / 10})`}
    d="M0-9l2.9 5.6 6.2 1-4.4 4.5 1 6.2L0 5.5l-5.7 2.8 1-6.2-4.4-4.5 6.2-1z"
    fill="var(--velmorine-icon-gold)"
    stroke="var(--velmorine-icon-gold-line)"
    strokeWidth="2.4"
    strokeLinejoin="round"
  />
)

/** The scarf wears the colour of the theme, the clasp is the house's star. */
export const Scarf = () => (
  <g>
    <path d="M138 150l16 30a5 5 0 0 1-3 7l-9 2.5a5 5 0 0 1-6-3.5l-8-32z" fill="var(--velmorine-icon-lavender)" />
    <path d="M138 150l16 30a5 5 0 0 1-3 7l-9 2.5a5 5 0 0 1-6-3.5l-8-32z" opacity=".18" />
    <path
      d="M80 137c22 12 58 12 80 0c5 2 6 12 1 16c-24 13-58 13-82 0c-5-4-4-14 1-16z"
      fill="var(--velmorine-icon-lavender)"
    />
    <Star x={137} y={155} size={9} />
  </g>
)

interface BodyProps {
  fill: string
  belly?: string
  /** Where arms and feet differ from the body. */
  limbs?: string
  feet?: string
  children?: ReactNode
}

/** A round body, sitting, with one arm at rest. What lies on the belly comes as children. */
export const Body = ({ fill, belly, limbs = fill, feet = limbs, children }: BodyProps) => (
  <g>
    <path d="M120 134c32 0 47 26 47 50c0 22-18 32-47 32s-47-10-47-32c0-24 15-50 47-50z" fill={fill} />
    {belly && <ellipse cx="120" cy="187" rx="29" ry="25" fill={belly} />}
    {children}
    <ellipse cx="95" cy="212" rx="18" ry="10.5" fill={feet} />
    <ellipse cx="145" cy="212" rx="18" ry="10.5" fill={feet} />
    <RestingArm color={limbs} />
  </g>
)

const armOf = (color: string) => ({ fill: 'none', stroke: color, strokeWidth: 20, strokeLinecap: 'round' }) as const

export const RestingArm = ({ color }: { color: string }) => <path d="M86 162c-8 6-13 15-14 26" {...armOf(color)} />

/** The other arm. It hangs like the first one and is lifted for a greeting. */
export const WavingArm = ({ color, children }: { color: string; children?: ReactNode }) => (
  <g className="companion-arm" style={{ transformOrigin: '155px 162px' }}>
    <path d="M155 162c8 6 14 16 15 29" {...armOf(color)} />
    {children}
  </g>
)

export const Head = ({ children }: { children: ReactNode }) => (
  <g className="companion-head" style={{ transformOrigin: '120px 146px' }}>
    {children}
  </g>
)
