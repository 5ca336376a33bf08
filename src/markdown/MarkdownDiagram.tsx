import { useEffect, useRef, useState } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { cn } from '@/ui/cn'

type Mermaid = (typeof import('mermaid'))['default']

let loading: Promise<Mermaid> | undefined
let configuration = ''
let drawings = 0

/** Loads the drawing library once; a load that failed is tried again by the next diagram. */
function loadMermaid(): Promise<Mermaid> {
  loading ??= import('mermaid').then(
    (module) => module.default,
    (failure: unknown) => {
      loading = undefined
      throw failure
    },
  )
  return loading
}

type Drawing = { state: 'loading' | 'error' } | { state: 'ready'; svg: string }

/** A diagram drawn in the colours of the theme; what cannot be drawn shows its source. */
export function MarkdownDiagram({ code, className }: { code: string; className?: string }) {
  const box = useRef<HTMLDivElement>(null)
  const [drawing, setDrawing] = useState<Drawing>({ state: 'loading' })

  useEffect(() => {
    let isCurrent = true
    let latest = 0
    const draw = async () => {
      const id = `markdown-diagram-${++drawings}`
      latest = drawings
      const mine = latest
      const isWanted = () => isCurrent && mine === latest
      setDrawing({ state: 'loading' })
      try {
        const svg = await drawDiagram(id, code, box.current!)
        if (isWanted()) setDrawing({ state: 'ready', svg })
      } catch (failure) {
        if (!isWanted()) return
        appLogger.warn('[MarkdownDiagram] 图表渲染失败，已按源码展示', { error: String(failure) })
        setDrawing({ state: 'error' })
      } finally {
        removeLeftovers(id)
      }
    }
    void draw()
    const themeObserver = new MutationObserver(() => void draw())
    themeObserver.observe(document.documentElement, { attributeFilter: ['data-theme', 'data-custom-theme'] })
    return () => {
      isCurrent = false
      themeObserver.disconnect()
    }
  }, [code])

  return (
    <div
      ref={box}
      role="group"
      aria-label="Markdown 流程图"
      data-state={drawing.state}
      className={cn('my-3', className)}
    >
      {drawing.state === 'ready' && (
        <div className="overflow-x-auto rounded-inner border border-border p-3">
          <div className="mx-auto w-max" dangerouslySetInnerHTML={{ __html: drawing.svg }} />
        </div>
      )}
      {drawing.state === 'error' && (
        <div className="rounded-inner border border-border">
          <p className="flex gap-2 border-b border-border px-3 py-2 text-xs text-muted-foreground">
            <span className="font-mono">mermaid</span>图表渲染失败，已按源码展示
          </p>
          <pre className="overflow-x-auto p-3 font-mono text-xs">
            <code>{code}</code>
          </pre>
        </div>
      )}
      {drawing.state === 'loading' && (
        <p className="flex min-h-20 items-center justify-center rounded-inner border border-dashed border-border text-xs text-muted-foreground">
          流程图渲染中…
        </p>
      )}
    </div>
  )
}

async function drawDiagram(id: string, code: string, box: HTMLElement): Promise<string> {
  if (!code.trim()) throw new Error('empty diagram')
  const wanted = diagramColors(box)
  const mermaid = await loadMermaid()
  const text = JSON.stringify(wanted)
  // One library draws for all diagrams, and starting it anew throws away what it knows.
  if (text !== configuration) {
    mermaid.initialize(wanted)
    configuration = text
  }
  return (await mermaid.render(id, code)).svg
}

/** While drawing, the library leaves elements of its own in the page. */
function removeLeftovers(id: string): void {
  const isShown = (element: HTMLElement | null) => element?.closest('[aria-label="Markdown 流程图"]')
  for (const element of [document.getElementById(id), document.getElementById(`d${id}`)])
    if (!isShown(element)) element?.remove()
}

function diagramColors(box: HTMLElement) {
  const style = getComputedStyle(box)
  const read = (name: string, otherwise: string) => style.getPropertyValue(name).trim() || otherwise
  const background = read('--background', 'rgba(15, 15, 25, 1)')
  const foreground = read('--foreground', 'rgba(248, 250, 252, 1)')
  const card = read('--card', 'rgba(30, 25, 45, 1)')
  const border = read('--border', 'rgba(75, 70, 90, 1)')
  const primary = read('--primary', 'rgba(139, 92, 246, 1)')
  const fontFamily = style.fontFamily || 'inherit'
  return {
    startOnLoad: false,
    securityLevel: 'strict' as const,
    suppressErrorRendering: true,
    theme: 'base' as const,
    fontFamily,
    flowchart: { htmlLabels: true, curve: 'basis' as const, useMaxWidth: false },
    themeVariables: {
      darkMode: isDark(background),
      background,
      fontFamily,
      fontSize: '14px',
      primaryColor: card,
      primaryTextColor: foreground,
      primaryBorderColor: primary,
      secondaryColor: card,
      secondaryTextColor: foreground,
      secondaryBorderColor: border,
      tertiaryColor: background,
      tertiaryTextColor: foreground,
      tertiaryBorderColor: border,
      lineColor: primary,
      textColor: foreground,
      mainBkg: card,
      nodeBorder: primary,
      nodeTextColor: foreground,
      clusterBkg: background,
      clusterBorder: border,
      titleColor: foreground,
      edgeLabelBackground: background,
    },
  }
}

function isDark(color: string): boolean {
  const hex = /^#([\da-f]{2})([\da-f]{2})([\da-f]{2})$/i.exec(color)
  const channels = hex
    ? hex.slice(1).map((part) => parseInt(part, 16))
    : /^rgba?\(/.test(color)
      ? color.match(/[\d.]+/g)!.map(Number)
      : [0, 0, 0]
  const [red = 0, green = 0, blue = 0] = channels
  return (0.2126 * red + 0.7152 * green + 0.0722 * blue) / 255 < 0.5
}
