/*
 * Supplies the drawing of the default companion, a child in a hooded cloak. Unlike the animals it
 * has `hands`, so `Arm` draws sleeves in the colour of `limbs` and puts a round hand at the end of
 * each. The cloak also replaces the shared `Body` and `Back` with its own outlines.
 */
import { Cheeks, Eyes, Head, MovingPart, Smile, Star, type Figure } from './parts'

const CLOAK = '#c3b9ef'
/**
 * A darker tone for the wave lines, the sleeves and the inside of the hood.
 */
const FOLD = '#a195d8'
const HAIR = '#5f5587'
/**
 * The face and the hands share this colour.
 */
const SKIN = '#fbe8da'

/** A child in a cloak. Its hood has the shape of a wave and carries a star. */
export const lanxi: Figure = {
  limbs: FOLD,
  hands: SKIN,
  body: (
    <>
      <path
        d="M120 132c32 0 44 32 51 69c2 9-8 13-15 8c-6-4-12-4-18 0s-12 4-18 0-12-4-18 0-12 4-18 0c-7 5-17 1-15-8c7-37 19-69 51-69z"
        fill={CLOAK}
      />
      <path
        d="M92 188c6-6 12-6 18 0s12 6 18 0 12-6 18 0M101 200c4-4 8-4 12 0s8 4 12 0 8-4 12 0"
        fill="none"
        stroke={FOLD}
        strokeWidth="3.5"
        strokeLinecap="round"
      />
    </>
  ),
  back: (
    <>
      <path d="M112 172c2-34 26-56 54-54c26 2 36 24 44 38c4 7 10 9 16 9c2 4 0 7-4 7z" fill={CLOAK} />
      <path
        d="M164 150c6-6 12-6 18 0s12 6 18 0M178 163c4-4 8-4 12 0s8 4 12 0"
        fill="none"
        stroke={FOLD}
        strokeWidth="3.5"
        strokeLinecap="round"
      />
    </>
  ),
  head: (
    <Head>
      <path
        d="M120 151c-34 0-56-23-56-54c0-45 26-79 62-81c24-1 40 12 38 28c-1 8-7 12-14 12c17 8 26 23 26 41c0 31-22 54-56 54z"
        fill={CLOAK}
      />
      <path d="M120 58c27 0 44 18 44 44c0 25-18 41-44 41s-44-16-44-41c0-26 17-44 44-44z" fill={FOLD} />
      <path d="M120 64c24 0 39 16 39 39c0 22-16 36-39 36s-39-14-39-36c0-23 15-39 39-39z" fill={SKIN} />
      <path
        d="M81 108c-3-28 14-46 39-46s42 18 39 46c-3-11-8-19-14-24c-3 6-8 9-14 10c2-4 3-7 3-10c-10 9-25 13-38 12c-7 1-12 5-15 12z"
        fill={HAIR}
      />
      <Eyes apart={19} y={110} />
      <Cheeks apart={28} y={121} />
      <Smile y={121} width={5} />
      <MovingPart at={[152, 52]}>
        <Star x={152} y={52} size={13} />
      </MovingPart>
    </Head>
  ),
}
