import type { Spec } from '@json-render/core'
import type { UiBlockSpec } from '@/chat/engine/types'

type Elements = Spec['elements']

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/**
 * The part of a block that can be drawn, or null before its root has come. The library draws whatever it is given:
 * children that are no list end the page, and an element that holds itself never ends.
 */
export function toDrawableSpec({ root, elements }: UiBlockSpec): Spec | null {
  const sound: Elements = Object.create(null) as Elements
  const take = (key: unknown): boolean => {
    if (typeof key !== 'string' || !isRecord(elements) || !Object.prototype.hasOwnProperty.call(elements, key))
      return false
    const element: unknown = elements[key]
    if (!isRecord(element) || typeof element.type !== 'string') return false
    const { type, props, visible, children } = element
    const held = Array.isArray(children) ? children : []
    // A line may stand in several places, a box with things in it only in the first.
    if (key in sound) return held.length === 0
    const drawn: Elements[string] = { type, props: isRecord(props) ? props : {}, children: [] }
    if (visible !== undefined) drawn.visible = visible as typeof drawn.visible
    sound[key] = drawn
    drawn.children = held.filter(take) as string[]
    return true
  }
  return take(root) ? { root: root!, elements: sound } : null
}
