/*
 * Supplies the panda's drawing, mostly from shared parts, with a rim around the white shapes.
 */
import { Back, Body, Cheeks, Eyes, Head, MovingPart, Smile, type Figure } from './parts'

const WHITE = '#f5f1ec'
const BLACK = '#4b4559'
/** The outline, without which white fur would not be visible on a white page. */
const RIM = '#cfc6c8'

/**
 * The ears come before the head, which covers their lower parts. The eyes use the default y = 103,
 * the height of the black patches. Closed eyes are white, because ink lines would be lost on those
 * patches.
 */
export const panda: Figure = {
  limbs: BLACK,
  back: (
    <>
      <Back fill={WHITE} foot={BLACK} rim={RIM} />
    </>
  ),
  body: <Body fill={WHITE} feet={BLACK} rim={RIM} />,
  head: (
    <Head>
      <MovingPart at={[120, 70]}>
        <g fill={BLACK}>
          <circle cx="74" cy="56" r="18" />
          <circle cx="166" cy="56" r="18" />
        </g>
      </MovingPart>
      <ellipse cx="120" cy="97" rx="60" ry="50" fill={WHITE} stroke={RIM} strokeWidth="2" />
      <g fill={BLACK}>
        <ellipse cx="95" cy="103" rx="14" ry="17" transform="rotate(28 95 103)" />
        <ellipse cx="145" cy="103" rx="14" ry="17" transform="rotate(-28 145 103)" />
      </g>
      <Eyes apart={22} lids={WHITE} />
      <Cheeks apart={42} y={121} />
      <ellipse cx="120" cy="113" rx="6" ry="4.2" fill={BLACK} />
      <Smile y={120} />
    </Head>
  ),
}
