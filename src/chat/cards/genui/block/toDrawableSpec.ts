import type { Spec } from '@json-render/core'
import type { UiBlockSpec } from '@/chat/engine/types'

type Elements = Spec['elements']

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/**
 * Returns the part of a block that can be rendered safely, or null while its root is missing. The library doesn't check
 * what it renders: `children` that are not an array would crash the page, and an element that contains itself would
 * be rendered without end.
 */
export function toDrawableSpec({ root, elements }: UiBlockSpec): Spec | null {
  const safeElements: Elements = Object.create(null) as Elements
  const addElement = (key: unknown): boolean => {
    if (typeof key !== 'string' || !isRecord(elements) || !Object.prototype.hasOwnProperty.call(elements, key))
      return false
    const element: unknown = elements[key]
    if (!isRecord(element) || typeof element.type !== 'string') return false
    const { type, props, visible, children } = element
    const childKeys = Array.isArray(children) ? children : []
    // An element without children may be used several times. One with children is rendered only at its first place,
    // because the repetition may be a cycle.
    if (key in safeElements) return childKeys.length === 0
    const safeElement: Elements[string] = { type, props: isRecord(props) ? props : {}, children: [] }
    if (visible !== undefined) safeElement.visible = visible as typeof safeElement.visible
    safeElements[key] = safeElement
    safeElement.children = childKeys.filter(addElement) as string[]
    return true
  }
  return addElement(root) ? { root: root!, elements: safeElements } : null
}
