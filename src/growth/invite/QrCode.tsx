import { encode } from 'uqr'

/** A QR code. It is dark on white in every theme, because scanners need that. */
export function QrCode({ text, label }: { text: string; label: string }) {
  const { data, size } = encode(text, { border: 0, ecc: 'M' })
  const path = data.flatMap((row, y) => row.flatMap((isDark, x) => (isDark ? `M${x} ${y}h1v1h-1z` : []))).join('')
  return (
    <span role="img" aria-label={label} className="block rounded-control bg-white p-3 text-black">
      <svg viewBox={`0 0 ${size} ${size}`} shapeRendering="crispEdges" aria-hidden className="size-37 fill-current">
        <path d={path} />
      </svg>
    </span>
  )
}
