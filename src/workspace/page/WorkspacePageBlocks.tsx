import type { WorkspacePage } from '@/services/workspaceRecords'
import { Button } from '@/ui/form/Button'
import { VelmorineWorkspace } from '@/ui/icons/brandIcons'
import { EmptyState } from '@/ui/page/EmptyState'
import { UiBlockView } from '../blocks/UiBlockView'
import { WorkspaceDatasetSection } from '../blocks/WorkspaceDatasetSection'
import { sampleRows } from '../data/sampleRows'
import type { WorkspaceViewData } from '../data/viewData'

interface WorkspacePageBlocksProps {
  data: WorkspaceViewData
  page: WorkspacePage
  /** The button of the empty state. Undefined if the page has other content above the blocks. */
  empty?: { label: string; onClick: () => void }
}

/** The blocks of a page. Blocks of the same dataset are grouped at the position of the first one. */
export function WorkspacePageBlocks({ data, page, empty }: WorkspacePageBlocksProps) {
  const { datasets, skin, samples, unsaved } = data
  const placed = new Set<string>()
  const sections = page.blocks.flatMap((block) => {
    if (block.type === 'ui') return <UiBlockView key={`ui:${block.id}`} block={block} />
    const dataset = datasets.find(({ id }) => id === block.datasetId)
    if (!dataset || placed.has(dataset.id)) return []
    placed.add(dataset.id)
    const isUnsaved = unsaved.includes(dataset.id)
    return (
      <WorkspaceDatasetSection
        key={`${page.id}:${dataset.id}`}
        skin={skin}
        dataset={dataset}
        blocks={page.blocks.filter(({ type, datasetId }) => type !== 'ui' && datasetId === dataset.id)}
        localRows={samples ? sampleRows(data, dataset.id) : isUnsaved ? [] : undefined}
        onLocalChange={(rows) => data.changeSamples?.(dataset.id, rows)}
        locked={isUnsaved}
        onWriting={data.onWriting}
      />
    )
  })
  if (sections.length || !empty) return sections
  return (
    <EmptyState
      icon={VelmorineWorkspace}
      title="和岚汐说说，这一页想放些什么？"
      action={
        <Button variant="secondary" onClick={empty.onClick}>
          {empty.label}
        </Button>
      }
    />
  )
}
