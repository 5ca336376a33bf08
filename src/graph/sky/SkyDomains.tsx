/*
 * Draws what lies behind the stars: a layer of tiny dots, and a cloud with a click area for each
 * domain. The scatter depends only on indices, so it's computed once when the module loads and
 * doesn't jump between renders. Selecting a cloud calls `onFocus`; the `focused` name that comes
 * back removes the click areas and fades the other clouds.
 */
import type { CSSProperties } from 'react'
import { asButton } from './asButton'
import { fraction, SKY, STAR_DOMAINS, type Sky, type StarDomain } from './starSky'

/**
 * Looks random, but gives the same value for the same `n` and `k`. Each `k` is a series of its
 * own, so the position of a dot says nothing about its size or opacity.
 */
const sparkleNoise = (n: number, k: number): number => fraction(43758.5453 * Math.sin((n + 1) * 127.1 + 311.7 * k))

const SPARKLES = Array.from({ length: 75 }, (_, at) => ({
  cx: SKY.width * sparkleNoise(at, 1),
  cy: SKY.height * sparkleNoise(at, 2),
  r: 0.45 + 0.7 * sparkleNoise(at, 3),
  opacity: 0.12 + 0.25 * sparkleNoise(at, 4),
  fill: at % 3 ? 'var(--sky-dust)' : 'var(--sky-gold)',
}))

/** Distant stars in the background. */
export const SkyBackdrop = ({ isDimmed }: { isDimmed: boolean }) => (
  <svg
    aria-hidden
    viewBox={`0 0 ${SKY.width} ${SKY.height}`}
    preserveAspectRatio="xMidYMid slice"
    className="pointer-events-none absolute inset-0 size-full"
    opacity={isDimmed ? 0.45 : undefined}
  >
    {SPARKLES.map((sparkle, at) => (
      <circle key={at} {...sparkle} />
    ))}
  </svg>
)

/**
 * The gradients need this style as well as the groups: their stops inherit `--tone` from their
 * parents in `defs`, not from the shape that they fill. The cast is needed because `CSSProperties`
 * has no custom properties.
 */
const toneOf = ({ tone }: StarDomain): CSSProperties => ({ '--tone': `var(--domain-${tone})` }) as CSSProperties

const dustOf = (index: number) =>
  Array.from({ length: 22 }, (_, n) => {
    const angle = 2.39996 * n + index + sparkleNoise(n, index + 9)
    // The exponent draws the dots towards the middle: 0.5 becomes about 0.42.
    const spread = sparkleNoise(n, index + 2) ** 1.25
    return {
      cx: Math.cos(angle) * spread * (88 + (index % 3) * 14),
      cy: Math.sin(angle) * spread * (34 + (index % 4) * 6),
      r: 0.35 + 1.05 * sparkleNoise(n, 32) ** 5,
      shade: n % 5,
    }
  })
const DUST = STAR_DOMAINS.map((_, index) => dustOf(index))

interface SkyDomainsProps {
  sky: Sky
  focused: string | undefined
  onFocus: (domain: string) => void
}

/** The six domains as clouds. In the overview each of them can be selected. */
export function SkyDomains({ sky, focused, onFocus }: SkyDomainsProps) {
  return (
    <>
      <defs>
        {STAR_DOMAINS.map((domain) => (
          <radialGradient key={domain.name} id={`sky-glow-${domain.tone}`} style={toneOf(domain)}>
            <stop className="sky-glow-heart" />
            <stop className="sky-glow-middle" offset={0.55} />
            <stop className="sky-glow-rim" offset={1} />
          </radialGradient>
        ))}
      </defs>
      {STAR_DOMAINS.map((domain, index) => {
        const { name, x, y, tilt, tone } = domain
        const count = sky.stars.filter((star) => star.domain === name).length
        // The size varies with the index, so neighbouring clouds don't look alike. Index 5 gives
        // 112 + 2 * 13 = 138 by 49 + 1 * 6 = 55.
        const [rx, ry] = [112 + (index % 3) * 13, 49 + (index % 4) * 6]
        const fill = `url(#sky-glow-${tone})`
        // The drawn cloud ignores the pointer, and a separate ellipse takes the clicks. Its fill
        // is `transparent` because a shape with `none` wouldn't be hit inside.
        return (
          <g key={name} style={toneOf(domain)} opacity={focused && focused !== name ? 0.12 : undefined}>
            <g transform={`translate(${x} ${y}) rotate(${tilt})`} className="pointer-events-none">
              <ellipse rx={rx} ry={ry} fill={fill} />
              <ellipse rx={0.94 * rx} ry={0.94 * ry} className="sky-cloud-line" />
              <ellipse cx={-31} cy={13} rx={66} ry={31} fill={fill} />
              {DUST[index]!.map(({ shade, ...dot }, at) => (
                <circle key={at} {...dot} fill="var(--tone)" opacity={count ? 0.15 + shade * 0.05 : 0.12} />
              ))}
            </g>
            {!focused && (
              <g className="sky-cluster" {...asButton(`${name}星团，${count}颗岚汐`, () => onFocus(name))}>
                <ellipse cx={x} cy={y} rx={100} ry={72} fill="transparent" />
                <text x={x} y={y + 76} className="sky-domain-name">
                  {name}
                </text>
              </g>
            )}
          </g>
        )
      })}
    </>
  )
}
