import { useEffect, useEffectEvent, useRef } from 'react'
import { useLocation } from 'wouter'
import { selectWithoutPressing } from './selectWithoutPressing'
import { turnPagesByKey } from './turnPagesByKey'

/** The rows of some lists can be reached by arrows only. */
const PRESSABLE = 'a[href], button, [tabindex]'
const FIELD = 'input, textarea, select, [contenteditable="true"]'
const OVERLAY = '[role$="dialog"], [role="menu"], [role="listbox"]'
const PAGE = '[data-page]'
const SHOWN_PAGE = `${PAGE}:not([inert])`
const KEPT_PAGE = '[data-page]:not([data-page="current"])'
const TITLE = 'h1'
const COMPOSER = 'textarea[data-chat-input]'
/** A dialog that closes gives the focus back by itself, a moment after it has gone. */
const SETTLE_MS = 50
const GIVE_UP_MS = 5_000
/** What was pressed rests while it works, and comes back. */
const REST_MS = 1_000

/** Where something stood that has left the page. */
interface Gap {
  parent: Node
  before: Node | null
  after: Node | null
  /** Which of the buttons it was that left together, such as the second one of a row. */
  index: number
}

interface Place {
  element: HTMLElement
  /** Where the app was when it got the focus. */
  path: string
  gap?: Gap
  /** It cannot be pressed since then. */
  restsSince?: number
}

/**
 * The keyboard never starts again from nowhere: the focus of a row that was deleted goes to its neighbour, that
 * of a button which was busy comes back, and on a new page it stands at the title, which a screen reader then says.
 */
export function FocusKeeper() {
  const [path] = useLocation()
  const isFirst = useRef(true)
  const keeper = useRef<LostFocus>(undefined)
  const followPath = useEffectEvent(() => {
    // The first page may have been left before this code has arrived.
    const isWhereItBegan = isFirst.current && path === openedPath()
    isFirst.current = false
    if (!isWhereItBegan) keeper.current?.enterPage()
  })
  useEffect(() => {
    keeper.current = new LostFocus()
    return () => keeper.current?.end()
  }, [])
  useEffect(() => followPath(), [path])
  useEffect(turnPagesByKey, [])
  useEffect(selectWithoutPressing, [])
  return null
}

/** The path of the page that the browser itself has opened. */
function openedPath(): string {
  const [opening] = performance.getEntriesByType('navigation')
  return new URL(opening?.name ?? window.location.href).pathname
}

class LostFocus {
  /** In the page, and in what lies over it: a row may go while a dialog asks about it. */
  private inPage: Place | undefined
  private inOverlay: Place | undefined
  /** The main pages stay as they were left. */
  private readonly lastOfPage = new WeakMap<Element, HTMLElement>()
  private timer: ReturnType<typeof setTimeout> | undefined
  private readonly changes = new MutationObserver((records) => this.noteChanges(records))

  constructor() {
    document.addEventListener('focusin', this.noteFocus)
    document.addEventListener('pointerdown', this.notePress, true)
    if (document.activeElement?.closest(SHOWN_PAGE)) this.note(document.activeElement)
  }

  end(): void {
    document.removeEventListener('focusin', this.noteFocus)
    document.removeEventListener('pointerdown', this.notePress, true)
    this.changes.disconnect()
    clearTimeout(this.timer)
  }

  enterPage(): void {
    // A page that is there at once takes the focus before this hears of the new path.
    if (this.inPage?.path !== window.location.pathname) this.forget()
    this.seekTitle()
  }

  /** A page may come late, and the field that one writes in takes the focus by itself. */
  private seekTitle(end = Date.now() + GIVE_UP_MS): void {
    clearTimeout(this.timer)
    this.timer = setTimeout(() => {
      // An overlay of the page before closes with it, on a slow device later than this.
      const isCovered = document.activeElement?.closest(OVERLAY)
      if (!isCovered && (!isLost() || takePage(this.lastOfPage))) return
      if (Date.now() < end) this.seekTitle(end)
      else if (!isCovered) document.getElementById('main-content')?.focus({ preventScroll: true })
    }, SETTLE_MS)
  }

  private forget(): void {
    this.inPage = this.inOverlay = undefined
    this.changes.disconnect()
  }

  /** A press on the ground takes the focus away on purpose; one on what has the focus already does not. */
  private readonly notePress = ({ target }: PointerEvent): void => {
    if (isLost() || !document.activeElement?.contains(target as Node)) this.forget()
  }

  private readonly noteFocus = ({ target }: FocusEvent): void => this.note(target)

  private note(target: EventTarget | null): void {
    if (!(target instanceof HTMLElement)) return
    const place = { element: target, path: window.location.pathname }
    if (target.closest(OVERLAY)) this.inOverlay = place
    else {
      this.inPage = place
      this.inOverlay = undefined
      const page = target.closest(KEPT_PAGE)
      if (page) this.lastOfPage.set(page, target)
    }
    this.watch()
  }

  /** Only what stands around the two places: the rest of the page may change as often as it likes. */
  private watch(): void {
    this.changes.disconnect()
    for (const place of [this.inPage, this.inOverlay]) {
      if (!place) continue
      // Some buttons are only hidden, on phones for one.
      this.changes.observe(place.element, { attributeFilter: ['disabled', 'class'] })
      for (let parent = place.element.parentNode; parent; parent = parent.parentNode)
        this.changes.observe(parent, { childList: true })
    }
  }

  private noteChanges(records: readonly MutationRecord[]): void {
    for (const { target, removedNodes, previousSibling, nextSibling } of records)
      for (const place of [this.inPage, this.inOverlay]) {
        const { element } = place ?? {}
        const gone = element && [...removedNodes].find((node) => node.contains(element))
        if (!gone || element.isConnected) continue
        const index = gone instanceof Element ? [...gone.querySelectorAll(PRESSABLE)].indexOf(element) : 0
        place!.gap = { parent: target, before: previousSibling, after: nextSibling, index }
      }
    clearTimeout(this.timer)
    this.timer = setTimeout(() => this.restore(), SETTLE_MS)
  }

  private restore(): void {
    if (!isLost()) return
    // The title of a page that was still loading is replaced by the title of the loaded one.
    if (this.inPage?.gap && this.inPage.element.matches(TITLE)) return this.seekTitle()
    for (const place of [this.inOverlay, this.inPage]) {
      if (!place) continue
      const { element, gap } = place
      if (gap && element.matches(COMPOSER)) {
        if (takeComposer()) return
        place.restsSince ??= Date.now()
        if (Date.now() < place.restsSince + REST_MS) {
          this.timer = setTimeout(() => this.restore(), SETTLE_MS)
          return
        }
      }
      if (element.isConnected ? take(element) : gap && takeNeighbour(gap)) return
      if (!element.isConnected || !element.matches(':disabled')) continue
      // It can be pressed again soon.
      if (element.matches('[aria-busy="true"]')) return
      place.restsSince ??= Date.now()
      const rest = place.restsSince + REST_MS - Date.now()
      if (rest > 0) {
        this.timer = setTimeout(() => this.restore(), rest)
        return
      }
    }
    if (this.inPage) this.seekTitle()
  }
}

const isLost = (): boolean => !document.activeElement || document.activeElement === document.body

function take(element: HTMLElement): boolean {
  element.focus({ preventScroll: true })
  return document.activeElement === element
}

/** Each segment of a page has a composer of its own: whoever could write in one can write in the next. */
const takeComposer = (): boolean => [...document.querySelectorAll<HTMLElement>(`${SHOWN_PAGE} ${COMPOSER}`)].some(take)

/** The row after the gap, else the one before it, else what stands next around the list. Another page is no neighbour. */
function takeNeighbour({ parent, before, after, index }: Gap): boolean {
  for (let around: Node | null = parent; around instanceof Element && around !== document.body;) {
    // Of rows that go together, the next one may be gone too.
    const next = after?.parentNode === around ? after : before?.parentNode === around ? null : around.firstChild
    for (let row = next; row; row = row.nextSibling) if (takeWithin(row, index)) return true
    const previous = before?.parentNode === around ? before : null
    for (let row = previous; row; row = row.previousSibling) if (takeWithin(row, index)) return true
    ;({ previousSibling: before, nextSibling: after } = around)
    around = around.parentNode
  }
  return false
}

function takeWithin(row: Node, index: number): boolean {
  if (!(row instanceof HTMLElement)) return false
  const all = [...(row.matches(PRESSABLE) ? [row] : []), ...row.querySelectorAll<HTMLElement>(PRESSABLE)]
  const like = all[Math.max(0, index)]
  return (like && take(like)) || all.some(take)
}

/** What was used last on a page that is kept, else the title. */
function takePage(lastOfPage: WeakMap<Element, HTMLElement>): boolean {
  const page = document.querySelector(SHOWN_PAGE) ?? document.body
  const last = lastOfPage.get(page)
  return (last && !last.matches(FIELD) && take(last)) || takeTitle(page)
}

function takeTitle(page: Element): boolean {
  const titles = [...page.querySelectorAll<HTMLElement>(TITLE), ...page.querySelectorAll<HTMLElement>('h2')]
  return titles.some((title) => {
    // The settings have their navigation beside them, which is there before the page.
    if (title.closest('nav')) return false
    title.tabIndex = -1
    title.style.outline = 'none'
    return take(title)
  })
}
