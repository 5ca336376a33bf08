/** Basic shapes as SVG path data, for the layers of the brand icons. */

const round = (value: number) => Math.round(value * 100) / 100

/* @__NO_SIDE_EFFECTS__ */
export const circle = (x: number, y: number, radius: number) =>
  `M${round(x - radius)} ${y}a${radius} ${radius} 0 1 0 ${radius * 2} 0a${radius} ${radius} 0 1 0 ${-radius * 2} 0z`

/* @__NO_SIDE_EFFECTS__ */
export function box(x: number, y: number, width: number, height: number, radius: number) {
  const corner = (dx: number, dy: number) => `a${radius} ${radius} 0 0 1 ${dx} ${dy}`
  const across = round(width - 2 * radius)
  const down = round(height - 2 * radius)
  return (
    `M${round(x + radius)} ${y}h${across}${corner(radius, radius)}v${down}${corner(-radius, radius)}` +
    `h${-across}${corner(-radius, -radius)}v${-down}${corner(radius, -radius)}z`
  )
}

function spikes(points: number, waist: number, x: number, y: number, radius: number) {
  const corners = Array.from({ length: points * 2 }, (_, index) => {
    const reach = index % 2 ? radius * waist : radius
    const angle = (index * Math.PI) / points
    return `${round(x + reach * Math.sin(angle))} ${round(y - reach * Math.cos(angle))}`
  })
  return `M${corners.join('L')}z`
}

/** The five-pointed star in the icons of the app's main areas. */
/* @__NO_SIDE_EFFECTS__ */
export const star = (x: number, y: number, radius: number) => spikes(5, 0.473, x, y, radius)

/** A four-pointed sparkle. */
/* @__NO_SIDE_EFFECTS__ */
export const sparkle = (x: number, y: number, radius: number) => spikes(4, 0.36, x, y, radius)
