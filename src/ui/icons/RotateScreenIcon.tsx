import type { SVGProps } from 'react'

interface RotateScreenIconProps extends SVGProps<SVGSVGElement> {
  target?: 'landscape' | 'portrait'
  size?: number
}

/** A phone with rotation arrows. The icon is mirrored if `target` is portrait. */
export const RotateScreenIcon = ({ target = 'landscape', size = 18, ...rest }: RotateScreenIconProps) => (
  <svg
    width={size}
    height={size}
    viewBox="0 0 24 24"
    fill="none"
    stroke="currentColor"
    strokeWidth={1.7}
    strokeLinecap="round"
    strokeLinejoin="round"
    aria-hidden="true"
    {...rest}
  >
    <g transform={target === 'portrait' ? 'matrix(-1 0 0 1 24 0)' : undefined}>
      <rect x="8" y="4.5" width="8" height="15" rx="2" transform="rotate(45 12 12)" />
      <path d="M2.5 9.5a7.5 7.5 0 0 1 7-7M7.3 1.4l2.5 1.1-1.2 2.5" />
      <path d="M21.5 14.5a7.5 7.5 0 0 1-7 7M16.7 22.6l-2.5-1.1 1.2-2.5" />
    </g>
  </svg>
)
