/*
 * Puts together the screen of the user's workspace: header, page body, text field, history and
 * component library. The controller provides the live version, a template on trial and a version
 * from the history, while the composer may hold a copy that is being edited. `WorkspaceScreen`
 * picks one of these as `spec` and derives the pages, title and available actions from it. The
 * components below it receive this selection as props and report actions back to the controller or
 * the composer.
 */
import { useEffect, useRef, useState, type ReactNode } from 'react'
import { useAuth } from '@/auth/useAuth'
import { PageComposer } from '@/chat/featurePage/PageComposer'
import { ComposerDockProvider, useComposerDockPadding } from '@/chat/screen/dock/ComposerDockContext'
import { usePageActivity } from '@/core/activity/PageActivity'
import { useNavLayoutStore, visibleCustomItems } from '@/shell/navigation/navLayout'
import { NeedsNetworkNotice } from '@/ui/overlays/offlineNotices'
import { Surface } from '@/ui/overlays/Surface'
import { PageContainer } from '@/ui/page/PageContainer'
import { PageLayout } from '@/ui/page/PageLayout'
import { ComponentLibrarySheet } from '../compose/ComponentLibrarySheet'
import { ComposerFooter } from '../compose/ComposerBars'
import { useWorkspaceComposer } from '../compose/useWorkspaceComposer'
import { usePublishedWorkspaceTabs } from '../data/usePublishedWorkspaceTabs'
import { WorkspaceChatDock } from '../design/WorkspaceChatDock'
import { FailureRow } from '../FailureRow'
import { isBabyWorkspace, isOverviewPage } from '../spec/specKinds'
import { useWorkspacePageController, type WorkspacePageController } from './useWorkspacePageController'
import { WorkspaceBody } from './WorkspaceBody'
import { WorkspaceHistorySheet } from './WorkspaceHistorySheet'
import { WorkspaceOptions } from './WorkspaceOptions'
import { WorkspacePageHeader } from './WorkspacePageHeader'

/** The "zu" tab: the pages of the user's own workspace. */
export function CustomWorkspacePage() {
  // Nothing below is mounted until the user is known. The account id is the key, so switching
  // accounts discards all state of the previous user's screen.
  const { user } = useAuth()
  if (!user) return <p className="p-gutter text-sm text-muted-foreground">正在加载zu…</p>
  return (
    <ComposerDockProvider key={user.id}>
      <WorkspaceScreen account={user.id} />
    </ComposerDockProvider>
  )
}

function WorkspaceScreen({ account }: { account: string }) {
  const controller = useWorkspacePageController(account)
  const { data, trial, gallery, preview, previewId, live, segment, isBusy, canWork, online, design } = controller
  const composer = useWorkspaceComposer({
    live,
    segment,
    setSegment: controller.setSegment,
    publish: controller.publish,
    setActionError: controller.setActionError,
  })
  // State instead of a ref, because the element is passed on as `gestureHost`: setting it renders
  // again, so the body receives the element once it exists.
  const [root, setRoot] = useState<HTMLElement | null>(null)
  const content = useRef<HTMLDivElement>(null)
  // Only a wish: the search opens if the workspace also has an overview and nothing is being
  // composed. If composing starts while this is true, the search is hidden and returns afterwards.
  const [isSearching, setIsSearching] = useState(false)
  const layout = useNavLayoutStore((store) => store.layout)
  const { pageActive } = usePageActivity()
  // Ends the search when the user leaves the page, so that it isn't still open on return. The
  // check of `isSearching` keeps this from setting state on every render.
  if (isSearching && !pageActive) setIsSearching(false)

  const isComposing = !!composer.copy
  // True in the gallery and for a version from the history. The live version is then not used as a
  // substitute, for example while the chosen version is still loading.
  const isAside = gallery || !!previewId
  // The order matters: the copy being edited hides everything else, and a version from the history
  // comes before a template.
  const spec = composer.copy ?? preview?.spec ?? trial?.spec ?? (isAside ? undefined : live?.spec)
  // While composing, all pages are listed, even those that the user has hidden from the
  // navigation. Otherwise they couldn't be edited.
  const pages = !spec ? [] : isComposing ? spec.pages : visibleCustomItems(spec.pages, layout)
  // The stored segment may belong to a page that this version doesn't have or that is hidden. The
  // first page is then shown, without changing the segment.
  const pageId = (pages.find(({ id }) => id === segment) ?? pages[0])?.id ?? ''
  const isBaby = !!spec && isBabyWorkspace(spec)
  const hasOverview = isBaby || !!spec?.pages.some(isOverviewPage)
  const title = isComposing ? '组件拼装' : (spec?.title ?? 'zu')
  const isDisabled = isBusy || !canWork

  // The pages on screen aren't always the published ones. `temporary` marks those of a template,
  // of a version from the history or of an unsaved copy, and while offline no account is passed.
  usePublishedWorkspaceTabs({
    account: online ? account : undefined,
    pages,
    temporary: !!trial || !!previewId || isComposing,
  })
  // Changes whenever other content replaces the current one, including when composing starts or
  // ends. The effect below then scrolls to the top, because the old position means nothing in the
  // new content.
  const shownVersion = isComposing ? '' : (preview?.id ?? trial?.id ?? live?.id)
  useEffect(() => {
    content.current?.scrollTo?.(0, 0)
  }, [pageId, shownVersion])

  // A failed action comes before a loading error, since it answers what the user just did.
  const error = controller.actionError || controller.error
  const refresh = () => {
    void controller.reload()
    composer.acceptLive()
  }
  return (
    <PageLayout
      fullHeight
      rootRef={setRoot}
      contentRef={content}
      header={
        <WorkspacePageHeader
          title={title}
          pages={pages}
          pageId={pageId}
          onChange={controller.setSegment}
          actions={
            !isComposing && (
              <WorkspaceOptions
                tools={online && !!live && !trial && !previewId}
                edit={online && !!spec}
                busy={isDisabled}
                apply={
                  online && (trial || preview)
                    ? {
                        label: isBusy ? '应用中…' : trial ? '使用模板' : '应用',
                        disabled: isDisabled,
                        // Serves both the template and the version from the history. `apply` gets
                        // no argument, so the controller has to know which one is shown.
                        onClick: () => void controller.apply(),
                      }
                    : undefined
                }
                onGallery={controller.toggleGallery}
                onBuilder={() => composer.openBuilder('live')}
                onHistory={() => controller.setHistoryOpen(true)}
                onEdit={design.focus}
                onSearch={hasOverview && online ? () => setIsSearching(true) : undefined}
                searchLabel={isBaby ? '搜索育儿记录' : '搜索工作台记录'}
              />
            )
          }
        />
      }
    >
      <Column isBare={isComposing}>
        {!online && <NeedsNetworkNotice feature="zu工作台" />}
        {/* Hidden instead of unmounted while offline, so that a record being edited isn't lost. */}
        <div className={online ? 'contents' : 'hidden'}>
          {data ? (
            <WorkspaceBody
              account={account}
              controller={controller}
              composer={composer}
              spec={spec}
              pages={pages}
              gestureHost={root}
              search={{ isOpen: isSearching && hasOverview && !isComposing, close: () => setIsSearching(false) }}
            />
          ) : (
            !controller.error && <p className="py-10 text-center text-sm text-muted-foreground">正在读取工作台…</p>
          )}
        </div>
        {online && error && <ErrorPanel message={error} disabled={isDisabled} onRefresh={refresh} />}
        {online && isComposing && (
          <ComposerFooter
            busy={isBusy}
            canWork={canWork}
            onCancel={composer.close}
            onSave={() => void composer.save()}
          />
        )}
      </Column>
      {data && !isComposing && (
        <WorkspaceDock {...{ account, controller, pageId }} isBaby={isBaby} hasSpec={!!spec} hidden={!online} />
      )}
      <WorkspaceHistorySheet
        open={controller.historyOpen}
        onClose={() => controller.setHistoryOpen(false)}
        liveId={live?.id}
        onSelect={controller.openHistoryVersion}
      />
      {isComposing && <ComponentLibrarySheet composer={composer} error={controller.actionError} />}
    </PageLayout>
  )
}

/** Adds bottom padding, so that the text field or the tab bar never covers the last lines. */
function Column({ isBare, children }: { isBare: boolean; children: ReactNode }) {
  // Called even if the column is bare, because hooks must run on every render. While composing,
  // the text field isn't rendered, so only the height of the tab bar is kept free.
  const padding = useComposerDockPadding('7rem')
  return (
    <PageContainer
      maxWidth="desktop"
      className="flex grow flex-col gap-5 pt-3"
      style={isBare ? { paddingBottom: 'var(--mobile-tabbar-height)' } : padding}
    >
      {children}
    </PageContainer>
  )
}

interface ErrorPanelProps {
  message: string
  disabled: boolean
  onRefresh: () => void
}

/** Sticks to the bottom of the viewport. Otherwise the user would only see the error at the end of a long page. */
function ErrorPanel({ message, disabled, onRefresh }: ErrorPanelProps) {
  // The padding that the text field needs is used here as a distance from the bottom, so the panel
  // moves up as the field grows.
  const { paddingBottom } = useComposerDockPadding('9rem')
  return (
    <Surface
      variant="raised"
      className="sticky z-sticky rounded-card px-4 py-2.5"
      // The extra 1.5rem keeps the panel clear of the companion figure above the composer.
      style={{ bottom: `calc(${paddingBottom} + 1.5rem)` }}
    >
      <FailureRow message={message} action="刷新工作台" disabled={disabled} onRetry={onRefresh} />
    </Surface>
  )
}

interface WorkspaceDockProps {
  account: string
  controller: WorkspacePageController
  pageId: string
  isBaby: boolean
  hasSpec: boolean
  hidden: boolean
}

/**
 * The text field in which the user adds records or asks for changes of the workspace. On a baby workspace, the normal
 * chat composer is shown until the user chooses to change the workspace.
 */
function WorkspaceDock({ account, controller, pageId, isBaby, hasSpec, hidden }: WorkspaceDockProps) {
  const { design, live, previewId, trial, gallery, addTypedRecord, isBusy, canWork, pending } = controller
  // Records can only be added to the live workspace. A template, a version from the history, the
  // gallery and a blank design don't count as live, even if a live version exists behind them.
  const isLive = !!live && !previewId && !trial && !gallery && !design.isBlank
  // Undefined removes the offer to save the typed text as a record. Otherwise the text goes to the
  // page that is currently shown.
  const offerText = isLive ? (text: string) => addTypedRecord(text, pageId) : undefined
  // A version from the history always gets the design field below, even on a baby workspace,
  // because the text then refers to that version.
  if (isBaby && !previewId && !design.focusSignal)
    return <PageComposer pathname="/custom" segment={pageId} showOnDesktop hidden={hidden} offerText={offerText} />
  // The mode is `create` for a blank design or if there is nothing to change. A template or an
  // older version on screen is enough for `edit`, even without a live workspace. Sending is
  // blocked while another request is pending, but the field stays visible.
  return (
    <WorkspaceChatDock
      account={account}
      scope="home"
      segment={pageId}
      mode={design.isBlank || (!live && !hasSpec) ? 'create' : 'edit'}
      input={design.input}
      setInput={design.setInput}
      onSend={() => design.submit(pageId)}
      disabled={isBusy || !!pending || !canWork}
      focusSignal={design.focusSignal}
      hidden={hidden}
      offerText={offerText}
    />
  )
}
