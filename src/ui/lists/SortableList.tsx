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
  type Modifier,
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
import { clamp } from '@/core/clamp'
import { PromptKeyboardSensor } from './PromptKeyboardSensor'

interface SortableListProps {
  /** In the order in which they are shown. */
  ids: readonly string[]
  /** One item was dropped on the place of another. */
  onMove: (id: string, onto: string) => void
  /** The items are arranged in a grid. */
  isGrid?: boolean
  /** Each item has a drag handle with the class `touch-none`: touching the handle drags at once and never scrolls. */
  hasHandles?: boolean
  disabled?: boolean
  children: ReactNode
}

const INSTRUCTIONS: ScreenReaderInstructions = {
  draggable: '按空格键拿起，用方向键移动，再按空格键放下，按 Esc 取消',
}

/** The position that a screen reader announces, such as "第 2 项，共 5 项". By default dnd-kit announces the ids. */
function placeOf(entry: Active | Over): string {
  const place = entry.data.current?.sortable as { index: number; items: unknown[] } | undefined
  // A drop target below the items, which moves an item to the end, has no position.
  return place ? `第 ${place.index + 1} 项，共 ${place.items.length} 项` : '末尾'
}

/** What a screen reader says while an item is moved. `nameOf` returns the name of an item. */
export const dragAnnouncements = (nameOf: (id: string) => string = () => '') => {
  const announcements: Announcements = {
    onDragStart: ({ active }) => `已拿起${nameOf(String(active.id))}，${placeOf(active)}`,
    // Fires right after `onDragStart` and replaces its text, so it names the item as well.
    onDragOver: ({ active, over }) => (over ? `${nameOf(String(active.id))}移到${placeOf(over)}` : undefined),
    onDragEnd: ({ active, over }) => (over ? `已放下${nameOf(String(active.id))}，${placeOf(over)}` : '已放回原处'),
    onDragCancel: () => '已取消，放回原处',
  }
  return { screenReaderInstructions: INSTRUCTIONS, announcements }
}

const WORDS = dragAnnouncements()

/** A touch that lasts this long is no tap any more. */
const LONG_PRESS_MS = 500

/**
 * Whether a drag was only a tap that took longer than the delay of the touch sensor. After a drag dnd-kit suppresses
 * the click, so this function dispatches a new one.
 */
export function endsAsTap({ activatorEvent, delta }: DragEndEvent): boolean {
  const release = window.event
  const isTap =
    activatorEvent.type === 'touchstart' &&
    Math.hypot(delta.x, delta.y) < 10 &&
    // Uses the times of the touch events, because a slow phone may handle the release much later.
    (release?.timeStamp ?? performance.now()) - activatorEvent.timeStamp < LONG_PRESS_MS
  if (isTap) {
    // Suppresses the browser's own click. On a slow device it could arrive after dnd-kit has stopped suppressing
    // clicks, and the item would be clicked twice.
    release?.preventDefault()
    // dnd-kit suppresses clicks for 50 ms after a drag, so the new one comes a little later.
    const click = new MouseEvent('click', { bubbles: true, cancelable: true })
    setTimeout(() => activatorEvent.target!.dispatchEvent(click), 60)
  }
  return isTap
}

/**
 * Keeps the middle of the dragged item inside the list. Below the list, the item would make the page longer. The page
 * would then scroll without end while the mouse is below the window.
 */
const stayInList: Modifier = ({ transform, draggingNodeRect: item, containerNodeRect: list }) => {
  if (!item || !list) return transform
  const [middleX, middleY] = [item.left + item.width / 2, item.top + item.height / 2]
  return {
    ...transform,
    x: clamp(transform.x, list.left - middleX, list.right - middleX),
    y: clamp(transform.y, list.top - middleY, list.bottom - middleY),
  }
}

/**
 * A list that the user can reorder: with the mouse at once, by touch after a short press, so that the page can still be
 * scrolled, and with the keyboard by the space bar and arrow keys.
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
      modifiers={[stayInList]}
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
  /** For the item's element. It must be a direct child of the list's element, because it can't be dragged out of its parent. */
  item: { ref: (element: HTMLElement | null) => void; style: CSSProperties }
  /** For the element that starts the drag: a handle, or the item itself. */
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

/** The list after a drop: the item takes the place of the other, and those between move by one. */
export function moveOnto<Item>(items: readonly Item[], item: Item, onto: Item): Item[] {
  const to = items.indexOf(onto)
  const from = items.indexOf(item)
  if (from < 0 || to < 0) return [...items]
  const others = items.filter((each) => each !== item)
  others.splice(to, 0, item)
  return others
}
