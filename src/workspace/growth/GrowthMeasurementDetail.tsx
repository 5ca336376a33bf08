/*
 * Shows the date, baby, valid measurements and note of one selected record, and scrolls itself
 * into view on request.
 */
import { useEffect, useRef } from 'react'
import { formatDateKey } from '@/core/text/dateTexts'
import type { WorkspaceSearchRecord } from '@/services/workspaceRecords'
import { Surface } from '@/ui/overlays/Surface'
import { GROWTH_METRICS, growthBabyName, growthNumber, isGrowthValue } from './growthData'

interface GrowthMeasurementDetailProps {
  row: WorkspaceSearchRecord
  /** Scrolls the card into view, because the user opened this measurement from elsewhere. */
  locate: boolean
}

export function GrowthMeasurementDetail({ row, locate }: GrowthMeasurementDetailProps) {
  const card = useRef<HTMLElement>(null)
  // Runs again when another row is shown in the same card. `nearest` scrolls no further than
  // needed, and not at all if the card is already visible. The optional call allows for
  // environments without `scrollIntoView`, such as jsdom.
  useEffect(() => {
    if (locate) card.current?.scrollIntoView?.({ block: 'nearest' })
  }, [locate, row.id])
  // Leaves out metrics without a valid value: a weight of 7.4 and a head size of 0 give only the
  // weight.
  const measures = GROWTH_METRICS.flatMap(({ key, label, unit }) => {
    const value = row.values[key]
    return isGrowthValue(value) ? [`${label} ${growthNumber(value)} ${unit}`] : []
  })
  const { note } = row.values
  return (
    <Surface
      as="section"
      ref={card}
      aria-label="成长测量详情"
      aria-live="polite"
      className="grid scroll-mb-40 gap-1 rounded-card p-card text-sm"
    >
      <h3 className="font-semibold">测量详情</h3>
      <p className="text-xs text-muted-foreground tabular-nums">
        {formatDateKey(row.occurredAt)} · {growthBabyName(row) || '未填写昵称'}
      </p>
      <p className="tabular-nums">{measures.join(' · ') || '未填写测量值'}</p>
      {typeof note === 'string' && note && <p className="font-serif whitespace-pre-line">{note}</p>}
    </Surface>
  )
}
