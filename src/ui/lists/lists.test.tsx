import { fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { moveOnto } from './SortableList'
import { useListKeyboardNavigation } from './useListKeyboardNavigation'

test.each([
  ['A', 'C', 'BCA'],
  ['C', 'A', 'CAB'],
  ['B', 'B', 'ABC'],
  ['X', 'A', 'ABC'],
])('%s dropped on %s gives %s', (item, onto, order) => {
  expect(moveOnto(Array.from('ABC'), item, onto).join('')).toBe(order)
})

const opened = vi.fn()

function List() {
  const [activeId, setActiveId] = useState<string | null>(null)
  const items = ['a', 'b', 'c']
  const { containerRef } = useListKeyboardNavigation({
    items,
    activeId,
    onActiveChange: setActiveId,
    onOpen: opened,
    enabled: true,
  })
  return (
    <>
      <input aria-label="搜索" />
      <div ref={containerRef} aria-label="列表" data-active={activeId}>
        {items.map((id) => (
          <div key={id} data-list-row-id={id}>
            <button>{id}</button>
          </div>
        ))}
      </div>
      <div role="dialog">
        <button>在对话框里</button>
      </div>
    </>
  )
}

test('keys move the active row, but not from a field, a dialog or with a modifier', () => {
  render(<List />)
  const active = () => screen.getByLabelText('列表').dataset.active
  const press = (key: string, options = {}) => fireEvent.keyDown(document.activeElement!, { key, ...options })
  press('ArrowUp')
  expect(active()).toBe('c')
  press('j')
  expect(active()).toBe('c')
  press('Home')
  press('ArrowDown', { ctrlKey: true })
  expect(active()).toBe('a')
  screen.getByLabelText('搜索').focus()
  press('j')
  screen.getByText('在对话框里').focus()
  press('ArrowDown')
  expect(active()).toBe('a')
  screen.getByText('b').focus()
  press('Enter')
  expect(opened).not.toHaveBeenCalled()
  screen.getByText('b').blur()
  press('Enter')
  expect(opened).toHaveBeenCalledWith('a')
})
