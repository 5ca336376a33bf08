import { contentOffset } from '@/ui/layout/contentOffset'
import { nearestScroller } from '@/ui/layout/nearScroller'
import { lastPart, nextPart, partAround, type DrawnPart } from './drawnPart'

interface Host {
  draw: (part: DrawnPart) => void
  /** In the breaks that a moving list leaves. */
  drawSoon: (part: DrawnPart) => void
  indexOf: (rowId: string) => number
  /** The first row of all comes into view. */
  onTop: () => void
}

const TOP_PX = 100
const RESTED_MS = 150

/**
 * Keeps the rows around the reader in the page, and room for all others. What changes above the reader is taken from
 * that room. Only when there is too little of it, the view scrolls along: that would end a scroll under way.
 */
export class DrawnRows {
  private part = lastPart(0)
  private host: Host | undefined
  private list: HTMLElement | null = null
  private view: HTMLElement | null = null
  private readonly room = { above: 0, below: 0 }
  private height = 0
  private isAtEnd = false
  /** Where the view stood then. */
  private top = 0
  /** What the user looks at, with its distance from the beginning and from the end. */
  private place: { row: HTMLElement; before: number; after: number } | undefined
  /** A row that is to come into view as soon as the list has it: in the middle, or so far below the upper edge. */
  private wanted: { id: string; top?: number } | undefined
  /** The next rows lie elsewhere; perhaps the view is to follow them to the end. */
  private leap: 'here' | 'end' | undefined
  private hasLeapt = false
  private resting: ReturnType<typeof setTimeout> | undefined
  private frame = 0
  private changes: MutationObserver | undefined
  private release: () => void = () => undefined

  constructor(
    /** Where a row's element has its id. */
    private readonly idAttribute: string,
    /** The list grows there, and a view at its end stays at the end. */
    private readonly followsEnd: boolean,
  ) {}

  /** Takes an element that stands behind the last row. */
  attach = (last: HTMLElement | null): void => {
    this.release()
    const list = last?.parentElement ?? null
    const view = last && nearestScroller(last)
    Object.assign(this, { list, view, room: { above: 0, below: 0 }, place: undefined })
    if (!list || !view) return
    const follow = () => {
      this.askForMore()
      this.lookSoon()
      clearTimeout(this.resting)
      if (this.hasLeapt) this.resting = setTimeout(this.arrive, RESTED_MS)
    }
    view.addEventListener('scroll', follow, { passive: true })
    // Rows grow by themselves: pictures and the titles of links come late.
    this.changes = new MutationObserver(() => this.keepPlace())
    this.changes.observe(list, { subtree: true, childList: true, characterData: true, attributeFilter: ['style'] })
    const sizes = new ResizeObserver(this.scrollAlong)
    sizes.observe(list)
    this.release = () => {
      view.removeEventListener('scroll', follow)
      this.changes?.disconnect()
      sizes.disconnect()
      cancelAnimationFrame(this.frame)
      clearTimeout(this.resting)
      this.frame = 0
    }
  }

  /** Called when other rows have been drawn, before the browser paints them. */
  settle(part: DrawnPart, host: Host): void {
    const hasNews = part.total > this.part.total
    const isFirstNew = !part.start && this.part.start > 0
    const { leap, view } = this
    Object.assign(this, { part, host, leap: undefined })
    if (!this.list || !view?.clientHeight) return
    // The view may have been moved away from the end since.
    const hasLeft = view.scrollTop < this.top - 1 && this.distanceToEnd() > 1
    /** With fewer rows the list is short for a moment, and the browser moves the view up. */
    const pushedFrom = view.scrollTop < this.top && !hasLeft ? this.top : undefined
    if (leap) this.land(leap)
    else this.keepPlace(hasNews, pushedFrom)
    if (this.isAtEnd && !hasLeft && part.end === part.total) view.scrollTop = view.scrollHeight
    this.showWanted()
    this.notePlace()
    if (isFirstNew) this.askForMore()
    this.lookSoon()
  }

  private askForMore(): void {
    if (!this.part.start && this.view!.scrollTop < TOP_PX) this.host?.onTop()
  }

  /** Brings a row into the middle of the view, or to its top. */
  show(id: string, edge?: 'top'): void {
    this.wanted = { id, top: edge && 0 }
    this.showWanted()
  }

  showEnd(): void {
    const { end, total } = this.part
    if (end < total) this.leapTo(lastPart(total), 'end')
  }

  private leapTo(part: DrawnPart, leap: 'here' | 'end' = 'here'): void {
    this.leap = leap
    this.hasLeapt = true
    this.host?.draw(part)
  }

  /** A leap close to the end was meant to reach it; the end may have moved away on the way. */
  private arrive = (): void => {
    const view = this.view!
    this.hasLeapt = false
    if (this.part.end === this.part.total && this.distanceToEnd() < view.clientHeight)
      view.scrollTop = view.scrollHeight
  }

  /** The list keeps its length, so that a scroll on its way to the end arrives there. */
  private land(leap: typeof this.leap): void {
    const view = this.view!
    const { above, below, drawn, usual } = this.hidden()
    const room = this.height - drawn
    /** Something may stand over the list. */
    const scrolled = Math.max(0, view.scrollTop - contentOffset(view, this.list!))
    const before = below ? Math.min(scrolled, room - below * usual) : room
    this.keepRoom(above && before, below && room - (above && before))
    if (leap === 'end') view.scrollTop = view.scrollHeight
  }

  private showWanted(): void {
    const { view, wanted, part } = this
    const index = wanted ? this.host!.indexOf(wanted.id) : -1
    if (!view || !wanted || index < 0) return
    const row = this.rows().find((each) => each.getAttribute(this.idAttribute) === wanted.id)
    if (!row) return this.leapTo(partAround(index, part.total))
    this.wanted = undefined
    this.hasLeapt = false
    const room = wanted.top ?? (view.clientHeight - row.offsetHeight) / 2
    view.scrollTop = contentOffset(view, row) - room
    this.notePlace()
  }

  private keepPlace(hasNews = false, pushedFrom?: number): void {
    const { place, room, view } = this
    if (!view?.clientHeight) return
    const { above, below, usual } = this.hidden()
    if (!place) {
      // The list has just been opened, at one of its ends.
      this.keepRoom(above * usual, below * usual)
      view.scrollTop += room.above
    } else if (place.row.isConnected) {
      const { before, after } = this.measure(place.row)
      /** Rows that have just come, and are not drawn yet, have no room so far. */
      const roomFor = (count: number, left: number) =>
        hasNews && left < (count * usual) / 4 ? count * usual : count && left
      this.keepRoom(
        roomFor(above, room.above - (before - place.before)),
        roomFor(below, room.below - (after - place.after)),
      )
      if (pushedFrom !== undefined) view.scrollTop = pushedFrom
      this.scrollAlong()
    } else if (hasNews && !this.isAtEnd) {
      // So many rows have come that it is not drawn any more.
      const id = place.row.getAttribute(this.idAttribute)!
      if (this.host!.indexOf(id) >= 0) this.wanted ??= { id, top: place.before - this.top }
    }
  }

  private scrollAlong = (): void => {
    const { view, place } = this
    if (!view?.clientHeight || !place?.row.isConnected) return
    const now = this.measure(place.row)
    const moved = now.before - place.before
    if (Math.abs(moved) >= 1) view.scrollTop += moved
    Object.assign(place, now)
  }

  private keepRoom(above: number, below: number): void {
    const { room, list } = this
    room.above = Math.max(0, above)
    room.below = Math.max(0, below)
    list!.style.paddingTop = `${room.above}px`
    list!.style.paddingBottom = `${room.below}px`
    this.changes?.takeRecords()
  }

  private rows = (): HTMLElement[] => [...this.list!.querySelectorAll<HTMLElement>(`[${this.idAttribute}]`)]

  /** How many rows are not drawn, and how high a row usually is. */
  private hidden() {
    const { start, end, total } = this.part
    const drawn = this.list!.offsetHeight - this.room.above - this.room.below
    return { above: start, below: total - end, drawn, usual: drawn / Math.max(1, end - start) }
  }

  private measure = (row: HTMLElement) => ({
    before: contentOffset(this.view!, row),
    after: this.list!.getBoundingClientRect().bottom - row.getBoundingClientRect().top,
  })

  private notePlace(): void {
    const { top } = this.view!.getBoundingClientRect()
    const rows = this.rows()
    const row = rows.find((each) => each.getBoundingClientRect().bottom > top) ?? rows.at(-1)
    this.place = row && { row, ...this.measure(row) }
    this.height = this.list!.offsetHeight
    this.top = this.view!.scrollTop
    this.isAtEnd = this.followsEnd && this.part.end === this.part.total && this.distanceToEnd() < 2
  }

  private distanceToEnd = (): number => this.view!.scrollHeight - this.view!.scrollTop - this.view!.clientHeight

  private lookSoon(): void {
    this.frame ||= requestAnimationFrame(() => {
      this.frame = 0
      if (this.view?.clientHeight) this.look()
    })
  }

  private look(): void {
    this.notePlace()
    const boxes = this.rows().map((row) => row.getBoundingClientRect())
    if (!boxes.length) return
    const { part, room } = this
    const { start, end, total } = part
    const { top, bottom, height } = this.view!.getBoundingClientRect()
    const above = top - boxes[0]!.top
    const below = boxes.at(-1)!.bottom - bottom
    // The scroll bar is pulled, or the list is on its way to the end.
    if (start && above < -height) return this.leapTo(partAround(start * (1 + above / room.above), total))
    if (end < total && below < -height) {
      // The browser moves the view up when fewer rows than before are drawn.
      const leap = this.distanceToEnd() < 2 ? 'end' : 'here'
      return this.leapTo(partAround(end - (total - end) * (below / room.below), total), leap)
    }
    const next = nextPart(part, {
      height,
      above,
      below,
      countAbove: (distance) => boxes.filter((box) => top - box.bottom > distance).length,
      countBelow: (distance) => boxes.filter((box) => box.top - bottom > distance).length,
    })
    if (next.start !== start || next.end !== end) this.host!.drawSoon(next)
  }
}
