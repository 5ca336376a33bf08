import type { WorkspaceDataset, WorkspaceValues } from '@/services/workspaceRecords'
import { isMissing, recordSummary, recordTitle } from '../records/recordTexts'
import { sectionLayoutFor } from '../records/sectionLayouts'
import { parseFieldLabel } from '../spec/parseFieldLabel'
import type { WorkspaceSkin } from '../spec/specKinds'

const MAX_TEXTS = 3

/** A one-line summary of a record for the timeline: at most three fields, of which one may be a longer text. */
export function compactSummary(dataset: WorkspaceDataset, values: WorkspaceValues, skin?: WorkspaceSkin): string {
  const layout = sectionLayoutFor(dataset.id, skin)
  if (!layout) return recordSummary(dataset, values)
  const { mark, measures, lines, meta } = layout
  const rooms = dataset.id === 'classes' ? ['class_name', 'room'] : []
  const title = recordTitle(dataset, values)
  const texts: string[] = []
  for (const id of new Set([mark, ...measures, ...rooms, ...lines, ...meta])) {
    const field = dataset.fields.find((each) => each.id === id)
    const value = values[id]
    if (!field || id === 'occurred_at' || isMissing(value) || value === title) continue
    if (field.type === 'number') {
      const { name, unit } = parseFieldLabel(field.label)
      texts.push([name, String(value), unit].filter(Boolean).join(' '))
    } else if (field.type === 'boolean') texts.push(`${field.label} ${value === true ? '是' : '否'}`)
    else texts.push(String(value))
    if (texts.length === MAX_TEXTS || (field.type === 'text' && lines.includes(id))) break
  }
  return texts.join(' · ') || recordSummary(dataset, values)
}
