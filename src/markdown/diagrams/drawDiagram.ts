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

/** More edges than these are drawn only when asked for: they stop the page for a moment. */
const QUICK_EDGES = 60
const MOST_EDGES = 500
const QUICK_LINES = 150
const QUICK_LETTERS = 6000

/** The library cannot draw it without stopping the page. */
export class LargeDiagramError extends Error {}

interface DrawingRequest {
  code: string
  /** Where it will stand: its colours hold. */
  box: HTMLElement
  /** The user asked for it, however long it takes. */
  isAskedFor: boolean
  /** Asked when its turn comes. */
  isWanted: () => boolean
}

/** Draws one diagram after the other, as markup that may stand in the page. Nothing when it is no longer wanted. */
export function drawDiagram(request: DrawingRequest): Promise<string | undefined> {
  const drawing = lastDrawing.then(() => (request.isWanted() ? drawNow(request) : undefined))
  lastDrawing = drawing.catch(() => undefined)
  return drawing
}

async function drawNow({ code, box, isAskedFor, isWanted }: DrawingRequest): Promise<string | undefined> {
  if (!code.trim()) throw new Error('empty diagram')
  // A shape that is a picture is loaded from wherever the text says.
  if (/@\{[^}]*\bimg\b/.test(code)) throw new Error('picture in a diagram')
  if (!isAskedFor && (code.length > QUICK_LETTERS || code.split('\n').length > QUICK_LINES))
    throw new LargeDiagramError()
  const mermaid = await loadMermaid()
  if (!isWanted()) return undefined
  const settings = { ...diagramSettings(box), maxEdges: isAskedFor ? MOST_EDGES : QUICK_EDGES }
  const text = JSON.stringify(settings)
  // One library draws for all diagrams, and starting it anew throws away what it knows.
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
    // While drawing, the library leaves elements of its own in the page.
    document.getElementById(id)?.remove()
    document.getElementById(`d${id}`)?.remove()
  }
}
