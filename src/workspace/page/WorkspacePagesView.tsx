import { ChartSpline } from 'lucide-react'
import { useState } from 'react'
import { usePageActivity } from '@/core/activity/PageActivity'
import type { WorkspacePage, WorkspaceSearchRecord, WorkspaceSpec, WorkspaceValues } from '@/services/workspaceRecords'
import { Button } from '@/ui/form/Button'
import type { RecordSelection, WorkspaceViewData } from '../data/viewData'
import { BabyDayView } from '../days/BabyDayView'
import { OverviewDayView } from '../days/OverviewDayView'
import { RecordSearchSheet } from '../days/RecordSearchSheet'
import { GrowthAnalysisView } from '../growth/GrowthAnalysisView'
import {
  BABY_DEVELOPMENT_PAGE_ID,
  BABY_TODAY_PAGE_ID,
  deriveWorkspaceSkin,
  GROWTH_PAGE_ID,
  isBabyWorkspace,
  isOverviewPage,
} from '../spec/specKinds'
import { RecordEditorHost } from './RecordEditorHost'
import { SwipePaneTrack } from './SwipePaneTrack'
import { WorkspacePageBlocks } from './WorkspacePageBlocks'

interface WorkspacePagesViewProps {
  spec: WorkspaceSpec
  /** The visible pages, in the user's order. */
  pages: readonly WorkspacePage[]
  segment: string
  setSegment: (pageId: string) => void
  gestureHost: HTMLElement | null
  samples?: Record<string, WorkspaceValues[]>
  unsaved: readonly string[]
  /** The button of a page without blocks. */
  empty: { label: string; onClick: () => void }
  /** Asks the assistant to create the growth analysis. Undefined if that isn't possible. */
  onDesignGrowth?: () => void
  account: string
  search: { isOpen: boolean; close: () => void }
}

/** Blocks of the baby template whose numbers the day view already shows. */
const BABY_DAY_BLOCK_IDS = ['baby_feed_stats', 'baby_sleep_stats']

/** The pages of one workspace version, with the record editor and the search. */
export function WorkspacePagesView(props: WorkspacePagesViewProps) {
  const { setSegment, samples, unsaved, account, search } = props
  /**
   * The pages as they were when the user began to edit a record in a block. They stay the same until the editor is
   * closed. Otherwise the typed text would be lost if another device removes the page.
   */
  const [held, setHeld] = useState<Pick<WorkspacePagesViewProps, 'spec' | 'pages' | 'segment'>>()
  const { spec, pages, segment } = held ?? props
  const { pageActive } = usePageActivity()
  const [changedSamples, setChangedSamples] = useState<WorkspaceViewData['changedSamples']>()
  const [selection, setSelection] = useState<RecordSelection>()
  const [growthFocus, setGrowthFocus] = useState<WorkspaceSearchRecord>()
  if (!pageActive && growthFocus) setGrowthFocus(undefined)

  const data: WorkspaceViewData = {
    datasets: spec.datasets,
    skin: deriveWorkspaceSkin(spec),
    samples,
    unsaved,
    shiftSampleDates: spec.pages.some(isOverviewPage),
    changedSamples,
    changeSamples: (datasetId, rows) => setChangedSamples((before) => ({ ...before, [datasetId]: rows })),
    onWriting: (isWriting) => setHeld(isWriting ? { spec, pages, segment } : undefined),
  }
  const index = Math.max(
    0,
    pages.findIndex(({ id }) => id === segment),
  )
  const page = pages[index]
  if (!page) return null
  const isBaby = isBabyWorkspace(spec)
  const canLocate = !samples && pages.some(({ id }) => id === GROWTH_PAGE_ID)
  const saved = () => {
    setGrowthFocus(undefined)
    selection?.onSaved?.()
  }
  const drawPage = (shown: WorkspacePage) => {
    if (shown.growthChart)
      return (
        <>
          <GrowthAnalysisView chart={shown.growthChart} preview={!!samples} focus={growthFocus} />
          <WorkspacePageBlocks data={data} page={shown} />
        </>
      )
    if (isBaby && shown.id === BABY_TODAY_PAGE_ID) {
      const added = shown.blocks.filter(({ id }) => !BABY_DAY_BLOCK_IDS.includes(id))
      return (
        <>
          <BabyDayView data={data} onEdit={setSelection} account={account} />
          <WorkspacePageBlocks data={data} page={{ ...shown, blocks: added }} />
        </>
      )
    }
    if (isOverviewPage(shown)) return <OverviewDayView data={data} page={shown} onEdit={setSelection} />
    return (
      <>
        {isBaby && shown.id === BABY_DEVELOPMENT_PAGE_ID && props.onDesignGrowth && (
          <GrowthDesignButton exists={pages.some(({ id }) => id === GROWTH_PAGE_ID)} onClick={props.onDesignGrowth} />
        )}
        <WorkspacePageBlocks data={data} page={shown} empty={props.empty} />
      </>
    )
  }
  return (
    <div data-workspace-skin={data.skin} data-workspace-style={page.style ?? 'plain'}>
      <SwipePaneTrack
        testId="workspace-page-track"
        ariaLabel={`${spec.title} · ${page.label}`}
        index={index}
        count={pages.length}
        onIndexChange={(next) => setSegment(pages[next]!.id)}
        renderPane={(at) => <div className="grid grid-cols-1 gap-5 tablet:gap-6">{drawPage(pages[at]!)}</div>}
        gestureHost={props.gestureHost}
      />
      {search.isOpen && (
        <RecordSearchSheet
          data={data}
          isBaby={isBaby}
          onClose={search.close}
          onEdit={setSelection}
          onLocateGrowth={
            canLocate
              ? (record) => {
                  setGrowthFocus(record)
                  search.close()
                  setSegment(GROWTH_PAGE_ID)
                }
              : undefined
          }
        />
      )}
      {selection && (
        <RecordEditorHost
          key={`${selection.datasetId} ${selection.record?.id}`}
          data={data}
          selection={selection}
          onSaved={saved}
          onClose={() => setSelection(undefined)}
        />
      )}
    </div>
  )
}

const GrowthDesignButton = ({ exists, onClick }: { exists: boolean; onClick: () => void }) => (
  <Button variant="outline" className="min-h-touch" onClick={onClick}>
    <ChartSpline size={16} aria-hidden />
    {exists ? '用 AI 调整成长分析' : '用 AI 生成成长分析'}
  </Button>
)
