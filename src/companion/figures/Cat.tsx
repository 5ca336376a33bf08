/*
 * Draws a sitting cat as one component, painted from back to front: the tail first, then the body,
 * the scarf and the head. Later shapes cover earlier ones, so the order of the elements matters.
 */
import { Body, Cheeks, Eyes, Head, INK, Scarf, Smile, WavingArm } from './parts'

const FUR = '#5a536e'
const DARK = '#4a4460'
const INNER = '#e3a3a8'

/**
 * The ears come before the skull, whose ellipse hides their lower edges. The yellow irises are
 * centred at x = 94 and 146, which is 120 ± 26, so they must change together with `apart` and `y`
 * of `Eyes`.
 */
export const Cat = () => (
  <>
    <path
      d="M80 200c-26 4-40-10-36-30c2-12 14-14 16-5"
      fill="none"
      stroke={DARK}
      strokeWidth="14"
      strokeLinecap="round"
    />
    <Body fill={FUR} limbs={DARK} />
    <WavingArm color={DARK} />
    <Scarf />
    <Head>
      <path d="M66 84c-4-24-2-42 4-50c14 4 28 14 36 24zM174 84c4-24 2-42-4-50c-14 4-28 14-36 24z" fill={FUR} />
      <path d="M74 68c-2-10-1-18 1-23c7 3 14 8 18 13zM166 68c2-10 1-18-1-23c-7 3-14 8-18 13z" fill={INNER} />
      <ellipse cx="120" cy="98" rx="59" ry="48" fill={FUR} />
      <g fill="#f6dc9c">
        <ellipse cx="94" cy="102" rx="11" ry="12" />
        <ellipse cx="146" cy="102" rx="11" ry="12" />
      </g>
      <Eyes apart={26} y={102} />
      <Cheeks apart={41} y={119} />
      <path d="M115 112h10l-5 5z" fill={INNER} stroke={INNER} strokeWidth="2" strokeLinejoin="round" />
      <Smile y={119} color="#f5f1ec" />
      <path
        d="M50 104l14 3M50 118l14-2M190 104l-14 3M190 118l-14-2"
        stroke={INK}
        strokeWidth="2"
        strokeLinecap="round"
        opacity=".6"
      />
    </Head>
  </>
)
