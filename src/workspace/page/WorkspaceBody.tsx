import type { WorkspacePage, WorkspaceSpec } from '@/services/workspaceRecords'
import { PageVisitMarker } from '@/shell/navigation/PageVisitMarker'
import { ComposerBanner } from '../compose/ComposerBars'
import type { WorkspaceComposer } from '../compose/useWorkspaceComposer'
import { GenerationBanner } from '../design/GenerationBanner'
import { WorkspaceAiNotice } from '../design/WorkspaceAiNotice'
import { WorkspaceHelpBox } from '../design/WorkspaceHelpBox'
import { isBabyWorkspace, isOverviewPage, supportsGrowthAnalysis } from '../spec/specKinds'
import { TemplateGallery } from './TemplateGallery'
import type { WorkspacePageController } from './useWorkspacePageController'
import { WorkspacePagesView } from './WorkspacePagesView'

interface WorkspaceBodyProps {
  account: string
  controller: WorkspacePageController
  composer: WorkspaceComposer
  /** The workspace to show. Undefined in the gallery and while a preview is loading. */
  spec?: WorkspaceSpec
  pages: readonly WorkspacePage[]
  gestureHost: HTMLElement | null
  search: { isOpen: boolean; close: () => void }
}

const NONE: string[] = []
const NO_SAMPLES = {}

/** The content below the header: banners, notices, and either the workspace's pages or the template gallery. */
export function WorkspaceBody(props: WorkspaceBodyProps) {
  const { account, controller, composer, spec, pages } = props
  const { trial, gallery, preview, previewId, live, segment, latestDesign, isBusy, canWork, design } = controller
  const isComposing = !!composer.copy
  const isDisabled = isBusy || !canWork
  const page = pages.find(({ id }) => id === segment) ?? pages[0]
  const isAside = !!trial || !!previewId || gallery
  const openLibrary = () => composer.setOpen(true)
  const source = preview ? preview.source : trial || previewId ? undefined : live?.source
  const canDesignGrowth =
    !trial && !isComposing && !isDisabled && !!spec && isBabyWorkspace(spec) && supportsGrowthAnalysis(spec)
  return (
    <>
      <PageVisitMarker pageKey={visitKey({ spec, page, isReading: !!previewId })} viewKey={spec && page?.id} />
      {isComposing ? (
        <ComposerBanner pageLabel={composer.page?.label} onAdd={openLibrary} />
      ) : (
        <GenerationBanner
          onBack={isAside ? () => controller.closePreview() : undefined}
          backLabel={`返回${live ? '我的工作台' : '模板'}`}
          mode={trial ? 'trial' : preview ? 'preview' : undefined}
          generation={previewId && latestDesign?.status === 'ready' ? undefined : latestDesign}
          disabled={isDisabled}
          onPending={controller.openPending}
          onReady={controller.openReady}
          onCancel={controller.cancelDesign}
          onRevise={controller.revise}
        />
      )}
      {spec ? (
        <>
          {!isAside && !isComposing && !latestDesign && (
            <WorkspaceHelpBox disabled={isDisabled} onEdit={design.focus} />
          )}
          {!isComposing && source === 'ai' && <WorkspaceAiNotice />}
          <WorkspacePagesView
            // All live versions have the same key. Otherwise an open editor would close when another device publishes a
            // new version.
            key={isComposing ? 'draft' : (preview?.id ?? trial?.id ?? 'live')}
            spec={spec}
            pages={pages}
            segment={segment}
            setSegment={controller.setSegment}
            gestureHost={props.gestureHost}
            samples={isComposing ? undefined : (trial?.samples ?? (preview ? NO_SAMPLES : undefined))}
            unsaved={
              isComposing
                ? spec.datasets.map(({ id }) => id).filter((id) => !live?.spec.datasets.some((own) => own.id === id))
                : NONE
            }
            empty={
              isComposing
                ? { label: '添加组件', onClick: openLibrary }
                : { label: '用对话设计页面', onClick: design.focus }
            }
            onDesignGrowth={canDesignGrowth ? controller.openGrowthEditor : undefined}
            account={account}
            search={props.search}
          />
        </>
      ) : previewId ? (
        !controller.actionError && <p className="py-10 text-center text-sm text-muted-foreground">正在读取预览…</p>
      ) : (
        <TemplateGallery
          templates={controller.templates}
          busy={isDisabled}
          onTry={controller.chooseTrial}
          onBlank={design.startBlank}
          onBuild={() => composer.openBuilder('empty')}
        />
      )}
    </>
  )
}

function visitKey({ spec, page, isReading }: { spec?: WorkspaceSpec; page?: WorkspacePage; isReading: boolean }) {
  if (spec && page) return isOverviewPage(page) ? '/custom:overview' : '/custom:page'
  return spec || isReading ? undefined : '/custom:gallery'
}
