/*
 * Keeps which domain and which star are open, and derives everything else from these two. The
 * graph becomes a sky in `useSky`, `useDrawnSky` picks and arranges the visible part, and the
 * result goes to the SVG, the simulation and the panel. Presses in the drawing and in the panel
 * use the same setters, so both stay in step. The back button, Escape and the back interceptor all
 * end in `goBack`, which closes the star before the domain.
 */
import { ArrowLeft, Crosshair } from 'lucide-react'
import { useEffect, useRef, useState, type KeyboardEvent } from 'react'
import { usePageActivity } from '@/core/activity/PageActivity'
import { useBackInterceptor } from '@/core/navigation/useBackInterceptor'
import type { GraphVisualization } from '@/services/GraphApi'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { NO_PANEL_SWIPE_ATTR } from '@/ui/page/swipePanels'
import { SkyCamera } from './SkyCamera'
import { SkyBackdrop, SkyDomains } from './SkyDomains'
import { SkyStars } from './SkyStars'
import { buildStarSky, domainNamed, focusStarSky, SKY, type Selection, type Sky } from './starSky'
import { StarSkyPanel } from './StarSkyPanel'
import { useSkySimulation } from './useSkySimulation'
import './starSky.css'

/** The user's stars as a sky with six domains. The user first opens a domain, then a star. */
export function StarSkyView({ nodes, edges }: GraphVisualization) {
  const sky = useSky(nodes, edges)
  const [domain, setDomain] = useState<string>()
  const [selection, setSelection] = useState<Selection>()
  // Looked up again on each render, so a star that is gone from a new graph counts as not
  // selected, even while `selection` still holds its id.
  const selected = sky.stars.find(({ id }) => id === selection?.id)
  const drawn = useDrawnSky(sky, domain, selected && selection)
  const canvas = useRef<HTMLDivElement>(null)
  const [isAway, setIsAway] = useState(false)
  // The initialiser runs once per mount, so the camera survives each render. It can keep
  // `setIsAway` because React never replaces a state setter.
  const [camera] = useState(() => new SkyCamera(setIsAway))
  // Must stay above the next effect: React runs effects in this order, so the camera is attached
  // before it is first told where to look.
  useEffect(() => camera.attach(canvas.current!), [camera])
  useEffect(() => camera.lookAt(domain ? domainNamed(domain) : undefined), [camera, domain])
  useSkySimulation(canvas, drawn, !domain)

  // When the user opens or closes a domain or a star, the pressed button may disappear. The sky then gets the focus.
  // Otherwise it would receive no more key events.
  const region = useRef<HTMLElement>(null)
  // Identifies what is open, such as "技术 undefined" for a domain without a star. It is also the
  // key of the panel, so each change mounts the panel anew and its list starts from the top.
  const level = `${domain} ${selected?.id}`
  const shownLevel = useRef(level)
  useEffect(() => {
    // The body is the active element when the focused button was removed. Focus that is still on
    // an existing element isn't moved. On the first run both levels are equal, so opening the page
    // doesn't take the focus.
    if (shownLevel.current !== level && document.activeElement === document.body)
      region.current!.focus({ preventScroll: true })
    shownLevel.current = level
  }, [level])

  const focus = (next: string | undefined) => {
    setDomain(next)
    // Needed besides the `lookAt` effect: pressing the domain that is already open doesn't change
    // the state, so that effect wouldn't run.
    camera.reset()
  }
  // Closes one level and returns whether there was one. With a star open in 生活, the first call
  // leaves 生活 open, the second shows all domains, and a third returns false.
  const goBack = (): boolean => {
    if (!domain && !selected) return false
    setSelection(undefined)
    // `selected` is still the value from this render, although the selection was just cleared.
    if (!selected) focus(undefined)
    return true
  }
  const { pageActive, segmentActive } = usePageActivity()
  useBackInterceptor(() => pageActive && segmentActive && goBack())
  const takeKey = (event: KeyboardEvent) => {
    if (event.ctrlKey || event.metaKey) return
    // Keys that aren't handled here are stopped too, so handlers further up don't react to them.
    // Combinations with Ctrl or Meta have already been let through.
    event.stopPropagation()
    if (event.key === 'Escape') goBack()
  }

  const linked = new Set(drawn.edges.flatMap(({ source, target }) => [source, target]))
  // With a domain and a star open, `drawn.edges` holds only the star's own relations, so `linked`
  // is the star and its neighbours. `filter` returns a new array, so sorting it leaves `sky.stars`
  // in its order. Without a domain or a star the list is empty.
  const listed = selected
    ? drawn.stars.filter(({ id }) => id !== selected.id && linked.has(id))
    : sky.stars.filter((star) => star.domain === domain).sort((a, b) => b.connections - a.connections)
  return (
    <section
      ref={region}
      tabIndex={-1}
      aria-label="2D 星空"
      data-no-segment-keys
      onKeyDown={takeKey}
      className="star-sky min-h-0 grow outline-none"
    >
      <div className="star-sky-parts">
        <div className="star-sky-stage">
          <SkyBackdrop isDimmed={!!selected} />
          <div
            ref={canvas}
            role="group"
            aria-label="六大星团交互画布"
            className="star-sky-canvas"
            // A drag also ends with a click, which must not select anything.
            onClickCapture={(event) => camera.hasMoved && event.stopPropagation()}
            {...{ [NO_PANEL_SWIPE_ATTR]: '' }}
          >
            <svg viewBox={`0 0 ${SKY.width} ${SKY.height}`} className="size-full overflow-visible">
              <g className="star-sky-view">
                <SkyDomains sky={sky} focused={domain} onFocus={focus} />
                <SkyStars drawn={drawn} focused={domain} selectedId={selected?.id} onSelect={setSelection} />
                {domain && !selected && !listed.length && <EmptyDomain name={domain} />}
              </g>
            </svg>
          </div>
          <div className="relative flex min-h-9 items-center gap-1 px-gutter pt-1 text-sm text-muted-foreground">
            {domain && (
              <HeaderIconButton
                ariaLabel={selected ? '清除岚汐选中' : '返回六大星域'}
                onClick={goBack}
                className="-ml-2"
              >
                <ArrowLeft />
              </HeaderIconButton>
            )}
            {domain ? `${domain}星团` : '六大星域'}
            {isAway && (
              <HeaderIconButton ariaLabel="回到中心" title="回到中心" onClick={camera.reset} className="-mr-2 ml-auto">
                <Crosshair />
              </HeaderIconButton>
            )}
          </div>
        </div>
        <StarSkyPanel
          key={level}
          sky={sky}
          focused={domain}
          selected={selected}
          listed={listed}
          onFocus={focus}
          onSelect={setSelection}
        />
      </div>
    </section>
  )
}

function EmptyDomain({ name }: { name: string }) {
  const { x, y } = domainNamed(name)
  return (
    <text x={x} y={y} className="sky-waiting">
      这片星域正在等待你的故事
    </text>
  )
}

/** As long as the graph is the same, the stars keep the positions to which they have moved. */
function useSky(nodes: GraphVisualization['nodes'], edges: GraphVisualization['edges']): Sky {
  const [held, setHeld] = useState(() => ({ nodes, edges, sky: buildStarSky(nodes, edges) }))
  // Compares references, so new arrays with the same content build a new sky. useSkySimulation
  // then starts again from the initial positions.
  if (held.nodes === nodes && held.edges === edges) return held.sky
  const sky = buildStarSky(nodes, edges)
  // Setting state while rendering makes React render again at once. The check above then succeeds,
  // which ends the loop.
  setHeld({ nodes, edges, sky })
  return sky
}

function useDrawnSky(sky: Sky, domain: string | undefined, selection: Selection | undefined): Sky {
  const draw = () => ({ sky, domain, selection, drawn: focusStarSky(sky, domain, selection) })
  const [held, setHeld] = useState(draw)
  // Arranging tries many places for each star, so renders for other reasons, such as `isAway`,
  // reuse the result. Selecting the same star again passes a new object and arranges anew.
  if (held.sky === sky && held.domain === domain && held.selection === selection) return held.drawn
  const next = draw()
  setHeld(next)
  return next.drawn
}
