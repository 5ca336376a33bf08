import { contentOffset } from '@/ui/layout/contentOffset'
import { nearestScroller } from '@/ui/layout/nearScroller'
import { lastRange, nextRange, rangeAround, type RowRange } from './rowRange'

interface Host {
  draw: (part: RowRange) => void
  /** Like `draw`, but with low priority, so that the render doesn't interrupt a scroll. */
  drawSoon: (part: RowRange) => void
  indexOf: (rowId: string) => number
  /** Called when the first row of the whole list is near the top of the view. */
  onTop: () => void
}

const TOP_PX = 100
const RESTED_MS = 150

/**
 * Virtualises a long list: only the rows around the viewport are rendered, and padding takes the place of all others.
 * When the rows above the viewport change their height, the padding is changed by the same amount, so nothing moves on
 * the screen. The scroll position is only changed if the padding is too small for that, because a change would interrupt
 * the user's scrolling.
 */
export class VirtualRows {
  private part = lastRange(0)
  private host: Host | undefined
  private list: HTMLElement | null = null
  private view: HTMLElement | null = null
  private readonly room = { above: 0, below: 0 }
  private height = 0
  private isAtEnd = false
  /** The scroll position when `place` was measured. */
  private top = 0
  /** The first visible row, with its distance from the start and from the end of the list. */
  private place: { row: HTMLElement; before: number; after: number } | undefined
  /**
   * The row to scroll to as soon as the list contains it: to the middle of the view, or `top` px below its upper edge.
   */
  private wanted: { id: string; top?: number } | undefined
  /**
   * Set while rows in a distant part of the list are rendered. Afterwards the view is scrolled to the end of the list
   * ('end'), or stays where it is ('here').
   */
  private jump: 'here' | 'end' | undefined
  private hasJumped = false
  private resting: ReturnType<typeof setTimeout> | undefined
  private frame = 0
  private changes: MutationObserver | undefined
  private release: () => void = () => undefined

  constructor(
    /** The attribute that holds a row's id. */
    private readonly idAttribute: string,
    /** New rows are added at the end, as in a chat: a view that shows the end stays at the end. */
    private readonly followsEnd: boolean,
  ) {}

  /** Ref callback for an element after the last row. */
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
      if (this.hasJumped) this.resting = setTimeout(this.arrive, RESTED_MS)
    }
    view.addEventListener('scroll', follow, { passive: true })
    // Rows also grow between two renders, when their pictures and link titles have loaded. So the list itself is
    // observed.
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

  /** Called after each render of the list, before the browser paints. */
  settle(part: RowRange, host: Host): void {
    const hasNews = part.total > this.part.total
    const isFirstNew = !part.start && this.part.start > 0
    const { jump, view } = this
    Object.assign(this, { part, host, jump: undefined })
    if (!this.list || !view?.clientHeight) return
    // If the user has just scrolled up, the list must not jump back to its end.
    const hasLeft = view.scrollTop < this.top - 1 && this.distanceToEnd() > 1
    /**
     * The scroll position before the browser lowered it. Browsers do so if fewer rows are rendered than before, because
     * the list is then shorter for a moment.
     */
    const pushedFrom = view.scrollTop < this.top && !hasLeft ? this.top : undefined
    if (jump) this.land(jump)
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

  /** Scrolls a row to the middle of the view, or to its top. */
  show(id: string, edge?: 'top'): void {
    this.wanted = { id, top: edge && 0 }
    this.showWanted()
  }

  showEnd(): void {
    const { end, total } = this.part
    if (end < total) this.jumpTo(lastRange(total), 'end')
  }

  private jumpTo(part: RowRange, jump: 'here' | 'end' = 'here'): void {
    this.jump = jump
    this.hasJumped = true
    this.host?.draw(part)
  }

  /**
   * Called when the scrolling after a jump has stopped. If it stopped close to the end, it was meant to reach the end,
   * but rows rendered meanwhile may have made the list longer. The view is then scrolled to the end.
   */
  private arrive = (): void => {
    const view = this.view!
    this.hasJumped = false
    if (this.part.end === this.part.total && this.distanceToEnd() < view.clientHeight)
      view.scrollTop = view.scrollHeight
  }

  /**
   * Sets the padding after a jump. The list keeps its height, so that a smooth scroll to the end still arrives there.
   */
  private land(jump: typeof this.jump): void {
    const view = this.view!
    const { above, below, drawn, usual } = this.hidden()
    const room = this.height - drawn
    /** How far the list itself is scrolled, without other content above it. */
    const scrolled = Math.max(0, view.scrollTop - contentOffset(view, this.list!))
    const before = below ? Math.min(scrolled, room - below * usual) : room
    this.setPadding(above && before, below && room - (above && before))
    if (jump === 'end') view.scrollTop = view.scrollHeight
  }

  private showWanted(): void {
    const { view, wanted, part } = this
    const index = wanted ? this.host!.indexOf(wanted.id) : -1
    if (!view || !wanted || index < 0) return
    const row = this.rows().find((each) => each.getAttribute(this.idAttribute) === wanted.id)
    if (!row) return this.jumpTo(rangeAround(index, part.total))
    this.wanted = undefined
    this.hasJumped = false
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
      this.setPadding(above * usual, below * usual)
      view.scrollTop += room.above
    } else if (place.row.isConnected) {
      const { before, after } = this.measure(place.row)
      /** New rows that aren't rendered yet have no padding so far, so the space for them is estimated. */
      const roomFor = (count: number, left: number) =>
        hasNews && left < (count * usual) / 4 ? count * usual : count && left
      this.setPadding(
        roomFor(above, room.above - (before - place.before)),
        roomFor(below, room.below - (after - place.after)),
      )
      if (pushedFrom !== undefined) view.scrollTop = pushedFrom
      this.scrollAlong()
    } else if (hasNews && !this.isAtEnd) {
      // So many new rows have arrived that the row in `place` isn't rendered any more. The list scrolls back to it.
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

  private setPadding(above: number, below: number): void {
    const { room, list } = this
    room.above = Math.max(0, above)
    room.below = Math.max(0, below)
    list!.style.paddingTop = `${room.above}px`
    list!.style.paddingBottom = `${room.below}px`
    this.changes?.takeRecords()
  }

  private rows = (): HTMLElement[] => [...this.list!.querySelectorAll<HTMLElement>(`[${this.idAttribute}]`)]

  /** The number of rows that aren't rendered, and the average height of a rendered one. */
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
    // The viewport is beyond the rendered rows: the user drags the scroll bar, or a scroll to the end is under way.
    if (start && above < -height) return this.jumpTo(rangeAround(start * (1 + above / room.above), total))
    if (end < total && below < -height) {
      // If the user has scrolled to the end, the list is scrolled there again after the render. In between, the browser
      // may lower the scroll position, because fewer rows are rendered.
      const jump = this.distanceToEnd() < 2 ? 'end' : 'here'
      return this.jumpTo(rangeAround(end - (total - end) * (below / room.below), total), jump)
    }
    const next = nextRange(part, {
      height,
      above,
      below,
      countAbove: (distance) => boxes.filter((box) => top - box.bottom > distance).length,
      countBelow: (distance) => boxes.filter((box) => box.top - bottom > distance).length,
    })
    if (next.start !== start || next.end !== end) this.host!.drawSoon(next)
  }
}
