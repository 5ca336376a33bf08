/*
 * Supplies the duck's drawing. `Bill` takes the place of the shared mouth parts and reads
 * `FaceContext` itself, while `Eyes` reads the same context for the eyes.
 */
import { use } from 'react'
import { Back, Body, Cheeks, Eyes, FaceContext, Head, INK, MovingPart, type Figure } from './parts'

const DOWN = '#f6dd8d'
const WING = '#ebc86c'
/**
 * Colours the feet too.
 */
const BILL = '#ee9f62'
const FOLD = '#c97a45'

function Bill() {
  // Without a `mouth` in the context the bill is closed, as the shared `Smile` would be.
  const { mouth = 'smile' } = use(FaceContext)
  if (mouth === 'smile')
    return (
      <>
        <path d="M120 102c10 0 22 6 22 13c0 8-10 13-22 13s-22-5-22-13c0-7 12-13 22-13z" fill={BILL} />
        <path d="M101 115c10 5 28 5 38 0" fill="none" stroke={FOLD} strokeWidth="2.4" strokeLinecap="round" />
      </>
    )
  // Talking and laughing share this open bill. Only the lower half is in the `companion-mouth`
  // group, with its origin at the hinge, y = 114, so styles can move it while the upper half stays
  // still. The upper half is drawn last to cover the hinge.
  return (
    <>
      <g className="companion-mouth" style={{ transformOrigin: '120px 114px' }}>
        <path d="M102 114c1 14 8 21 18 21s17-7 18-21z" fill={FOLD} />
        <path d="M106 114c1 10 6 15 14 15s13-5 14-15z" fill={INK} />
        <path d="M112 127c2-3 5-4 8-4s6 1 8 4c-2 1.500-5 2-8 2s-6-.500-8-2z" fill="#ef8f93" />
      </g>
      <path d="M120 100c10 0 22 6 22 12c0 5-8 6-22 6s-22-1-22-6c0-6 12-12 22-12z" fill={BILL} />
    </>
  )
}

/**
 * The tuft on the head comes before the head's circle, which starts at y = 44 and so hides the
 * tuft's root at y = 50.
 */
export const duck: Figure = {
  limbs: WING,
  back: (
    <>
      <MovingPart at={[190, 166]}>
        <path d="M176 148c12 0 22-6 30-18c8 14 8 32-4 42h-26z" fill={WING} />
      </MovingPart>
      <Back fill={DOWN} foot={BILL} />
    </>
  ),
  body: <Body fill={DOWN} belly="#fbeec0" feet={BILL} />,
  head: (
    <Head>
      <MovingPart at={[118, 50]}>
        <path d="M118 50c-12-6-14-18-8-26c2 8 6 10 10 12c0-8 4-14 12-16c-2 8 2 16-4 30z" fill={DOWN} />
      </MovingPart>
      <circle cx="120" cy="96" r="52" fill={DOWN} />
      <Eyes apart={27} y={96} />
      <Cheeks apart={38} y={111} />
      <Bill />
    </Head>
  ),
}
