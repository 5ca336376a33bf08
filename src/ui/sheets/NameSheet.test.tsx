import { act, fireEvent, render, screen } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { NameSheet } from './NameSheet'

it('a name is sent trimmed and only once, and a late response does not close the next sheet', async () => {
  const answers: (() => void)[] = []
  const onSubmit = vi.fn(() => new Promise<void>((resolve) => answers.push(resolve)))
  const onClose = vi.fn()
  const sheet = { title: 'rename', label: 'name', initialName: 'old', onClose, onSubmit }
  const { rerender } = render(<NameSheet {...sheet} open />)
  const write = (name: string) => {
    const field = screen.getByRole('textbox', { name: 'name' })
    expect(document.activeElement).toBe(field)
    fireEvent.change(field, { target: { value: name } })
    fireEvent.submit(field)
    fireEvent.submit(field)
  }
  write('  ')
  write(' new ')
  expect(onSubmit.mock.calls).toEqual([['new']])
  // While the name is being saved, the sheet stays open: the user needs the name again if saving fails.
  fireEvent.keyDown(document.activeElement!, { key: 'Escape' })
  expect(onClose).not.toHaveBeenCalled()
  rerender(<NameSheet {...sheet} open={false} />)
  rerender(<NameSheet {...sheet} open />)
  await act(async () => answers[0]!())
  expect(onClose).not.toHaveBeenCalled()
  write('newer')
  await act(async () => answers[1]!())
  expect(onClose).toHaveBeenCalledOnce()
})

it('after a request without a response, the old name can be saved again', async () => {
  const onSubmit = vi.fn(() => Promise.reject(new Error('no answer')))
  render(<NameSheet open title="rename" label="name" initialName="old" onClose={vi.fn()} onSubmit={onSubmit} />)
  const save = screen.getByRole<HTMLButtonElement>('button', { name: '保存' })
  const write = (value: string) => fireEvent.change(screen.getByRole('textbox'), { target: { value } })
  expect(save.disabled).toBe(true)
  write('new')
  await act(async () => fireEvent.click(save))
  write('old')
  await act(async () => fireEvent.click(save))
  expect(onSubmit.mock.calls).toEqual([['new'], ['old']])
})
