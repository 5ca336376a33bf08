import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { useState, type ReactNode } from 'react'
import { expect, it, vi } from 'vitest'
import { PageActivityProvider } from '@/core/activity/PageActivity'
import { runBackInterceptors } from '@/core/navigation/BackInterceptorStack'
import { Textarea } from '../form/Textarea'
import { DropdownMenu, DropdownMenuContent, DropdownMenuTrigger } from '../menus/DropdownMenu'
import { SearchField } from '../page/SearchField'
import { BottomSheet } from './BottomSheet'
import { DeleteConfirmDialog } from './DeleteConfirmDialog'
import { Dialog, DialogContent, DialogTitle } from './Dialog'
import { Sheet, SheetContent, SheetTitle } from './Sheet'

const openWindow = (width: number) => Object.assign(window, { innerWidth: width })
const escape = () => fireEvent.keyDown(document.activeElement ?? document.body, { key: 'Escape' })
const back = () => {
  let isTaken = false
  act(() => {
    isTaken = runBackInterceptors()
  })
  return isTaken
}

/** All kinds of overlays. */
const KINDS = {
  dialog: ({ name, onClose, children }: KindProps) => (
    <Dialog open onOpenChange={onClose}>
      <DialogContent aria-describedby={undefined}>
        <DialogTitle>{name}</DialogTitle>
        {children}
      </DialogContent>
    </Dialog>
  ),
  sheet: ({ name, onClose, children }: KindProps) => (
    <Sheet open onOpenChange={onClose}>
      <SheetContent side="bottom" showCloseButton={false} aria-describedby={undefined}>
        <SheetTitle>{name}</SheetTitle>
        {children}
      </SheetContent>
    </Sheet>
  ),
  bottomSheet: ({ name, onClose, children }: KindProps) => (
    <BottomSheet open onClose={onClose} title={name}>
      {children}
    </BottomSheet>
  ),
}

interface KindProps {
  name: string
  onClose: () => void
  children?: ReactNode
}

function Nested({ lower, upper }: { lower: keyof typeof KINDS; upper: keyof typeof KINDS }) {
  const [open, setOpen] = useState(['lower'])
  const close = (name: string) => setOpen((names) => names.filter((other) => other !== name))
  const Lower = KINDS[lower]
  const Upper = KINDS[upper]
  return (
    open.includes('lower') && (
      <Lower name="lower" onClose={() => close('lower')}>
        <button onClick={() => setOpen(['lower', 'upper'])}>more</button>
        {open.includes('upper') && (
          <Upper name="upper" onClose={() => close('upper')}>
            <button data-bottom-sheet-close="">done</button>
          </Upper>
        )}
      </Lower>
    )
  )
}

const openBoth = (kinds: { lower: keyof typeof KINDS; upper: keyof typeof KINDS }) => {
  render(<Nested {...kinds} />)
  fireEvent.click(screen.getByText('more'))
}
const shown = () => ['lower', 'upper'].filter((name) => screen.queryByText(name))

const pairs = Object.keys(KINDS).flatMap((lower) => Object.keys(KINDS).map((upper) => [upper, lower])) as [
  keyof typeof KINDS,
  keyof typeof KINDS,
][]

it.each(pairs)('a %s over a %s closes alone, by back and by Escape', (upper, lower) => {
  for (const leave of [back, escape]) {
    openBoth({ lower, upper })
    expect(shown()).toEqual(['lower', 'upper'])
    leave()
    expect(shown()).toEqual(['lower'])
    leave()
    expect(shown()).toEqual([])
    expect(back()).toBe(false)
    cleanup()
  }
})

it('a button marked as closing closes only the sheet that contains it', () => {
  openBoth({ lower: 'bottomSheet', upper: 'bottomSheet' })
  fireEvent.click(screen.getByText('done'))
  expect(shown()).toEqual(['lower'])
})

it.each(['/elsewhere', '?folder=a'])('a sheet closes when its page or folder is left: %s', (address) => {
  const [onClose, onCloseClosed] = [vi.fn(), vi.fn()]
  render(
    <>
      <BottomSheet open onClose={onClose} title="lower" />
      <BottomSheet open={false} onClose={onCloseClosed} />
    </>,
  )
  act(() => window.history.pushState(null, '', '?tab=files'))
  expect(onClose).not.toHaveBeenCalled()
  act(() => window.history.pushState(null, '', address))
  expect(onClose).toHaveBeenCalledOnce()
  expect(onCloseClosed).not.toHaveBeenCalled()
})

it('a double click confirms only once, and the dialog keeps its text while it fades out', () => {
  // Simulates an exit animation: the dialog is removed only after it.
  const styles = vi.spyOn(window, 'getComputedStyle').mockImplementation(
    (element) =>
      ({
        get animationName() {
          return (element as HTMLElement).dataset.state
        },
      }) as CSSStyleDeclaration,
  )
  const onConfirm = vi.fn()
  function Question() {
    const [name, setName] = useState<string | undefined>('江面')
    const clear = () => setName(undefined)
    const confirm = () => {
      onConfirm()
      clear()
    }
    return <DeleteConfirmDialog open={!!name} title={`删除${name}`} onOpenChange={clear} onConfirm={confirm} />
  }
  render(<Question />)
  const button = screen.getByText('删除')
  fireEvent.click(button)
  const fading = document.querySelector('[role=alertdialog]')?.textContent
  fireEvent.click(button)
  styles.mockRestore()
  expect(fading).toContain('删除江面')
  expect(onConfirm).toHaveBeenCalledOnce()
})

it('while its form is being saved, a sheet only closes when the page changes', () => {
  const onClose = vi.fn()
  render(<BottomSheet open isBusy onClose={onClose} title="lower" />)
  escape()
  back()
  fireEvent.click(document.querySelector('[data-bottom-sheet-close]')!)
  fireEvent.pointerDown(document.querySelector('[data-bottom-sheet-mask]')!)
  expect(onClose).not.toHaveBeenCalled()
  act(() => window.history.pushState(null, '', '/other'))
  expect(onClose).toHaveBeenCalledOnce()
})

it('a form takes no input while it is being saved, and has the focus again afterwards', () => {
  const sheet = (isBusy: boolean) => (
    <BottomSheet open isBusy={isBusy} onClose={vi.fn()} title="lower">
      <input />
    </BottomSheet>
  )
  const { rerender } = render(sheet(false))
  const field = screen.getByRole('textbox')
  field.focus()
  rerender(sheet(true))
  expect(field.closest('[inert]')).not.toBeNull()
  field.blur()
  rerender(sheet(false))
  expect([field.closest('[inert]'), document.activeElement]).toEqual([null, field])
})

it('a sheet with typed text can only be dragged down by its header', () => {
  openWindow(390)
  const onClose = vi.fn()
  render(
    <BottomSheet open onClose={onClose} title="lower">
      <input aria-label="note" />
    </BottomSheet>,
  )
  const pull = (target: Element) => {
    const touch = (clientY: number) => ({
      touches: [{ clientX: 0, clientY }],
      changedTouches: [{ clientX: 0, clientY }],
    })
    fireEvent.touchStart(target, touch(0))
    fireEvent.touchMove(target, touch(200))
    fireEvent.touchEnd(target, touch(200))
  }
  const note = screen.getByLabelText('note')
  pull(note)
  expect(onClose).toHaveBeenCalledTimes(1)
  fireEvent.input(note, { target: { value: 'a' } })
  pull(note)
  expect(onClose).toHaveBeenCalledTimes(1)
  pull(screen.getByText('lower'))
  expect(onClose).toHaveBeenCalledTimes(2)
})

it.each(Object.keys(KINDS) as (keyof typeof KINDS)[])(
  'a %s with typed text stays open at the first press outside',
  async (kind) => {
    const Kind = KINDS[kind]
    const onClose = vi.fn()
    render(
      <Kind name="lower" onClose={onClose}>
        <Textarea aria-label="note" />
        <Textarea aria-label="more" />
        <SearchField aria-label="find" value="a" onChange={vi.fn()} />
      </Kind>,
    )
    const pressBeside = async () => {
      fireEvent.pointerDown(document.body)
      fireEvent.click(document.body)
      await act(() => Promise.resolve())
    }
    // Radix ignores presses outside of the overlay until a moment after it has opened.
    const wait = () => act(() => new Promise((resolve) => setTimeout(resolve, 450)))
    await wait()
    const write = (field: string, value: string) => fireEvent.input(screen.getByLabelText(field), { target: { value } })
    write('note', 'a')
    // The field "more" is empty again, but closing would still lose the text in "note".
    write('more', 'b')
    write('more', '')
    await pressBeside()
    await pressBeside()
    await wait()
    // After a press inside, the next press outside counts as the first one again, and doesn't close the overlay.
    fireEvent.pointerDown(screen.getByLabelText('more'))
    // The right button only opens the browser's menu. So the press after it is still the first one.
    fireEvent.pointerDown(document.body, { button: 2 })
    await wait()
    await pressBeside()
    expect(onClose).not.toHaveBeenCalled()
    // While the form is being saved, a press outside has no effect. If saving fails, the next one counts as the first.
    const form = screen.getByLabelText('note').parentElement!
    fireEvent.pointerDown(form)
    form.toggleAttribute('inert', true)
    await pressBeside()
    await wait()
    form.toggleAttribute('inert', false)
    await pressBeside()
    expect(onClose).not.toHaveBeenCalled()
    await wait()
    await pressBeside()
    expect(onClose).toHaveBeenCalledTimes(1)
    // An emptied field or a search text is no loss, so the first press outside closes.
    write('note', '')
    await pressBeside()
    expect(onClose).toHaveBeenCalledTimes(2)
    write('find', 'b')
    await pressBeside()
    expect(onClose).toHaveBeenCalledTimes(3)
  },
)

it('a click beside a menu of a sheet closes only the menu', async () => {
  const onClose = vi.fn()
  render(
    <BottomSheet open onClose={onClose} title="lower">
      <DropdownMenu>
        <DropdownMenuTrigger>more</DropdownMenuTrigger>
        <DropdownMenuContent />
      </DropdownMenu>
    </BottomSheet>,
  )
  fireEvent.click(screen.getByText('more'))
  // Radix ignores presses outside of the menu until a moment after it has opened.
  await act(() => new Promise((resolve) => setTimeout(resolve, 20)))
  const mask = document.querySelector('[data-bottom-sheet-mask]')!
  const clickBeside = async () => {
    fireEvent.pointerDown(mask)
    fireEvent.click(mask)
    await act(() => Promise.resolve())
  }
  expect(screen.getByRole('menu')).toBeTruthy()
  await clickBeside()
  expect(screen.queryByRole('menu')).toBeNull()
  expect(onClose).not.toHaveBeenCalled()
  await clickBeside()
  expect(onClose).toHaveBeenCalledOnce()
})

it.each(Object.keys(KINDS) as (keyof typeof KINDS)[])('a %s of a main page closes when the page is left', (kind) => {
  const Kind = KINDS[kind]
  const onClose = vi.fn()
  const page = (active: boolean) => (
    <PageActivityProvider active={active}>
      <Kind name="lower" onClose={onClose} />
    </PageActivityProvider>
  )
  const { rerender } = render(page(true))
  expect(onClose).not.toHaveBeenCalled()
  rerender(page(false))
  expect(onClose).toHaveBeenCalledOnce()
})

it('a sheet that is not modal never takes the focus', async () => {
  const page = (open: boolean) => (
    <>
      <input aria-label="note" />
      <Sheet open={open} modal={false}>
        <SheetContent aria-describedby={undefined}>
          <SheetTitle>tools</SheetTitle>
        </SheetContent>
      </Sheet>
    </>
  )
  const { rerender } = render(page(false))
  const note = screen.getByRole('textbox')
  note.focus()
  for (const open of [true, false]) {
    rerender(page(open))
    await act(() => new Promise((resolve) => setTimeout(resolve, 10)))
    expect(document.activeElement).toBe(note)
  }
})

it('gives the focus back to the button that opened it', async () => {
  function Opener() {
    const [open, setOpen] = useState(false)
    return (
      <>
        <button onClick={() => setOpen(true)}>open</button>
        <BottomSheet open={open} onClose={() => setOpen(false)} title="lower" />
      </>
    )
  }
  render(<Opener />)
  const opener = screen.getByText('open')
  opener.focus()
  fireEvent.click(opener)
  expect(screen.getByRole('dialog').contains(document.activeElement)).toBe(true)
  escape()
  await vi.waitFor(() => expect(document.activeElement).toBe(opener))
})

it('a sheet at the side becomes a bottom sheet when the window gets narrow', () => {
  openWindow(1024)
  render(<KINDS.sheet name="lower" onClose={vi.fn()} />)
  const panel = screen.getByRole('dialog')
  expect(panel.dataset.sheetPresentation).toBe('drawer')
  openWindow(767)
  act(() => void window.dispatchEvent(new Event('resize')))
  expect(panel.dataset.sheetPresentation).toBe('bottom')
})

it('gives the focus back also if a field with autoFocus had taken it', async () => {
  function Opener() {
    const [open, setOpen] = useState(false)
    return (
      <>
        <button onClick={() => setOpen(true)}>rename</button>
        <Dialog open={open} onOpenChange={setOpen}>
          <DialogContent>
            <DialogTitle>name</DialogTitle>
            <input autoFocus />
          </DialogContent>
        </Dialog>
      </>
    )
  }
  render(<Opener />)
  const opener = screen.getByText('rename')
  opener.focus()
  fireEvent.click(opener)
  expect(document.activeElement).toBe(screen.getByRole('textbox'))
  escape()
  await vi.waitFor(() => expect(document.activeElement).toBe(opener))
})

it('confirms a deletion once, and stays open until the caller closes it', () => {
  const onConfirm = vi.fn()
  const onOpenChange = vi.fn()
  const sendOuterForm = vi.fn()
  const question = (isDeleting: boolean) => (
    <form onSubmit={sendOuterForm}>
      <DeleteConfirmDialog open onOpenChange={onOpenChange} onConfirm={onConfirm} isDeleting={isDeleting} />
    </form>
  )
  const { rerender } = render(question(false))
  fireEvent.click(screen.getByRole('button', { name: '删除' }))
  expect(onConfirm).toHaveBeenCalledOnce()
  expect(onOpenChange).not.toHaveBeenCalled()

  rerender(question(true))
  const busy = screen.getByRole('button', { name: '删除中...' })
  fireEvent.click(busy)
  fireEvent.submit(busy.closest('form')!)
  expect(onConfirm).toHaveBeenCalledOnce()
  expect(screen.getByRole<HTMLButtonElement>('button', { name: '取消' }).disabled).toBe(true)
  escape()
  expect(onOpenChange).not.toHaveBeenCalled()
  expect(sendOuterForm).not.toHaveBeenCalled()
})

it('an opened sheet has the focus itself, so that no button shows a focus ring and no soft keyboard opens', () => {
  render(
    <BottomSheet open onClose={() => undefined} title="权限">
      <input aria-label="名称" />
    </BottomSheet>,
  )
  expect(document.activeElement).toBe(screen.getByRole('dialog'))
})

it.each(Object.keys(KINDS) as (keyof typeof KINDS)[])(
  'a %s that replaces a sheet keeps the focus, and returns it to the button that opened the sheet',
  async (kind) => {
    const Kind = KINDS[kind]
    function Photo() {
      const [shown, setShown] = useState<string>()
      const close = () => setShown(undefined)
      return (
        <>
          <button onClick={() => setShown('actions')}>more</button>
          <BottomSheet open={shown === 'actions'} onClose={close} title="actions">
            <button onClick={() => setShown('name')}>rename</button>
          </BottomSheet>
          {shown === 'name' && (
            <Kind name="name" onClose={close}>
              <input autoFocus />
            </Kind>
          )}
        </>
      )
    }
    render(<Photo />)
    for (const name of ['more', 'rename']) {
      screen.getByText(name).focus()
      fireEvent.click(screen.getByText(name))
    }
    await act(() => new Promise((resolve) => setTimeout(resolve, 10)))
    expect(document.activeElement).toBe(screen.getByRole('textbox'))
    escape()
    await vi.waitFor(() => expect(document.activeElement).toBe(screen.getByText('more')))
  },
)
