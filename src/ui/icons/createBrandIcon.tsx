import type { CSSProperties, ReactElement, SVGProps } from 'react'
import { cn } from '../cn'
import { brandIconThemeKey } from './iconKeys'
import { useThemeIconPreview, useThemeIconStore } from './iconStore'

/** Brand icons are for areas of the app and types of records. Actions use the outline icons of lucide-react. */
export interface BrandIconProps extends SVGProps<SVGSVGElement> {
  /** "mono" draws everything in the text colour, for inactive navigation items and icons on a coloured background. */
  tone?: 'duotone' | 'mono'
  size?: number | string
}

export interface BrandIcon {
  (props: BrandIconProps): ReactElement
  displayName: string
}

const PAINTS = {
  line: {},
  soft: { fill: 'var(--velmorine-icon-soft, #8d88de0d)' },
  cream: { fill: 'var(--velmorine-icon-cream, var(--background, #fff6e8))' },
  /** The background colour around the icon. A small circle in this colour hides the lines behind it. */
  paper: { fill: 'var(--velmorine-icon-paper, var(--background, #fffefc))' },
  lavender: { stroke: 'var(--velmorine-icon-lavender, #8d88b7)' },
  gold: {
    fill: 'var(--velmorine-icon-gold, #f3d995)',
    stroke: 'var(--velmorine-icon-gold-line, #c5a774)',
    strokeWidth: 1,
  },
  tint: { fill: 'currentColor', fillOpacity: 0.045 },
  dot: { fill: 'currentColor', stroke: 'none' },
  faint: { opacity: 0.45 },
} satisfies Record<string, SVGProps<SVGPathElement>>

/** One path of an icon. The first layer is at the bottom. `own` has SVG attributes that override those of the paint. */
export type IconLayer = [paint: keyof typeof PAINTS, path: string, own?: SVGProps<SVGPathElement>]

export const MONO_ICON_VARIABLES = {
  '--velmorine-icon-gold': 'none',
  '--velmorine-icon-gold-line': 'currentColor',
  '--velmorine-icon-cream': 'none',
  '--velmorine-icon-soft': 'none',
  '--velmorine-icon-lavender': 'currentColor',
} as CSSProperties

/* @__NO_SIDE_EFFECTS__ */
export function createBrandIcon(name: string, layers: readonly IconLayer[]): BrandIcon {
  const themeKey = brandIconThemeKey(name)

  function Icon({ tone = 'duotone', size = 24, strokeWidth = 1.35, className, style, ...rest }: BrandIconProps) {
    const isPreview = useThemeIconPreview()
    const picture = useThemeIconStore((store) => themeKey && store.icons[themeKey])

    if (picture && !isPreview)
      return (
        <img
          src={picture}
          alt=""
          width={size}
          height={size}
          // Tailwind gives images their natural proportions, but an icon has to stay square.
          className={cn('aspect-square object-contain', className)}
          style={style}
          data-velmorine-icon={name}
          data-icon-source="theme"
        />
      )

    return (
      <svg
        xmlns="http://www.w3.org/2000/svg"
        viewBox="0 0 24 24"
        width={size}
        height={size}
        fill="none"
        stroke="currentColor"
        strokeWidth={strokeWidth}
        strokeLinecap="round"
        strokeLinejoin="round"
        aria-hidden="true"
        className={className}
        {...rest}
        style={tone === 'mono' ? { ...MONO_ICON_VARIABLES, ...style } : style}
        data-velmorine-icon={name}
        data-icon-tone={tone}
      >
        {layers.map(([paint, path, own]) => (
          <path key={path} d={path} {...PAINTS[paint]} {...own} />
        ))}
      </svg>
    )
  }

  Icon.displayName = name
  return Icon
}
