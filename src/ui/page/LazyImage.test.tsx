/*
 * Checks that `LazyImage` hands a non-empty `src` and its default margin to the registered
 * component, while an empty `src` gives a bare `img` and never reaches that component.
 */
import { render } from '@testing-library/react'
import { expect, it } from 'vitest'
import { LazyImage, registerCachedImage } from './LazyImage'

it('leaves loading to the registered component, and loads nothing without a `src`', () => {
  const asked: unknown[] = []
  registerCachedImage(({ src, rootMargin }) => {
    asked.push([src, rootMargin])
    return null
  })
  render(<LazyImage src="/a.webp" />)
  const { container } = render(<LazyImage src="" alt="江面" className="size-9" />)
  expect(asked).toEqual([['/a.webp', '600px']])
  expect(container.innerHTML).toBe('<img class="size-9" alt="江面">')
})
