import { act, fireEvent, render, screen } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { NameSheet } from './NameSheet'

it('a name is sent trimmed and once; a late answer closes no other sheet', async () => {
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
  // Should it be refused, the name is needed again.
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
