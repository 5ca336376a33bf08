import {
  closestCenter,
  DndContext,
  MouseSensor,
  PointerSensor,
  TouchSensor,
  useSensor,
  useSensors,
  type Active,
  type Announcements,
  type DragEndEvent,
  type Over,
  type ScreenReaderInstructions,
} from '@dnd-kit/core'
import {
  rectSortingStrategy,
  SortableContext,
  sortableKeyboardCoordinates,
  useSortable,
  verticalListSortingStrategy,
} from '@dnd-kit/sortable'
import { CSS } from '@dnd-kit/utilities'
import type { CSSProperties, HTMLAttributes, ReactNode } from 'react'
import { PromptKeyboardSensor } from './PromptKeyboardSensor'

interface SortableListProps {
  /** In the order in which they are shown. */
  ids: readonly string[]
  /** One item was dropped on the place of another. */
  onMove: (id: string, onto: string) => void
  /** Items that stand in rows beside each other. */
  isGrid?: boolean
  /** Each item has a handle of its own with `touch-none`: a finger on it means to drag, not to scroll. */
  hasHandles?: boolean
  disabled?: boolean
  children: ReactNode
}

const INSTRUCTIONS: ScreenReaderInstructions = {
  draggable: '按空格键拿起，用方向键移动，再按空格键放下，按 Esc 取消',
}

/** "第 2 项，共 5 项": the ids mean nothing to a person. */
function placeOf(entry: Active | Over): string {
  const place = entry.data.current?.sortable as { index: number; items: unknown[] } | undefined
  // Below the items there may be a place that takes one to the end.
  return place ? `第 ${place.index + 1} 项，共 ${place.items.length} 项` : '末尾'
}

/** What a screen reader says while an item is moved. `nameOf` tells which one it is. */
export const dragWords = (nameOf: (id: string) => string = () => '') => {
  const announcements: Announcements = {
    onDragStart: ({ active }) => `已拿起${nameOf(String(active.id))}，${placeOf(active)}`,
    // Heard right after the first: it names the item as well.
    onDragOver: ({ active, over }) => (over ? `${nameOf(String(active.id))}移到${placeOf(over)}` : undefined),
    onDragEnd: ({ active, over }) => (over ? `已放下${nameOf(String(active.id))}，${placeOf(over)}` : '已放回原处'),
    onDragCancel: () => '已取消，放回原处',
  }
  return { screenReaderInstructions: INSTRUCTIONS, announcements }
}

const WORDS = dragWords()

/** Pressed this long without a move, a finger means no tap any more. */
const LONG_PRESS_MS = 500

/** Says whether a drag was only a tap that took longer than its delay. The kit swallows the click: it comes after all. */
export function endsAsTap({ activatorEvent, delta }: DragEndEvent): boolean {
  const release = window.event
  const isTap =
    activatorEvent.type === 'touchstart' &&
    Math.hypot(delta.x, delta.y) < 10 &&
    // By the finger's time: a slow phone hears of the release much later.
    (release?.timeStamp ?? performance.now()) - activatorEvent.timeStamp < LONG_PRESS_MS
  if (isTap) {
    // Where drawing takes long, the browser's own click would get through as well.
    release?.preventDefault()
    // The kit lets one through after 50 ms.
    const click = new MouseEvent('click', { bubbles: true, cancelable: true })
    setTimeout(() => activatorEvent.target!.dispatchEvent(click), 60)
  }
  return isTap
}

/**
 * Items that are put in order by hand: a mouse moves them at once, a finger after a short rest, so that the page
 * still scrolls, and the keyboard by the space bar and arrow keys.
 */
export function SortableList({ ids, onMove, isGrid = false, disabled = false, ...props }: SortableListProps) {
  const keyboard = useSensor(PromptKeyboardSensor, { coordinateGetter: sortableKeyboardCoordinates })
  const byItem = useSensors(
    useSensor(MouseSensor, { activationConstraint: { distance: 8 } }),
    useSensor(TouchSensor, { activationConstraint: { delay: 200, tolerance: 6 } }),
    keyboard,
  )
  const byHandle = useSensors(useSensor(PointerSensor, { activationConstraint: { distance: 5 } }), keyboard)
  const drop = (drag: DragEndEvent) => {
    const { active, over } = drag
    if (!endsAsTap(drag) && over && over.id !== active.id) onMove(String(active.id), String(over.id))
  }
  return (
    <DndContext
      sensors={props.hasHandles ? byHandle : byItem}
      collisionDetection={closestCenter}
      accessibility={WORDS}
      onDragEnd={drop}
    >
      <SortableContext
        items={[...ids]}
        strategy={isGrid ? rectSortingStrategy : verticalListSortingStrategy}
        disabled={disabled}
      >
        {props.children}
      </SortableContext>
    </DndContext>
  )
}

interface SortableItem {
  /** For the item's element. */
  item: { ref: (element: HTMLElement | null) => void; style: CSSProperties }
  /** For what is gripped: a handle, or the item itself. */
  handle: HTMLAttributes<HTMLElement> & { ref: (element: HTMLElement | null) => void }
  isDragging: boolean
}

/** One item of a `SortableList`. */
export function useSortableItem(id: string): SortableItem {
  const { setNodeRef, setActivatorNodeRef, transform, transition, isDragging, attributes, listeners } = useSortable({
    id,
    attributes: { roleDescription: '可拖动排序' },
  })
  return {
    item: { ref: setNodeRef, style: { transform: CSS.Translate.toString(transform), transition } },
    handle: { ref: setActivatorNodeRef, ...attributes, ...listeners },
    isDragging,
  }
}

/** The list after a drop: the item takes the place of the other, and those between move up. */
export function moveOnto<Item>(items: readonly Item[], item: Item, onto: Item): Item[] {
  const to = items.indexOf(onto)
  const from = items.indexOf(item)
  if (from < 0 || to < 0) return [...items]
  const others = items.filter((each) => each !== item)
  others.splice(to, 0, item)
  return others
}
