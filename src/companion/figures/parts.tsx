import { createContext, use, type ReactNode } from 'react'

/*
 * All figures are drawn in the same area of 240 x 240. The middle of the head is at x = 120 and y = 98, the neck at y =
 * 143, and the feet at y = 214. This file has the parts that the figures share.
 */

export const INK = '#251f33'

/** The parts of a companion, from which each pose is put together. */
export interface Figure {
  limbs: string
  hands?: string
  /** The sitting body, without arms. */
  body: ReactNode
  head: ReactNode
  /** Drawn behind the body. */
  tail?: ReactNode
  /** The part of the body that is visible behind the head when the companion lies down. */
  back: ReactNode
}

export interface Face {
  eyes?: 'open' | 'closed' | 'happy' | 'down'
  mouth?: 'smile' | 'laugh' | 'talk'
}

export const FaceContext = createContext<Face>({})

interface PairProps {
  /** The distance of each eye or cheek from the middle. */
  apart?: number
  y?: number
  /** The colour of closed eyes, for companions with dark fur around them. */
  lids?: string
}

export function Eyes({ apart = 23, y = 103, lids = INK }: PairProps) {
  const { eyes = 'open' } = use(FaceContext)
  const line = { fill: 'none', stroke: lids, strokeWidth: 3.2, strokeLinecap: 'round' } as const
  const isDown = eyes === 'down'
  return (
    <g className="companion-eyes" style={{ transformOrigin: `120px ${y}px` }}>
      {[120 - apart, 120 + apart].map((x) => {
        if (eyes === 'closed') return <path key={x} d={`M${x - 7} ${y}q7 6 14 0`} {...line} />
        if (eyes === 'happy') return <path key={x} d={`M${x - 7} ${y + 2}q7-9 14 0`} {...line} />
        return (
          <g key={x}>
            <ellipse cx={x} cy={isDown ? y + 4 : y} rx="5.6" ry={isDown ? 6 : 7} fill={INK} />
            <circle cx={x + 2} cy={isDown ? y + 6 : y - 2.6} r="2" fill="#fff" />
          </g>
        )
      })}
    </g>
  )
}

export const Cheeks = ({ apart = 37, y = 117 }: PairProps) => (
  <g fill="#ef8f93" opacity=".5">
    <ellipse cx={120 - apart} cy={y} rx="8" ry="5" />
    <ellipse cx={120 + apart} cy={y} rx="8" ry="5" />
  </g>
)

/** An open mouth. Renders nothing while the mouth is closed. */
export function OpenMouth({ y }: { y: number }) {
  const { mouth } = use(FaceContext)
  if (mouth === 'talk')
    return (
      <ellipse
        className="companion-mouth"
        style={{ transformOrigin: `120px ${y}px` }}
        cx="120"
        cy={y + 2}
        rx="4"
        ry="4.6"
        fill={INK}
      />
    )
  if (mouth !== 'laugh') return null
  return (
    <g transform={`translate(120 ${y})`}>
      <path d="M-7-1h14c0 6-3 9.500-7 9.500s-7-3.500-7-9.500z" fill={INK} />
      <path d="M-4 6c1-1.500 2.500-2 4-2s3 .500 4 2c-1 1.600-2.400 2.500-4 2.500s-3-.900-4-2.500z" fill="#ef8f93" />
    </g>
  )
}

export function Smile({ y = 115, width = 6, color = INK }: { y?: number; width?: number; color?: string }) {
  const { mouth = 'smile' } = use(FaceContext)
  if (mouth !== 'smile') return <OpenMouth y={y} />
  return (
    <path
      d={`M${120 - width} ${y}q${width / 2} ${width * 0.75} ${width} 0q${width / 2} ${width * 0.75} ${width} 0`}
      fill="none"
      stroke={color}
      strokeWidth="2.4"
      strokeLinecap="round"
      strokeLinejoin="round"
    />
  )
}

/** The star that the app's icons have too. */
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

/** A scarf in the colour of the theme, with a star as its clasp. */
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
  feet?: string
  /** The colour of the outline. Only set for a companion that is as pale as the page. */
  rim?: string
  children?: ReactNode
}

/** A round body, sitting. `children` are drawn on the belly. */
export const Body = ({ fill, belly, feet = fill, rim, children }: BodyProps) => (
  <g>
    <path
      d="M120 134c32 0 47 26 47 50c0 22-18 32-47 32s-47-10-47-32c0-24 15-50 47-50z"
      fill={fill}
      stroke={rim}
      strokeWidth="2"
    />
    {belly && <ellipse cx="120" cy="187" rx="29" ry="25" fill={belly} />}
    {children}
    <ellipse cx="95" cy="212" rx="18" ry="10.5" fill={feet} />
    <ellipse cx="145" cy="212" rx="18" ry="10.5" fill={feet} />
  </g>
)

/** The back of a companion that lies on an edge at y = 168, with the sole of a foot. */
export const Back = ({ fill, foot, rim }: { fill: string; foot?: string; rim?: string }) => (
  <>
    <path d="M112 172c2-34 24-54 50-54c30 0 46 20 46 38c0 10-4 16-10 16z" fill={fill} stroke={rim} strokeWidth="2" />
    {foot && <ellipse cx="194" cy="164" rx="15" ry="8" fill={foot} />}
  </>
)

type Point = readonly [x: number, y: number]

export const Hand = ({ figure, at: [x, y] }: { figure: Figure; at: Point }) => (
  <circle cx={x} cy={y} r={figure.hands ? 8 : 9.5} fill={figure.hands ?? figure.limbs} />
)

/** An arm. If the figure has `hands`, it is a sleeve with a hand at its end; otherwise it ends in a paw. */
export const Arm = ({ figure, d, hand }: { figure: Figure; d: string; hand: Point }) => (
  <>
    <path
      d={figure.hands ? d : `${d}L${hand.join(' ')}`}
      fill="none"
      stroke={figure.limbs}
      strokeWidth="20"
      strokeLinecap="round"
      strokeLinejoin="round"
    />
    {figure.hands && <Hand figure={figure} at={hand} />}
  </>
)

export const Head = ({ children }: { children: ReactNode }) => (
  <g className="companion-head" style={{ transformOrigin: '120px 146px' }}>
    {children}
  </g>
)

/**
 * A part that moves separately, such as an ear, a tail or the fruit on the head. `at` is the point around which it
 * turns.
 */
export const MovingPart = ({ at, children }: { at: Point; children: ReactNode }) => (
  <g className="companion-loose" style={{ transformOrigin: `${at[0]}px ${at[1]}px` }}>
    {children}
  </g>
)
