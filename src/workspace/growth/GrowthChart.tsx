/*
 * Draws growth measurements as an SVG chart with grid lines, date labels and selectable points.
 * `placeGrowth` computes all positions in the units of the view box, so the browser scales the
 * drawing without any measuring here. The selection belongs to the parent: a click or key press
 * only reports the id, and the new `selected` prop then changes how the point looks.
 */
import { formatDateKey } from '@/core/text/dateTexts'
import { growthNumber, placeGrowth, type GrowthPoint } from './growthData'

interface GrowthChartProps {
  /** At least one point, sorted by time. */
  points: readonly GrowthPoint[]
  unit: string
  /** If this is "line", the points are connected. */
  style: string
  selected?: string
  onSelect: (id: string) => void
}

/**
 * Uses the local time zone and leaves out the year, so dates that are a year apart look the same
 * on the axis.
 */
const dateText = (time: number): string =>
  new Date(time).toLocaleDateString(undefined, { month: 'numeric', day: 'numeric' })

export function GrowthChart({ points, unit, style, selected, onSelect }: GrowthChartProps) {
  const { places, grid } = placeGrowth(points)
  // Relies on the points being sorted and not empty. If both times are equal, the second date
  // label is left out.
  const [first, last] = [points[0]!.time, points.at(-1)!.time]
  return (
    <svg
      viewBox="0 0 416 184"
      role="group"
      aria-label={`成长测量曲线，单位 ${unit}`}
      className="mx-auto w-full max-w-xl overflow-visible fill-muted-foreground text-[.875rem] text-primary tabular-nums tablet:text-[.625rem]"
    >
      {/* The axis labels are placed so that they don't overlap the first point or the unit. */}
      {grid.map(({ y, value }) => (
        <g key={y}>
          <line x1="48" x2="386" y1={y} y2={y} className="stroke-border" />
          <text x="39" y={y + 4} textAnchor="end">
            {growthNumber(value)}
          </text>
        </g>
      ))}
      <text x="39" y="3" textAnchor="end">
        {unit}
      </text>
      <text x="48" y="174">
        {dateText(first)}
      </text>
      {last !== first && (
        <text x="386" y="174" textAnchor="end">
          {dateText(last)}
        </text>
      )}
      {style === 'line' && points.length > 1 && (
        <polyline
          points={places.map(({ x, y }) => `${x},${y}`).join(' ')}
          fill="none"
          stroke="currentColor"
          strokeWidth="2"
          strokeLinejoin="round"
        />
      )}
      {points.map(({ id, time, value }, at) => {
        const isSelected = id === selected
        // `places` has the same order and length as `points`, so the index connects the two.
        const { x, y } = places[at]!
        return (
          <g
            key={id}
            role="button"
            tabIndex={-1}
            aria-pressed={isSelected}
            aria-label={`${formatDateKey(time)}，${growthNumber(value)} ${unit}`}
            className="cursor-pointer"
            onClick={() => onSelect(id)}
            onKeyDown={(event) => {
              // An SVG group has no keyboard behavior of its own, unlike a real button, so Enter
              // and Space are handled here.
              if (event.key !== 'Enter' && event.key !== ' ') return
              // Keeps Space from scrolling the page.
              event.preventDefault()
              onSelect(id)
            }}
          >
            {/* An invisible larger circle makes the point easier to tap. */}
            <circle cx={x} cy={y} r="16" fill="transparent" />
            <circle
              cx={x}
              cy={y}
              r={isSelected ? 6 : 4}
              stroke="currentColor"
              strokeWidth="2"
              fill={isSelected ? 'var(--background)' : 'currentColor'}
            />
          </g>
        )
      })}
    </svg>
  )
}
