/*
 * Supplies the cat's drawing, with one tail for the sitting pose and another that belongs to
 * `back`, for lying down. The face follows `FaceContext`: `Irises` and `Eyes` both read it and
 * have to agree on where the eyes are.
 */
import { use } from 'react'
import { Back, Body, Cheeks, Eyes, FaceContext, Head, MovingPart, Smile, type Figure } from './parts'

const FUR = '#5a536e'
const DARK = '#4a4460'
const INNER = '#e3a3a8'
const WHISKER = '#9d95b5'
/**
 * Also the colour of the closed eyes, since ink would hardly show on the dark fur.
 */
const IRIS = '#f6dc9c'

function Irises() {
  const { eyes } = use(FaceContext)
  // Closed and happy eyes are lines in the colour of the irises, so they would vanish on top of
  // them. Open and lowered eyes keep the irises as a background.
  if (eyes === 'closed' || eyes === 'happy') return null
  // Has the class and the origin that `Eyes` uses at y = 102, so that styles for the class move
  // irises and pupils alike.
  return (
    <g className="companion-eyes" style={{ transformOrigin: '120px 102px' }} fill={IRIS}>
      <ellipse cx="94" cy="102" rx="11" ry="12" />
      <ellipse cx="146" cy="102" rx="11" ry="12" />
    </g>
  )
}

/**
 * A tail is a thick line with round ends, so a caller gives only its course.
 */
const tailOf = (d: string) => <path d={d} fill="none" stroke={FUR} strokeWidth="13" strokeLinecap="round" />

export const cat: Figure = {
  limbs: DARK,
  tail: <MovingPart at={[84, 196]}>{tailOf('M80 200c-28 6-46-8-44-28c2-14 15-15 17-5')}</MovingPart>,
  back: (
    <>
      <MovingPart at={[196, 164]}>{tailOf('M190 165c18 4 30-6 28-22c-2-12-12-14-15-6')}</MovingPart>
      <Back fill={FUR} foot={DARK} />
    </>
  ),
  body: <Body fill={FUR} feet={DARK} />,
  head: (
    <Head>
      <path d="M66 84c-4-24-2-42 4-50c14 4 28 14 36 24zM174 84c4-24 2-42-4-50c-14 4-28 14-36 24z" fill={FUR} />
      <path d="M74 68c-2-10-1-18 1-23c7 3 14 8 18 13zM166 68c2-10 1-18-1-23c-7 3-14 8-18 13z" fill={INNER} />
      <ellipse cx="120" cy="98" rx="59" ry="48" fill={FUR} />
      <Irises />
      <Eyes apart={26} y={102} lids={IRIS} />
      <Cheeks apart={41} y={119} />
      <path d="M115 112h10l-5 5z" fill={INNER} stroke={INNER} strokeWidth="2" strokeLinejoin="round" />
      <Smile y={119} color="#f5f1ec" />
      <path
        d="M50 104l14 3M50 118l14-2M190 104l-14 3M190 118l-14-2"
        stroke={WHISKER}
        strokeWidth="2"
        strokeLinecap="round"
      />
    </Head>
  ),
}
