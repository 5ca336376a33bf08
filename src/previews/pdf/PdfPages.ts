import type { PDFDocumentProxy, PDFPageProxy, RenderTask } from 'pdfjs-dist'
import { appLogger } from '@/core/log/appLogger'
import { failureText, isAbortLikeError } from '@/core/log/networkFailures'
import { needsRedraw, pdfTargetScale } from './pdfScale'

interface PageBox {
  number: number
  element: HTMLElement
  page?: PDFPageProxy
  canvas?: HTMLCanvasElement
  drawnScale: number
  isNear: boolean
}

const REFRESH_DELAY_MS = 150

/**
 * Shows the pages of a PDF in a column. Only pages near the screen have a canvas, because a phone doesn't have enough
 * memory for hundreds of them. Pages are drawn one at a time, visible ones first.
 */
export class PdfPages {
  private boxes: PageBox[] = []
  private zoom = 1
  private task: RenderTask | undefined
  private isDrawing = false
  private hasEnded = false
  private timer: ReturnType<typeof setTimeout> | undefined
  private readonly near: IntersectionObserver
  private readonly sizes = new ResizeObserver(() => this.refreshSoon())

  constructor(
    private readonly container: HTMLElement,
    private readonly scroller: HTMLElement | null,
    private readonly document: PDFDocumentProxy,
  ) {
    this.near = new IntersectionObserver((entries) => this.updateNearPages(entries), {
      root: scroller,
      rootMargin: '100%',
    })
    this.sizes.observe(container)
  }

  /**
   * Creates the boxes of all pages, calls `onPlaced`, and draws the first page. Until a page is loaded, its box has the
   * proportions of the first one.
   */
  async show(onPlaced: () => void): Promise<void> {
    const first = await this.document.getPage(1)
    if (this.hasEnded) return
    this.boxes = Array.from({ length: this.document.numPages }, (_, at) => this.makeBox(at + 1, first))
    this.boxes[0]!.page = first
    this.boxes[0]!.isNear = true
    this.container.replaceChildren(...this.boxes.map(({ element }) => element))
    onPlaced()
    await this.draw(this.boxes[0]!)
    for (const { element } of this.boxes) this.near.observe(element)
  }

  setZoom(zoom: number): void {
    if (zoom === this.zoom) return
    this.zoom = zoom
    this.refreshSoon()
  }

  end(): void {
    this.hasEnded = true
    clearTimeout(this.timer)
    this.near.disconnect()
    this.sizes.disconnect()
    this.task?.cancel()
    this.boxes.forEach(release)
    this.container.replaceChildren()
  }

  private makeBox(number: number, like: PDFPageProxy): PageBox {
    const element = document.createElement('div')
    element.className = 'pdf-page'
    element.dataset.page = String(number)
    setShape(element, like)
    return { number, element, drawnScale: 0, isNear: false }
  }

  private updateNearPages(entries: readonly IntersectionObserverEntry[]): void {
    for (const { target, isIntersecting } of entries) {
      const box = this.boxes[Number((target as HTMLElement).dataset.page) - 1]
      if (!box) continue
      box.isNear = isIntersecting
      if (isIntersecting) continue
      release(box)
      // Also frees the page's images, which the renderer keeps separately from the canvas.
      box.page?.cleanup()
    }
    void this.drawAll()
  }

  private refreshSoon(): void {
    clearTimeout(this.timer)
    this.timer = setTimeout(() => void this.drawAll(), REFRESH_DELAY_MS)
  }

  private topOfView = (): number => this.scroller?.getBoundingClientRect().top ?? 0

  private scaleFor(page: PDFPageProxy): number {
    const { width, height } = page.getViewport({ scale: 1 })
    const displayWidth = this.container.clientWidth
    return pdfTargetScale({ width, height, displayWidth, zoom: this.zoom, pixelRatio: window.devicePixelRatio })
  }

  private async drawAll(): Promise<void> {
    if (this.isDrawing) return
    this.isDrawing = true
    const failed = new Set<PageBox>()
    for (;;) {
      const waiting = this.boxes.filter(
        (box) => box.isNear && !failed.has(box) && (!box.page || needsRedraw(box.drawnScale, this.scaleFor(box.page))),
      )
      const next =
        waiting.find(({ element }) => element.getBoundingClientRect().bottom > this.topOfView()) ?? waiting[0]
      if (!next || this.hasEnded) break
      try {
        await this.draw(next)
      } catch (failure) {
        if (!isAbortLikeError(failure))
          appLogger.error('[FileMessage] PDF 单页重渲染失败，跳过', { error: failureText(failure), page: next.number })
        failed.add(next)
      }
    }
    this.isDrawing = false
  }

  /** Draws a page. Its old picture stays until the new one is complete. */
  private async draw(box: PageBox): Promise<void> {
    if (!box.page) {
      box.page = await this.document.getPage(box.number)
      setShape(box.element, box.page)
    }
    const scale = this.scaleFor(box.page)
    const viewport = box.page.getViewport({ scale })
    const canvas = document.createElement('canvas')
    canvas.width = Math.max(1, Math.floor(viewport.width))
    canvas.height = Math.max(1, Math.floor(viewport.height))
    this.task = box.page.render({ canvas, viewport })
    await this.task.promise
    // If the user has scrolled far away meanwhile, the new canvas isn't kept: its memory would never be released.
    if (this.hasEnded || !box.isNear) return
    release(box)
    box.canvas = canvas
    box.drawnScale = scale
    box.element.replaceChildren(canvas)
  }
}

function setShape(element: HTMLElement, page: PDFPageProxy): void {
  const { width, height } = page.getViewport({ scale: 1 })
  element.style.aspectRatio = `${width} / ${height}`
}

/** Setting a canvas to size 0 frees its memory at once, also in Safari. */
function release(box: PageBox): void {
  if (!box.canvas) return
  box.canvas.width = 0
  box.canvas.height = 0
  box.canvas.remove()
  box.canvas = undefined
  box.drawnScale = 0
}
