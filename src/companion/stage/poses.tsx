import type { ReactNode } from 'react'
import type { Face } from '../figures/parts'
import { Star } from '../figures/parts'

interface ArmLine {
  d: string
  hand: readonly [x: number, y: number]
}

export interface Pose extends Face {
  /** The angle of the head, in degrees. */
  tilt?: number
  left: ArmLine
  right: ArmLine
  /** What the companion holds, and what is drawn around it. */
  things?: ReactNode
  /** The hands are drawn in front of `things`. */
  isHolding?: boolean
  /** The right hand moves with the pen. */
  isWriting?: boolean
}

const onEdgeLeft: ArmLine = { d: 'M86 162c-9 6-15 14-17 25', hand: [67, 192] }
const onEdgeRight: ArmLine = { d: 'M154 162c9 6 15 14 17 25', hand: [173, 192] }
const atBookLeft: ArmLine = { d: 'M84 162c-8 5-12 10-13 17', hand: [76, 189] }
const atBookRight: ArmLine = { d: 'M156 162c8 5 12 10 13 17', hand: [164, 189] }

const LILAC = 'var(--velmorine-icon-lavender)'
const FOLD = '#a195d8'

const Book = ({ children }: { children: ReactNode }) => (
  <g className="companion-book">
    <path d="M120 176c-12-8-28-9-42-6v26h84v-26c-14-3-30-2-42 6z" fill="#fff8ec" stroke={FOLD} strokeWidth="2.400" />
    <path d="M120 176v20" stroke={FOLD} strokeWidth="3" />
    <path
      d="M87 180c8-1 16 0 24 4M129 184c8-4 16-5 24-4"
      fill="none"
      stroke={FOLD}
      strokeWidth="2.6"
      strokeLinecap="round"
    />
    {children}
  </g>
)

const Page = () => (
  <path
    className="companion-page"
    style={{ transformOrigin: '120px 176px' }}
    d="M120 176c4-12 14-20 26-22c0 8-2 16-4 20c-8-2-16-1-22 2z"
    fill="#fff"
    stroke={FOLD}
    strokeWidth="2"
    strokeLinejoin="round"
  />
)

const Quill = () => (
  <g className="companion-pen" strokeLinecap="round" strokeLinejoin="round">
    <path d="M146 178c-2-20 8-42 34-54c4 24-6 46-28 55z" fill="#fff8ec" stroke={FOLD} strokeWidth="2.400" />
    <path d="M139 189c8-16 18-34 34-54" fill="none" stroke={FOLD} strokeWidth="2.600" />
    <path d="M138 191l4-7" stroke="#251f33" strokeWidth="3.400" />
  </g>
)

/** A sheet of paper with two lines of text. */
const Note = () => (
  <g className="companion-note">
    <rect x="95" y="147" width="50" height="47" rx="5" fill="#fff8ec" stroke={FOLD} strokeWidth="2.400" />
    <path d="M104 161h32M104 170h24" stroke={FOLD} strokeWidth="2.800" strokeLinecap="round" />
  </g>
)

const Warning = () => (
  <g className="companion-sound" strokeLinecap="round">
    <path d="M208 76v22M208 113v.010" stroke="var(--velmorine-icon-gold-line)" strokeWidth="11" />
    <path d="M208 76v22M208 113v.010" stroke="var(--velmorine-icon-gold)" strokeWidth="6" />
  </g>
)

const Sparks = () => (
  <g className="companion-sparks" style={{ transformOrigin: '120px 110px' }}>
    <Star x={34} y={82} size={11} />
    <Star x={206} y={74} size={14} />
    <Star x={58} y={40} size={8} />
    <g fill={LILAC}>
      <circle cx="26" cy="112" r="3.600" />
      <circle cx="196" cy="38" r="3.600" />
      <circle cx="218" cy="106" r="3" />
    </g>
  </g>
)

const Sound = () => (
  <path
    className="companion-sound"
    d="M194 112c5 5 7 11 7 17M205 103c8 8 11 17 11 27"
    fill="none"
    stroke={LILAC}
    strokeWidth="4"
    strokeLinecap="round"
  />
)

const lean: Pose = { tilt: -5, left: onEdgeLeft, right: onEdgeRight }

/** The poses of a companion that leans over the edge. The edge is at y = 196. */
export const POSES = {
  lean,
  listen: { ...lean, tilt: -10, right: { d: 'M154 164c16 2 26-8 25-26', hand: [178, 128] }, things: <Sound /> },
  read: {
    tilt: 4,
    eyes: 'down',
    isHolding: true,
    left: atBookLeft,
    right: atBookRight,
    things: (
      <Book>
        <Page />
      </Book>
    ),
  },
  write: {
    tilt: 6,
    eyes: 'down',
    isHolding: true,
    isWriting: true,
    left: atBookLeft,
    right: { d: 'M156 162c8 4 10 6 8 10', hand: [153, 174] },
    things: (
      <Book>
        <Quill />
      </Book>
    ),
  },
  wave: { ...lean, tilt: 4, mouth: 'laugh', right: { d: 'M154 164c16 0 28-12 31-30', hand: [186, 126] } },
  speak: { ...lean, tilt: -4, mouth: 'talk', left: { d: 'M86 164c-16 2-28-4-35-15', hand: [46, 141] } },
  keep: {
    tilt: 5,
    eyes: 'happy',
    isHolding: true,
    left: { d: 'M85 163c-8 6-9 14-1 19', hand: [96, 181] },
    right: { d: 'M155 163c8 6 9 14 1 19', hand: [144, 181] },
    things: <Note />,
  },
  warn: {
    ...lean,
    tilt: -7,
    mouth: 'talk',
    right: { d: 'M154 164c16 0 27-10 29-26', hand: [184, 130] },
    things: <Warning />,
  },
  point: { ...lean, tilt: -8, left: { d: 'M86 164c-16 4-30 2-42-5', hand: [37, 155] } },
  celebrate: {
    tilt: 4,
    eyes: 'happy',
    mouth: 'laugh',
    left: { d: 'M88 164c-20 2-34-10-38-28', hand: [48, 126] },
    right: { d: 'M152 164c20 2 34-10 38-28', hand: [192, 126] },
    things: <Sparks />,
  },
} satisfies Record<string, Pose>

export type PoseName = keyof typeof POSES
