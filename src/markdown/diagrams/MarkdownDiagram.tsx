import { useEffect, useRef, useState } from 'react'
import { whenServerReturns } from '@/core/link/whenServerReturns'
import { appLogger } from '@/core/log/appLogger'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { useWideContent } from '@/ui/useWideContent'
import { drawDiagram, LargeDiagramError } from './drawDiagram'

type Drawing = { state: 'loading' | 'error' | 'large' } | { state: 'ready'; svg: string }

interface MarkdownDiagramProps {
  code: string
  className?: string
}

/** Draws a Mermaid diagram in the colours of the theme. If this fails or would take long, the source is shown. */
export function MarkdownDiagram({ code, className }: MarkdownDiagramProps) {
  const [askedFor, setAskedFor] = useState<string>()
  const isAskedFor = askedFor === code
  return (
    <Diagram
      key={`${isAskedFor} ${code}`}
      code={code}
      className={className}
      isAskedFor={isAskedFor}
      onAsk={() => setAskedFor(code)}
    />
  )
}

interface DiagramProps extends MarkdownDiagramProps {
  /** The user has asked for the drawing, however long it takes. */
  isAskedFor: boolean
  onAsk: () => void
}

function Diagram({ code, className, isAskedFor, onAsk }: DiagramProps) {
  const box = useRef<HTMLDivElement>(null)
  const [drawing, setDrawing] = useState<Drawing>({ state: 'loading' })

  useEffect(() => {
    let latest = 0
    let stopWaiting: (() => void) | undefined
    const draw = async () => {
      const mine = ++latest
      const isWanted = () => mine === latest
      try {
        const svg = await drawDiagram({ code, box: box.current!, isAskedFor, isWanted })
        if (svg !== undefined && isWanted()) setDrawing({ state: 'ready', svg })
      } catch (failure) {
        if (!isWanted()) return
        const isLarge = failure instanceof LargeDiagramError
        if (!isLarge)
          appLogger.warn('[MarkdownDiagram] A diagram failed, its source is shown', { error: String(failure) })
        setDrawing({ state: isLarge ? 'large' : 'error' })
        // Offline, the drawing library itself may not have loaded, so this tries again when the server can be reached.
        if (!isLarge) stopWaiting ??= whenServerReturns(() => void draw())
      }
    }
    void draw()
    // When the theme changes, the old drawing stays until the new one is ready.
    const themeObserver = new MutationObserver(() => void draw())
    themeObserver.observe(document.documentElement, { attributeFilter: ['data-theme', 'data-custom-theme'] })
    return () => {
      latest = -1
      themeObserver.disconnect()
      stopWaiting?.()
    }
  }, [code, isAskedFor])

  return (
    <div
      ref={box}
      role="group"
      aria-label="Markdown 流程图"
      data-state={drawing.state}
      className={cn('my-3', className)}
    >
      {drawing.state === 'ready' && <DiagramPicture svg={drawing.svg} />}
      {(drawing.state === 'error' || drawing.state === 'large') && (
        <div className="rounded-inner border border-border">
          <div className="flex items-center gap-2 border-b border-border px-3 py-2 text-xs text-muted-foreground">
            <span className="font-mono">mermaid</span>
            {drawing.state === 'error' ? '图表渲染失败，已按源码展示' : '图表较大，先按源码展示'}
            {drawing.state === 'large' && (
              <Button variant="secondary" size="xs" className="ml-auto" onClick={onAsk}>
                画成图
              </Button>
            )}
          </div>
          <pre className="max-h-80 overflow-auto p-3 font-mono text-xs">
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

function DiagramPicture({ svg }: { svg: string }) {
  const scroller = useWideContent<HTMLDivElement>('流程图，可以左右滚动')
  return (
    <div {...scroller} className="overflow-x-auto rounded-inner border border-border p-3 contain-paint">
      <div className="mx-auto w-max" dangerouslySetInnerHTML={{ __html: svg }} />
    </div>
  )
}
