import { fireEvent, render, screen } from '@testing-library/react'
import { beforeEach, expect, it, vi } from 'vitest'
import { ActionContextMenu, type ContextAction } from './ActionContextMenu'

const edit = vi.fn()
const remove = vi.fn()
const actions: ContextAction[] = [
  { id: 'edit', label: '编辑', onSelect: edit },
  { id: 'delete', label: '删除', variant: 'destructive', disabled: true, onSelect: remove },
]

const openWindow = (width: number, hasMouse: boolean) => {
  Object.assign(window, { innerWidth: width })
  vi.spyOn(window, 'matchMedia').mockImplementation(
    (query) => ({ matches: hasMouse, media: query, addEventListener() {}, removeEventListener() {} }) as never,
  )
}
/** Returns whether the browser's own menu is suppressed. */
const rightClick = () => !fireEvent.contextMenu(screen.getByText('row'))

beforeEach(() => () => void vi.restoreAllMocks())

it('opens the actions of a row; what is disabled can not be chosen', () => {
  openWindow(1440, true)
  render(<ActionContextMenu actions={actions}>row</ActionContextMenu>)
  expect(rightClick()).toBe(true)
  const [first, second] = screen.getAllByRole('menuitem')
  expect(second!.dataset).toMatchObject({ actionId: 'delete', variant: 'destructive' })
  fireEvent.click(second!)
  expect(remove).not.toHaveBeenCalled()
  fireEvent.click(first!)
  expect(edit).toHaveBeenCalledOnce()
  expect(screen.queryByRole('menu')).toBeNull()
})

it.each([
  ['without actions', 1440, true, { actions: [] }],
  ['switched off', 1440, true, { enabled: false }],
  ['without a mouse', 1440, false, {}],
  ['in a narrow window', 800, true, {}],
])('%s the browser keeps its own menu', (_, width, hasMouse, props) => {
  openWindow(width, hasMouse)
  render(
    <ActionContextMenu actions={actions} {...props}>
      row
    </ActionContextMenu>,
  )
  expect(rightClick()).toBe(false)
  expect(screen.queryByRole('menu')).toBeNull()
})
