import { nearestScroller } from '../layout/nearScroller'

/** The position of a rendered item in the window. */
export interface ItemPlace {
  id: string
  top: number
  height: number
}

/** The items are the elements with "data-item-id". */
export const readItemPlaces = (list: HTMLElement): ItemPlace[] =>
  [...list.querySelectorAll<HTMLElement>('[data-item-id]')].map((item) => {
    const { top, height } = item.getBoundingClientRect()
    return { id: item.dataset.itemId!, top, height }
  })

/**
 * Keeps the user's place in a list. When items above are added, deleted or resized, the visible items would move. So the
 * list is scrolled by the same distance.
 */
export class ScrollAnchor {
  /** The item that keeps its position comes first. The others are needed if it is deleted. */
  private places: ItemPlace[] = []
  /** The scroll position when `places` were read. */
  private scrollTop = 0

  /**
   * Call this when the list has been scrolled, and after `restore`. Returns the id of the item that keeps its position:
   * the item that was opened last if its upper edge is visible, otherwise the topmost one. While the top of the list is
   * visible there is none, so that new items appear there.
   */
  note(list: HTMLElement, openedId?: string, places = readItemPlaces(list)): string | undefined {
    const scroller = nearestScroller(list) ?? document.documentElement
    const frame = scroller.getBoundingClientRect()
    // Other items may have moved to the top without any scrolling by the user, who still looks at the same one.
    const sameId = scroller.scrollTop === this.scrollTop ? this.places[0]?.id : undefined
    const rank = ({ id, top }: ItemPlace) => {
      if (top < frame.top || top >= frame.bottom) return 3
      return id === openedId ? 0 : id === sameId ? 1 : 2
    }
    const distance = ({ top }: ItemPlace) => Math.abs(top - frame.top)
    const isTopVisible = list.getBoundingClientRect().top >= frame.top
    this.places = isTopVisible
      ? []
      : [...places].sort((one, other) => rank(one) - rank(other) || distance(one) - distance(other))
    this.scrollTop = scroller.scrollTop
    return this.places[0]?.id
  }

  /** Call this after the list was rendered with other items or sizes, before the browser paints. */
  restore(list: HTMLElement): void {
    const scroller = nearestScroller(list)
    if (!this.places.length || !scroller) return
    const tops = new Map(readItemPlaces(list).map(({ id, top }) => [id, top]))
    const before = this.places.find(({ id }) => tops.has(id))
    const moved = before ? tops.get(before.id)! - before.top : 0
    if (Math.abs(moved) < 1) return
    scroller.scrollTop += moved
    this.scrollTop = scroller.scrollTop
  }
}
