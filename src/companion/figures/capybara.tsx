/*
 * Supplies the capybara's drawing as a constant set of elements. The elements never change, but
 * `Eyes`, `Lids` and `OpenMouth` read `FaceContext` when they render, so the same head can show
 * different faces. The closed mouth is a fixed line that stays, and `OpenMouth` adds a shape over
 * it for talking or laughing.
 */
import { use } from 'react'
import { Back, Body, Cheeks, Eyes, FaceContext, Head, INK, MovingPart, OpenMouth, type Figure } from './parts'

const FUR = '#c39a76'
const DARK = '#a57d5c'
const LIGHT = '#dcbb9a'

/** Half-closed eyelids. */
function Lids() {
  // A face that doesn't set `eyes` counts as open, as it does in `Eyes`.
  const { eyes = 'open' } = use(FaceContext)
  // The lids fit only the open eyes, which span y = 89 to 103. The fur patch reaches from 86 down
  // to between 91 and 97, so it has to be drawn after `Eyes`.
  if (eyes !== 'open') return null
  return (
    <>
      <path d="M77 86h17v5q-9-1-17 6zM163 86h-17v5q9-1 17 6z" fill={FUR} />
      <path d="M77 97q7-7 17-6M163 97q-7-7-17-6" fill="none" stroke={DARK} strokeWidth="2.8" strokeLinecap="round" />
    </>
  )
}

/** The capybara carries a mandarin orange on its head. */
export const capybara: Figure = {
  limbs: DARK,
  back: <Back fill={FUR} foot={DARK} />,
  body: <Body fill={FUR} belly={LIGHT} feet={DARK} />,
  head: (
    <Head>
      <g fill={DARK}>
        <ellipse cx="76" cy="62" rx="12" ry="11" />
        <ellipse cx="164" cy="62" rx="12" ry="11" />
      </g>
      <path d="M120 50c38 0 56 18 56 50c0 30-20 46-56 46s-56-16-56-46c0-32 18-50 56-50z" fill={FUR} />
      <path d="M120 94c22 0 33 10 33 25c0 16-13 24-33 24s-33-8-33-24c0-15 11-25 33-25z" fill={LIGHT} />
      <Eyes apart={34} y={96} />
      <Lids />
      <Cheeks apart={44} y={111} />
      <g fill="none" stroke={INK} strokeWidth="2.6" strokeLinecap="round">
        <path d="M112 106v3.5M128 106v3.5M111 123c3 4 7 4 9 0c2 4 6 4 9 0" />
      </g>
      <OpenMouth y={126} />
      <MovingPart at={[120, 52]}>
        <circle cx="120" cy="38" r="15" fill="#efa85f" />
        <path d="M121 25c3-8 11-10 17-7c-2 7-9 10-17 7z" fill="#8cbf8f" />
        <circle cx="114" cy="33" r="3" fill="#fff" opacity=".5" />
      </MovingPart>
    </Head>
  ),
}
