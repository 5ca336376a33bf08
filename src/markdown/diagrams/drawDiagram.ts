import { cleanDrawing } from './cleanDrawing'
import { diagramSettings } from './diagramSettings'

type Mermaid = (typeof import('mermaid'))['default']

let loading: Promise<Mermaid> | undefined
let configuration = ''
let drawings = 0
let lastDrawing: Promise<unknown> = Promise.resolve()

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

/** Larger diagrams are drawn only if the user asks for it, because they block the page for a moment. */
const QUICK_EDGES = 60
const MAX_EDGES = 500
const QUICK_LINES = 150
const QUICK_LETTERS = 6000

/** The diagram is too large to be drawn without blocking the page. */
export class LargeDiagramError extends Error {}

interface DrawingRequest {
  code: string
  /** The element that will contain the drawing. Its theme colours are used. */
  box: HTMLElement
  /** The user has asked for the drawing, however long it takes. */
  isAskedFor: boolean
  /** Whether the drawing is still needed. Checked just before it starts, because it may have waited for others. */
  isWanted: () => boolean
}

/** Draws one diagram after the other. Resolves with sanitised markup, or undefined if it is no longer needed. */
export function drawDiagram(request: DrawingRequest): Promise<string | undefined> {
  const drawing = lastDrawing.then(() => (request.isWanted() ? drawNow(request) : undefined))
  lastDrawing = drawing.catch(() => undefined)
  return drawing
}

async function drawNow({ code, box, isAskedFor, isWanted }: DrawingRequest): Promise<string | undefined> {
  if (!code.trim()) throw new Error('empty diagram')
  // Diagrams with an image shape are refused, because the browser would load the picture from any address in the text.
  if (/@\{[^}]*\bimg\b/.test(code)) throw new Error('picture in a diagram')
  if (!isAskedFor && (code.length > QUICK_LETTERS || code.split('\n').length > QUICK_LINES))
    throw new LargeDiagramError()
  const mermaid = await loadMermaid()
  if (!isWanted()) return undefined
  const settings = { ...diagramSettings(box), maxEdges: isAskedFor ? MAX_EDGES : QUICK_EDGES }
  const text = JSON.stringify(settings)
  // All diagrams share one library. `initialize` resets its state, so it is only called when the settings change.
  if (text !== configuration) {
    mermaid.initialize(settings)
    configuration = text
  }
  const id = `markdown-diagram-${++drawings}`
  try {
    return cleanDrawing((await mermaid.render(id, code)).svg)
  } catch (failure) {
    if (!isAskedFor && /edge limit exceeded/i.test(String(failure))) throw new LargeDiagramError()
    throw failure
  } finally {
    // The library may leave its temporary elements in the page.
    document.getElementById(id)?.remove()
    document.getElementById(`d${id}`)?.remove()
  }
}
