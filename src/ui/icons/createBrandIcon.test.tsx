import { act, render } from '@testing-library/react'
import { expect, it } from 'vitest'
import { VelmorineMemory, VelmorineWorkspace } from './brandIcons'
import * as icons from './brandIcons'
import { BRAND_ICON_NAMES } from './iconKeys'
import { ThemeIconPreviewContext, useThemeIconStore } from './iconStore'

it('has an icon for every key that a theme can use', () => {
  const shown = Object.values(icons).map((icon) => icon.displayName)
  expect(Object.keys(icons)).toEqual(shown)
  expect(shown).toEqual(expect.arrayContaining(Object.values(BRAND_ICON_NAMES)))
  expect(shown).toHaveLength(54)
})

it("shows the theme's picture except in previews, and the drawing again once the theme is removed", () => {
  useThemeIconStore.getState().setIcons({ memory: 'blob:memory' })
  const { container, rerender } = render(<VelmorineMemory className="size-5" />)
  const picture = container.querySelector('img')!
  expect(picture.outerHTML).toContain('blob:memory')
  expect([picture.width, picture.height, picture.alt]).toEqual([24, 24, ''])

  rerender(
    <ThemeIconPreviewContext value={true}>
      <VelmorineMemory />
    </ThemeIconPreviewContext>,
  )
  expect(container.querySelector('img')).toBeNull()

  act(() => useThemeIconStore.getState().clear())
  rerender(<VelmorineMemory />)
  expect(container.querySelector('svg')).not.toBeNull()
})

it('a theme can not replace an icon without a key', () => {
  useThemeIconStore.getState().setIcons({ workspace: 'blob:workspace' } as never)
  const { container } = render(<VelmorineWorkspace />)
  expect(container.querySelector('img')).toBeNull()
})

it("lets the caller's style override the colours of the mono tone", () => {
  const { container } = render(<VelmorineMemory tone="mono" style={{ '--velmorine-icon-gold': 'red' } as never} />)
  const { style } = container.querySelector('svg')!
  expect(style.getPropertyValue('--velmorine-icon-gold')).toBe('red')
  expect(style.getPropertyValue('--velmorine-icon-lavender')).toBe('currentColor')
})
