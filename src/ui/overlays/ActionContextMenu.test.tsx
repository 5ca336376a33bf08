import { fireEvent, render, screen } from '@testing-library/react'
import { ActionContextMenu, type ContextAction } from './ActionContextMenu'

const onSelect = vi.fn()
const ACTIONS: ContextAction[] = [
  { id: 'open', label: '打开', onSelect },
  { id: 'share', label: '分享', disabled: true, onSelect },
  { id: 'delete', label: '删除', variant: 'destructive', onSelect },
]

function setWindow(width: number, hasMouse: boolean) {
  Object.assign(window, { innerWidth: width })
  vi.spyOn(window, 'matchMedia').mockImplementation(
    (query) =>
      ({ matches: hasMouse && query.includes('pointer'), addEventListener() {}, removeEventListener() {} }) as never,
  )
}

/** Whether the browser's own menu stays away. */
const rightClick = () => !fireEvent.contextMenu(screen.getByText('一行'))

test.each([
  ['at a desk', 1440, true, {}, true],
  ['in a narrower window', 1100, true, {}, false],
  ['on a wide touch screen', 1440, false, {}, false],
  ['without actions', 1440, true, { actions: [] }, false],
  ['switched off', 1440, true, { enabled: false }, false],
])('%s', (_, width, hasMouse, props, hasMenu) => {
  setWindow(width, hasMouse)
  const { container } = render(
    <ActionContextMenu actions={ACTIONS} {...props}>
      <p>一行</p>
    </ActionContextMenu>,
  )
  expect(rightClick()).toBe(hasMenu)
  expect(screen.queryAllByRole('menuitem').map((item) => item.dataset.actionId)).toEqual(
    hasMenu ? ['open', 'share', 'delete'] : [],
  )
  if (!hasMenu) expect(container.firstElementChild!.tagName).toBe('P')
})

test('an action runs once and closes the menu; a disabled one does nothing', () => {
  setWindow(1440, true)
  render(
    <ActionContextMenu actions={ACTIONS}>
      <p>一行</p>
    </ActionContextMenu>,
  )
  rightClick()
  fireEvent.click(screen.getByRole('menuitem', { name: '分享' }))
  expect(onSelect).not.toHaveBeenCalled()
  fireEvent.click(screen.getByRole('menuitem', { name: '删除' }))
  expect(onSelect).toHaveBeenCalledTimes(1)
  expect(screen.queryByRole('menu')).toBeNull()
})
