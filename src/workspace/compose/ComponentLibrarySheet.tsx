import { useState } from 'react'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { SegmentTabs } from '@/ui/page/SegmentTabs'
import { FailureRow } from '../FailureRow'
import { MAX_BLOCKS_PER_PAGE } from '../spec/composeSpec'
import { ComposerPageTab } from './ComposerPageTab'
import { FunctionComponentList } from './FunctionComponentList'
import { UiComponentCatalog } from './UiComponentCatalog'
import type { WorkspaceComposer } from './useWorkspaceComposer'

const TABS = [
  { id: 'data', label: '数据组件' },
  { id: 'ui', label: 'UI 组件' },
  { id: 'page', label: '本页' },
] as const

type Tab = (typeof TABS)[number]['id']

/** Lists the components that can be added to a page, and those already on it. Closing the sheet keeps the draft. */
export function ComponentLibrarySheet({ composer, error }: { composer: WorkspaceComposer; error: string }) {
  const { open, setOpen, page, catalog, catalogError, copy } = composer
  const [tab, setTab] = useState<Tab>('data')
  return (
    <BottomSheet
      open={open}
      onClose={() => setOpen(false)}
      title="组件库"
      subtitle={
        page ? `正在拼装「${page.label}」· ${page.blocks.length}/${MAX_BLOCKS_PER_PAGE} 个组件` : '先选一个页面'
      }
      className="data-[sheet-presentation=bottom]:h-[80dvh]"
      contentClassName="pt-0"
    >
      <SegmentTabs
        items={TABS}
        activeId={tab}
        onChange={setTab}
        ariaLabel="组件库分组"
        className="sticky top-0 z-sticky -mx-5 border-b border-border bg-overlay px-5"
      />
      <div className="grid gap-3 pt-4">
        {error && (
          <p role="alert" className="text-sm text-destructive">
            {error}
          </p>
        )}
        {catalogError && <FailureRow message={catalogError} action="重试" onRetry={composer.retryCatalog} />}
        {tab === 'page' ? (
          <ComposerPageTab page={page} pagesCount={copy?.pages.length ?? 0} composer={composer} />
        ) : !catalog ? (
          !catalogError && <p className="py-10 text-center text-sm text-muted-foreground">正在读取组件…</p>
        ) : tab === 'data' ? (
          <FunctionComponentList functions={catalog.functions} onAdd={composer.add} />
        ) : (
          <UiComponentCatalog components={catalog.ui} onAdd={composer.addUi} />
        )}
      </div>
    </BottomSheet>
  )
}
