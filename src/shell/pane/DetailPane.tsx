import { ChevronLeft, Maximize2, Minimize2, X } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { PageActivityProvider } from '@/core/activity/PageActivity'
import { ReadPlaceContext } from '@/core/navigation/usePageKey'
import { cn } from '@/ui/cn'
import { HEADER_ICON_BUTTON_CLASS, HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { PageVisitMarker } from '../navigation/PageVisitMarker'
import { lookupDetailPaneKind } from './detailPaneKinds'
import { DetailPanePlaceholder } from './DetailPanePlaceholder'
import { DetailPaneResizeHandle } from './DetailPaneResizeHandle'
import { isDetailPaneFullscreen, useDetailPaneStore } from './detailPaneStore'
import { detailPaneEntryKey, detailPaneTitle, paneSupportsFullscreen, type DetailPaneEntry } from './paneEntry'
import { useDetailPaneSync } from './useDetailPaneSync'

/** The key under which viewing an entry is recorded as a visit. Private files are never recorded. */
function visitKey(entry: DetailPaneEntry): string | undefined {
  if (entry.kind === 'file' || entry.kind === 'image') return entry.vaultMode ? undefined : `detail:${entry.kind}`
  if (entry.kind === 'webpage') return '/pages'
  const routes: Record<string, string> = { diary: '/diary-detail', goal: '/goal-detail', star: '/star-detail' }
  return entry.kind === 'entity' ? routes[entry.entity] : undefined
}

/** The pane isn't shown on every page, so the user may also leave its record by going to another page. */
function readPlaceInPane(): string {
  const top = useDetailPaneStore.getState().stack.at(-1)
  return `${window.location.pathname} ${top ? detailPaneEntryKey(top) : ''}`
}

const MAX_SLIDE_MS = 500

/** The detail pane beside the page. It shows one entry at a time, and has a button back to the previous one. */
export function DetailPane() {
  const body = useRef<HTMLDivElement>(null)
  useDetailPaneSync(body)
  const { stack, pop, close, toggleFullscreen } = useDetailPaneStore()
  const isZoomed = useDetailPaneStore(isDetailPaneFullscreen)
  const [actionsHost, setActionsHost] = useState<HTMLElement | null>(null)
  const top = stack[stack.length - 1]
  // While the pane slides out, it keeps its content.
  const [shown, setShown] = useState(stack)
  if (top && stack !== shown) setShown(stack)
  const isLeaving = !top && shown.length > 0
  useEffect(() => {
    if (!isLeaving) return undefined
    // Removes the content after the animation. Otherwise it would stay in the hidden pane, even if the user has moved
    // it to the private space in the meantime.
    const timer = setTimeout(() => setShown([]), MAX_SLIDE_MS)
    return () => clearTimeout(timer)
  }, [isLeaving])
  const layers = top ? stack : shown
  const entry = layers.at(-1)
  if (!entry) return null

  const isOpen = top !== undefined
  const kind = lookupDetailPaneKind(entry.kind)
  const title = detailPaneTitle(entry)
  const visit = isOpen ? visitKey(entry) : undefined
  return (
    <aside
      aria-label="详情面板"
      data-detail-pane
      aria-hidden={!isOpen}
      inert={!isOpen}
      className="relative flex h-full min-w-0 flex-col border-l border-border bg-card [--velmorine-icon-paper:var(--card)]"
    >
      {!isZoomed && isOpen && <DetailPaneResizeHandle />}
      <header data-keep-clear className="flex h-header shrink-0 items-center gap-1 border-b border-border pr-4 pl-5">
        {stack.length > 1 && (
          <HeaderIconButton ariaLabel="返回上一层" title="返回上一层" onClick={pop} className="-ml-2">
            <ChevronLeft />
          </HeaderIconButton>
        )}
        <h2 title={title} className="min-w-0 flex-1 truncate text-lg font-semibold">
          {title}
        </h2>
        {kind?.actions?.({ entry, isOpen })}
        <div ref={setActionsHost} className="contents" />
        {paneSupportsFullscreen(entry) && (
          <button
            type="button"
            aria-label={isZoomed ? '退出放大' : '放大'}
            aria-pressed={isZoomed}
            title={isZoomed ? '退出放大（Esc）' : '放大'}
            onClick={toggleFullscreen}
            className={HEADER_ICON_BUTTON_CLASS}
          >
            {isZoomed ? <Minimize2 /> : <Maximize2 />}
          </button>
        )}
        <HeaderIconButton ariaLabel="关闭详情面板" title="关闭（Esc）" onClick={close}>
          <X />
        </HeaderIconButton>
      </header>
      <div className="relative min-h-0 flex-1">
        {layers.map((layer, depth) => {
          const isTop = layer === entry
          // A file stays mounted below entries that were opened from it, so that the user finds it unchanged when going
          // back.
          if (!isTop && layer.kind !== 'file') return null
          const view = lookupDetailPaneKind(layer.kind)?.view
          return (
            <div
              key={depth}
              ref={isTop ? body : undefined}
              role="group"
              aria-label={detailPaneTitle(layer)}
              tabIndex={-1}
              inert={!isTop}
              className={cn('absolute inset-0 overflow-y-auto outline-none', !isTop && 'invisible')}
            >
              <PageActivityProvider active={isOpen && isTop}>
                {isTop && visit && <PageVisitMarker pageKey={visit} viewKey={detailPaneEntryKey(entry)} />}
                <ReadPlaceContext value={readPlaceInPane}>
                  {view?.({ entry: layer, headerActionsHost: isTop ? actionsHost : null }) ?? (
                    <DetailPanePlaceholder entry={layer} />
                  )}
                </ReadPlaceContext>
              </PageActivityProvider>
            </div>
          )
        })}
      </div>
    </aside>
  )
}
