import type { Spec } from '@json-render/core'
import type { UiBlockSpec } from '@/chat/engine/types'

type Elements = Spec['elements']

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/**
 * Returns the part of a block that can be rendered safely, or null while its root is missing. The library doesn't check
 * what it renders: `children` that are not an array would crash the page, and an element that contains itself would
 * never end.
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
    // An element without children may be used several times. One with children is rendered only at its first place,
    // because the repetition may be a cycle.
    if (key in sound) return held.length === 0
    const drawn: Elements[string] = { type, props: isRecord(props) ? props : {}, children: [] }
    if (visible !== undefined) drawn.visible = visible as typeof drawn.visible
    sound[key] = drawn
    drawn.children = held.filter(take) as string[]
    return true
  }
  return take(root) ? { root: root!, elements: sound } : null
}
