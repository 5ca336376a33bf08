/*
 * Draws the whale as SVG pieces that share one coordinate system, with x = 120 as the middle of
 * the head and body. `LyingFigure` combines `back` and `head`, while `LeaningFigure` combines
 * `tail`, `body` and `head` and draws the arms in the `limbs` colour. Because `head` is used in
 * both, moving it changes both poses.
 */
import { Back, Cheeks, Eyes, Head, MovingPart, Smile, type Figure } from './parts'

const SKIN = '#8db4df'
const DARK = '#6f99c9'
const BELLY = '#e6eff8'

/**
 * Without a `hands` colour, the hand of the lying whale falls back to `limbs`. The tail is drawn a
 * second time inside `back`, because the lying figure doesn't use `tail`.
 */
export const whale: Figure = {
  limbs: DARK,
  tail: (
    <path
      d="M150 196c18 4 32-2 38-16c-12-2-18-10-18-20c10 0 18 4 22 11c6-6 14-8 22-6c0 12-6 20-16 22c-2 24-24 36-48 28z"
      fill={DARK}
    />
  ),
  back: (
    <>
      <MovingPart at={[192, 156]}>
        <path
          transform="translate(8 -16)"
          d="M172 158c18 2 26-4 28-14c-10-2-16-9-17-19c10 0 17 4 21 11c5-6 13-9 21-7c0 11-6 18-14 21c-2 14-9 22-20 22h-19z"
          fill={DARK}
        />
      </MovingPart>
      <Back fill={SKIN} />
    </>
  ),
  body: (
    <>
      <path d="M120 134c32 0 48 26 48 50c0 24-18 34-48 34s-48-10-48-34c0-24 16-50 48-50z" fill={SKIN} />
      <path d="M120 150c20 0 30 16 30 34s-10 34-30 34s-30-16-30-34s10-34 30-34z" fill={BELLY} />
      <path d="M108 168v40M120 166v46M132 168v40" stroke="#c9dbec" strokeWidth="3" strokeLinecap="round" />
    </>
  ),
  head: (
    <Head>
      <MovingPart at={[120, 48]}>
        <path
          d="M118 48c0-12-4-18-14-20M122 48c0-12 4-18 14-20"
          fill="none"
          stroke="#b9d6ee"
          strokeWidth="6"
          strokeLinecap="round"
        />
      </MovingPart>
      <path d="M120 44c38 0 60 22 60 54c0 30-24 48-60 48s-60-18-60-48c0-32 22-54 60-54z" fill={SKIN} />
      <path d="M64 111c16 8 35 11 56 11s40-3 56-11c-6 21-27 34-56 34s-50-13-56-34z" fill={BELLY} />
      <Eyes apart={34} y={100} />
      <Cheeks apart={46} y={115} />
      <Smile y={112} width={7} />
    </Head>
  ),
}
