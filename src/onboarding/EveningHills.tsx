const RIDGES = [
  'M0 320V132C150 60 290 84 430 128S690 214 860 150S1190 20 1440 96V320z',
  'M0 320V196C180 238 330 150 520 158S830 262 1020 238S1300 158 1440 186V320z',
  'M0 320V262C200 216 420 222 640 258S1120 306 1440 240V320z',
]

/** The background of every step, in the colour of the theme. */
export const EveningHills = () => (
  <svg
    aria-hidden="true"
    viewBox="0 0 1440 320"
    preserveAspectRatio="xMidYMax slice"
    className="pointer-events-none fixed inset-x-0 bottom-0 h-1/3 w-full fill-primary/5"
  >
    {RIDGES.map((ridge) => (
      <path key={ridge} d={ridge} />
    ))}
  </svg>
)
