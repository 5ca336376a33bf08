/*
 * Supplies the dinosaur's drawing for the sitting and the lying pose. Each tail shares a
 * `MovingPart` with its plates, so they turn as one piece around the point where the tail meets
 * the body.
 */
import { Back, Body, Cheeks, Eyes, Head, INK, MovingPart, Smile, type Figure } from './parts'

const SKIN = '#97c9a5'
const DARK = '#79b08b'
/**
 * Used for the belly and for the muzzle.
 */
const BELLY = '#e6f0d2'
const CREST = '#f0b483'

/**
 * On the head, the crest comes before the skull, which covers the bases of the plates: the middle
 * one ends at y = 52, while the skull starts at 46. The muzzle has to follow the skull, and the
 * nostrils the muzzle. With a width of 9, the smile runs from x = 111 to 129.
 */
export const dinosaur: Figure = {
  limbs: DARK,
  tail: (
    <MovingPart at={[156, 200]}>
      <path d="M150 190c22 10 44 4 52-22c10 24-6 48-34 46z" fill={SKIN} />
      <path d="M188 199l15-2-9 14zM170 205l14 4-12 9z" fill={CREST} />
    </MovingPart>
  ),
  back: (
    <>
      <MovingPart at={[190, 170]}>
        <path d="M182 146c14 6 26 4 34-14c10 20 2 40-26 40h-12z" fill={SKIN} />
        <path d="M142 126l5-17 13 11zM164 121l11-14 6 16zM187 133l15-8-2 17z" fill={CREST} />
      </MovingPart>
      <Back fill={SKIN} foot={DARK} />
    </>
  ),
  body: (
    <Body fill={SKIN} belly={BELLY} feet={DARK}>
      <path d="M100 181h40M98 192h44M103 203h34" stroke="#cfdcb4" strokeWidth="3" strokeLinecap="round" />
    </Body>
  ),
  head: (
    <Head>
      <g fill={CREST}>
        <path d="M84 60c-6-14-2-22 4-26c8 4 14 12 14 22z" />
        <path d="M106 52c-2-16 6-26 14-30c8 4 16 14 14 30z" />
        <path d="M138 56c0-10 6-18 14-22c6 4 10 12 4 26z" />
      </g>
      <path d="M120 46c36 0 56 20 58 50c2 32-24 50-58 50s-60-18-58-50c2-30 22-50 58-50z" fill={SKIN} />
      <path d="M120 108c28 0 44 8 46 14c-8 16-25 24-46 24s-38-8-46-24c2-6 18-14 46-14z" fill={BELLY} />
      <Eyes apart={28} y={98} />
      <Cheeks apart={42} y={112} />
      <g fill={INK}>
        <circle cx="114" cy="113" r="1.8" />
        <circle cx="126" cy="113" r="1.8" />
      </g>
      <Smile y={122} width={9} />
    </Head>
  ),
}
