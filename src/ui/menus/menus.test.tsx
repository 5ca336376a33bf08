import { act, fireEvent, render, screen } from '@testing-library/react'
import type { ReactNode } from 'react'
import { expect, it, vi } from 'vitest'
import { PageActivityProvider } from '@/core/activity/PageActivity'
import { runBackInterceptors } from '@/core/navigation/BackInterceptorStack'
import { ActionMenuSheet } from '../sheets/ActionMenuSheet'
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from './DropdownMenu'
import { Popover, PopoverContent, PopoverTrigger } from './Popover'
import { Select } from './Select'
import { refuseClosingTaps } from './useMenuState'

const opener = () => screen.getByText('more')
const choose = vi.fn()

const MENUS: Record<string, ReactNode> = {
  menu: (
    <DropdownMenu>
      <DropdownMenuTrigger>more</DropdownMenuTrigger>
      <DropdownMenuContent>
        <DropdownMenuItem onSelect={choose}>delete</DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>
  ),
  popover: (
    <Popover>
      <PopoverTrigger>more</PopoverTrigger>
      <PopoverContent>delete</PopoverContent>
    </Popover>
  ),
}

it.each(Object.keys(MENUS))('a %s closes by the back action, and when its page is left', (kind) => {
  const page = (isActive: boolean) => <PageActivityProvider active={isActive}>{MENUS[kind]}</PageActivityProvider>
  const { rerender } = render(page(true))
  fireEvent.click(opener())
  expect(screen.getByText('delete')).toBeTruthy()
  act(() => expect(runBackInterceptors()).toBe(true))
  expect(screen.queryByText('delete')).toBeNull()
  expect(runBackInterceptors()).toBe(false)
  fireEvent.click(opener())
  rerender(page(false))
  expect(screen.queryByText('delete')).toBeNull()
})

it('a menu in a card acts without opening the card, and a finger that scrolls does not open it', () => {
  const openCard = vi.fn()
  render(<div onClick={openCard}>{MENUS.menu}</div>)
  fireEvent.pointerDown(opener(), { button: 0, pointerType: 'touch' })
  expect(screen.queryByRole('menu')).toBeNull()
  fireEvent.click(opener())
  fireEvent.click(screen.getByRole('menuitem'))
  expect(choose).toHaveBeenCalledOnce()
  expect(openCard).not.toHaveBeenCalled()
})

it('the tap that closes a menu presses nothing else', async () => {
  refuseClosingTaps()
  const { container } = render(MENUS.menu)
  fireEvent.click(opener())
  const tap = () => fireEvent.pointerDown(container, { pointerType: 'touch' }) && fireEvent.touchEnd(container)
  await vi.waitFor(() => expect(tap()).toBe(false))
  expect(screen.queryByRole('menu')).toBeNull()
  expect(tap()).toBe(true)
})

it('an action of the sheet closes it, whichever button opened it', () => {
  const join = vi.fn()
  render(
    <ActionMenuSheet
      sheetTitle="add"
      items={[{ id: 'join', icon: null, label: 'join', onSelect: join }]}
      renderTrigger={(open) => (
        <>
          <button onClick={open}>phone</button>
          <button onClick={open}>desk</button>
        </>
      )}
    />,
  )
  for (const name of ['phone', 'desk']) {
    fireEvent.click(screen.getByRole('button', { name }))
    expect(screen.getByRole('group', { name: 'add' })).toBeTruthy()
    fireEvent.click(screen.getByRole('button', { name: 'join' }))
    expect(screen.queryByRole('dialog')).toBeNull()
  }
  expect(join).toHaveBeenCalledTimes(2)
})

it('an open select makes the rest of the page inert, and returns the focus when it closes', async () => {
  const onChange = vi.fn()
  const options = ['fog', 'tide'].map((value) => ({ value, label: value }))
  const { container } = render(<Select aria-label="weather" value="fog" options={options} onChange={onChange} />)
  const field = screen.getByRole('combobox')
  for (const end of ['Escape', 'Enter']) {
    field.focus()
    fireEvent.keyDown(field, { key: 'Enter' })
    const tide = screen.getByRole('option', { name: 'tide' })
    expect(container.hasAttribute('inert')).toBe(true)
    fireEvent.keyDown(tide, { key: end })
    expect(container.hasAttribute('inert')).toBe(false)
    await vi.waitFor(() => expect(document.activeElement).toBe(field))
  }
  expect(onChange).toHaveBeenCalledExactlyOnceWith('tide')
})
