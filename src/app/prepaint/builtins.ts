/** Polyfills for built-ins that libraries call and old web views lack. */
import { attempt } from './readStored'

function at<T>(this: ArrayLike<T>, index: number): T | undefined {
  // `at()` or `at(NaN)` reads the first element, because NaN becomes 0 here.
  const place = Math.trunc(index) || 0
  // With length 3, -1 reads place 2, while -4 gives place -1, which holds nothing and returns
  // undefined.
  return this[place < 0 ? this.length + place : place]
}

const fill = (owner: object, name: string, value: unknown): void => {
  // The property isn't enumerable, so a `for...in` loop over an array doesn't meet `at`.
  if (!(name in owner)) Object.defineProperty(owner, name, { value, writable: true, configurable: true })
}

function canParse(address: string | URL, base?: string | URL): boolean {
  try {
    return Boolean(new URL(address, base))
  } catch {
    return false
  }
}

function deepCopy(value: unknown): unknown {
  if (typeof value !== 'object' || value === null) return value
  if (value instanceof Date) return new Date(value.getTime())
  if (value instanceof RegExp) return new RegExp(value.source, value.flags)
  if (value instanceof Map) return new Map([...value].map(([key, item]) => [deepCopy(key), deepCopy(item)]))
  if (value instanceof Set) return new Set([...value].map(deepCopy))
  if (Array.isArray(value)) return value.map(deepCopy)
  if (value instanceof ArrayBuffer) return value.slice(0)
  if (ArrayBuffer.isView(value)) {
    const { buffer, byteOffset, byteLength } = value
    // A view may cover only part of its buffer. One with offset 4 and length 8 copies bytes 4 to
    // 11, and the new view starts at 0.
    const copy = buffer.slice(byteOffset, byteOffset + byteLength)
    return new (value.constructor as new (buffer: ArrayBufferLike) => unknown)(copy)
  }
  return Object.fromEntries(Object.entries(value).map(([key, item]) => [key, deepCopy(item)]))
}

attempt(() => {
  // Going through the prototype also works for objects that have no prototype or their own
  // `hasOwnProperty`.
  fill(Object, 'hasOwn', (owner: object, key: PropertyKey) => Object.prototype.hasOwnProperty.call(owner, key))
  fill(Array.prototype, 'at', at)
  fill(String.prototype, 'at', at)
  fill(URL, 'canParse', canParse)
  if (!('structuredClone' in globalThis)) Reflect.set(globalThis, 'structuredClone', deepCopy)
})
