import { useEffect, useEffectEvent, useRef } from 'react'
import { useLocation } from 'wouter'
import { ignoreClickAfterSelection } from './ignoreClickAfterSelection'
import { scrollPageByKey } from './scrollPageByKey'

/** Includes `tabindex="-1"`, because the rows of some lists can only be reached by arrow keys. */
const PRESSABLE = 'a[href], button, [tabindex]'
const FIELD = 'input, textarea, select, [contenteditable="true"]'
const OVERLAY = '[role$="dialog"], [role="menu"], [role="listbox"]'
const PAGE = '[data-page]'
const SHOWN_PAGE = `${PAGE}:not([inert])`
const KEPT_PAGE = '[data-page]:not([data-page="current"])'
const TITLE = 'h1'
const COMPOSER = 'textarea[data-chat-input]'
/** A dialog that closes returns the focus by itself, a moment after it was removed. This code has to wait for that. */
const SETTLE_MS = 50
const GIVE_UP_MS = 5_000
/**
 * How long to wait for an element that can't take the focus at the moment, such as a button that is disabled while its
 * action is running.
 */
const WAIT_MS = 1_000

/** The position of an element that was removed from the page. */
interface Gap {
  parent: Node
  before: Node | null
  after: Node | null
  /** The index of the element among the buttons that were removed with it, for example the second one of a row. */
  index: number
}

interface Place {
  element: HTMLElement
  /** The path of the app when the element got the focus. */
  path: string
  gap?: Gap
  /** The time since which the element can't take the focus. */
  waitingSince?: number
}

/**
 * Makes sure that keyboard users never lose the focus. If the focused row is deleted, its neighbour gets the focus. A
 * button that was disabled while it was busy gets it back. On a new page the title gets it, and screen readers then
 * read the title aloud.
 */
export function FocusKeeper() {
  const [path] = useLocation()
  const isFirst = useRef(true)
  const keeper = useRef<LostFocus>(undefined)
  const followPath = useEffectEvent(() => {
    // The page with which the app was opened keeps its focus. `isFirst` alone can't tell which page this is: the user
    // may have gone to another one before this code was loaded.
    const isOpenedPage = isFirst.current && path === openedPath()
    isFirst.current = false
    if (!isOpenedPage) keeper.current?.enterPage()
  })
  useEffect(() => {
    keeper.current = new LostFocus()
    return () => keeper.current?.end()
  }, [])
  useEffect(() => followPath(), [path])
  useEffect(scrollPageByKey, [])
  useEffect(ignoreClickAfterSelection, [])
  return null
}

/** The path of the page with which the browser has opened the app. */
function openedPath(): string {
  const [opening] = performance.getEntriesByType('navigation')
  return new URL(opening?.name ?? window.location.href).pathname
}

class LostFocus {
  /**
   * The element focused last in the page, and the one focused last in a dialog or menu above it. If a dialog deletes a
   * row of the page, the focus returns to the neighbour of that row after the dialog has closed.
   */
  private inPage: Place | undefined
  private inOverlay: Place | undefined
  /** The element focused last on each main page. These pages stay mounted when the user leaves them. */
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
    // Forgets the focused element of the previous page. If the new page has already focused one of its fields, that one
    // is kept.
    if (this.inPage?.path !== window.location.pathname) this.forget()
    this.focusTitleSoon()
  }

  /**
   * Moves the focus to the title of the new page once it is rendered, unless a field there has taken the focus by
   * itself.
   */
  private focusTitleSoon(end = Date.now() + GIVE_UP_MS): void {
    clearTimeout(this.timer)
    this.timer = setTimeout(() => {
      // On a slow device, a dialog or menu of the previous page may still be open now. The title gets the focus after
      // it has closed.
      const isCovered = document.activeElement?.closest(OVERLAY)
      if (!isCovered && (!isFocusLost() || focusPage(this.lastOfPage))) return
      if (Date.now() < end) this.focusTitleSoon(end)
      else if (!isCovered) document.getElementById('main-content')?.focus({ preventScroll: true })
    }, SETTLE_MS)
  }

  private forget(): void {
    this.inPage = this.inOverlay = undefined
    this.changes.disconnect()
  }

  /**
   * A press on the background removes the focus on purpose, so it isn't restored. A press inside the focused element
   * changes nothing.
   */
  private readonly notePress = ({ target }: PointerEvent): void => {
    if (isFocusLost() || !document.activeElement?.contains(target as Node)) this.forget()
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

  /**
   * Observes only `inPage`, `inOverlay` and the elements around them, so that other changes of the page cost nothing.
   */
  private watch(): void {
    this.changes.disconnect()
    for (const place of [this.inPage, this.inOverlay]) {
      if (!place) continue
      // Observes `class` too, because a button may be hidden by a class instead of being removed.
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
    if (!isFocusLost()) return
    // When a page has finished loading, it gets a new title element. If the old one had the focus, the new one gets it.
    if (this.inPage?.gap && this.inPage.element.matches(TITLE)) return this.focusTitleSoon()
    for (const place of [this.inOverlay, this.inPage]) {
      if (!place) continue
      const { element, gap } = place
      if (gap && element.matches(COMPOSER)) {
        if (focusComposer()) return
        place.waitingSince ??= Date.now()
        if (Date.now() < place.waitingSince + WAIT_MS) {
          this.timer = setTimeout(() => this.restore(), SETTLE_MS)
          return
        }
      }
      if (element.isConnected ? tryFocus(element) : gap && focusNeighbour(gap)) return
      if (!element.isConnected || !element.matches(':disabled')) continue
      // A busy button is enabled again when its action has ended, and gets the focus then.
      if (element.matches('[aria-busy="true"]')) return
      place.waitingSince ??= Date.now()
      const rest = place.waitingSince + WAIT_MS - Date.now()
      if (rest > 0) {
        this.timer = setTimeout(() => this.restore(), rest)
        return
      }
    }
    if (this.inPage) this.focusTitleSoon()
  }
}

const isFocusLost = (): boolean => !document.activeElement || document.activeElement === document.body

function tryFocus(element: HTMLElement): boolean {
  element.focus({ preventScroll: true })
  return document.activeElement === element
}

/**
 * Focuses the composer of the page. Each segment has its own composer. If the user switches to another segment while
 * typing, the new composer gets the focus.
 */
const focusComposer = (): boolean =>
  [...document.querySelectorAll<HTMLElement>(`${SHOWN_PAGE} ${COMPOSER}`)].some(tryFocus)

/**
 * Focuses the row after the gap, otherwise the one before it, otherwise the nearest element around the list. Elements
 * of other pages don't count.
 */
function focusNeighbour({ parent, before, after, index }: Gap): boolean {
  for (let around: Node | null = parent; around instanceof Element && around !== document.body;) {
    // `after` and `before` may have been removed together with the element. If both are gone, the search begins at the
    // first row.
    const next = after?.parentNode === around ? after : before?.parentNode === around ? null : around.firstChild
    for (let row = next; row; row = row.nextSibling) if (focusWithin(row, index)) return true
    const previous = before?.parentNode === around ? before : null
    for (let row = previous; row; row = row.previousSibling) if (focusWithin(row, index)) return true
    ;({ previousSibling: before, nextSibling: after } = around)
    around = around.parentNode
  }
  return false
}

function focusWithin(row: Node, index: number): boolean {
  if (!(row instanceof HTMLElement)) return false
  const all = [...(row.matches(PRESSABLE) ? [row] : []), ...row.querySelectorAll<HTMLElement>(PRESSABLE)]
  const like = all[Math.max(0, index)]
  return (like && tryFocus(like)) || all.some(tryFocus)
}

/** Focuses the element that was used last on a main page, otherwise the title. */
function focusPage(lastOfPage: WeakMap<Element, HTMLElement>): boolean {
  const page = document.querySelector(SHOWN_PAGE) ?? document.body
  const last = lastOfPage.get(page)
  return (last && !last.matches(FIELD) && tryFocus(last)) || focusTitle(page)
}

function focusTitle(page: Element): boolean {
  const titles = [...page.querySelectorAll<HTMLElement>(TITLE), ...page.querySelectorAll<HTMLElement>('h2')]
  return titles.some((title) => {
    // Skips the title of the settings navigation, which is rendered before the page.
    if (title.closest('nav')) return false
    title.tabIndex = -1
    title.style.outline = 'none'
    return tryFocus(title)
  })
}
