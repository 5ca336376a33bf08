import { act, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { useState, type ReactNode } from 'react'
import { navigate } from 'wouter/use-browser-location'
import { runBackInterceptors } from '@/core/base/BackInterceptorStack'
import { BottomSheet } from './BottomSheet'
import { DeleteConfirmDialog } from './DeleteConfirmDialog'
import { Dialog, DialogContent, DialogTitle } from './Dialog'
import { Sheet, SheetContent, SheetTitle } from './Sheet'

interface OverlayProps {
  name: string
  children?: ReactNode
}
type Overlay = (props: OverlayProps) => ReactNode

const AsBottomSheet: Overlay = ({ name, children }) => {
  const [open, setOpen] = useState(true)
  return (
    <BottomSheet open={open} onClose={() => setOpen(false)} title={name}>
      {children}
    </BottomSheet>
  )
}
const AsSheet: Overlay = ({ name, children }) => (
  <Sheet defaultOpen>
    <SheetContent side="bottom">
      <SheetTitle>{name}</SheetTitle>
      {children}
    </SheetContent>
  </Sheet>
)
const AsDialog: Overlay = ({ name, children }) => (
  <Dialog defaultOpen>
    <DialogContent>
      <DialogTitle>{name}</DialogTitle>
      {children}
    </DialogContent>
  </Dialog>
)

const openNames = () =>
  screen.queryAllByRole('dialog', { hidden: true }).map((dialog) => dialog.querySelector('h2')!.textContent)
const back = () => {
  let isTaken = false
  act(() => {
    isTaken = runBackInterceptors()
  })
  return isTaken
}
const escape = () => act(() => void fireEvent.keyDown(document.activeElement!, { key: 'Escape' }))

const KINDS: [string, Overlay][] = [
  ['bottom sheet', AsBottomSheet],
  ['sheet', AsSheet],
  ['dialog', AsDialog],
]
const PAIRS = KINDS.flatMap(([lower, Lower]) => KINDS.map(([upper, Upper]) => [upper, lower, Upper, Lower] as const))

test.each(PAIRS)('a %s over a %s closes alone, then the other', async (_, __, Upper, Lower) => {
  for (const close of [back, escape]) {
    const { rerender, unmount } = render(<Lower name="下" />)
    rerender(
      <Lower name="下">
        <Upper name="上" />
      </Lower>,
    )
    expect(openNames().sort()).toEqual(['上', '下'])
    close()
    await waitFor(() => expect(openNames()).toEqual(['下']))
    close()
    await waitFor(() => expect(openNames()).toEqual([]))
    expect(back()).toBe(false)
    unmount()
  }
})

test('a press on the close button of an inner bottom sheet leaves the outer one open', () => {
  render(
    <AsBottomSheet name="外">
      <AsBottomSheet name="内" />
    </AsBottomSheet>,
  )
  const buttons = screen.getAllByRole('button', { name: '关闭', hidden: true })
  fireEvent.click(buttons.find((button) => button.closest('[role=dialog]')!.textContent!.includes('内'))!)
  expect(openNames()).toEqual(['外'])
})

test('a bottom sheet closes when the page changes', () => {
  render(<AsBottomSheet name="面板" />)
  act(() => navigate('/elsewhere'))
  expect(openNames()).toEqual([])
})

test('the keyboard goes back to where it was, also from a field that took it at once', async () => {
  const Page = () => {
    const [open, setOpen] = useState(false)
    return (
      <>
        <button onClick={() => setOpen(true)}>改名</button>
        <Dialog open={open} onOpenChange={setOpen}>
          <DialogContent>
            <DialogTitle>名字</DialogTitle>
            <input autoFocus />
          </DialogContent>
        </Dialog>
      </>
    )
  }
  render(<Page />)
  const opener = screen.getByText('改名')
  opener.focus()
  fireEvent.click(opener)
  expect(document.activeElement).toBe(screen.getByRole('textbox'))
  escape()
  await waitFor(() => expect(document.activeElement).toBe(opener))
})

test('a deletion is confirmed once, and its dialog waits for whoever deletes', () => {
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
  expect(onConfirm).toHaveBeenCalledTimes(1)
  expect(onOpenChange).not.toHaveBeenCalled()

  rerender(question(true))
  const busy = screen.getByRole('button', { name: '删除中...' })
  fireEvent.click(busy)
  fireEvent.submit(busy.closest('form')!)
  expect(onConfirm).toHaveBeenCalledTimes(1)
  expect(screen.getByRole<HTMLButtonElement>('button', { name: '取消' }).disabled).toBe(true)
  expect(sendOuterForm).not.toHaveBeenCalled()
})
