import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { keyValueStore } from '@/core/storage/keyValueStore'
import { TodoCreateForm } from './TodoCreateForm'

/** Submits a new todo. The request is open until `arrive` or `refuse` is called. */
function createSlowly() {
  let arrive = () => undefined as void
  let refuse = () => undefined as void
  const arrived = new Promise<void>((resolve, reject) => {
    arrive = resolve
    refuse = reject
  })
  const onClose = vi.fn()
  const form = render(<TodoCreateForm goals={[]} onSubmit={() => arrived} onClose={onClose} />)
  const title = screen.getByRole<HTMLTextAreaElement>('textbox', { name: '标题' })
  fireEvent.change(title, { target: { value: '买牛奶' } })
  fireEvent.click(screen.getByRole('button', { name: '创建' }))
  return { ...form, title, onClose, arrive: () => act(async () => arrive()), refuse: () => act(async () => refuse()) }
}

test('a form closes once its todo is saved, and stays open if the user has typed meanwhile', async () => {
  const first = createSlowly()
  fireEvent.keyDown(first.title, { key: 'Escape' })
  expect(first.onClose).not.toHaveBeenCalled()
  await first.arrive()
  expect(first.onClose).toHaveBeenCalledOnce()
  first.unmount()

  const { title, onClose, arrive } = createSlowly()
  fireEvent.change(title, { target: { value: '买鸡蛋' } })
  await arrive()
  expect([title.value, onClose.mock.calls]).toEqual(['买鸡蛋', []])
})

test('when several todos are created in a row, the title is emptied for the next one, and a refused title comes back above it', async () => {
  keyValueStore.write('todo-create-continuous', '1')
  const { title, onClose, arrive } = createSlowly()
  await arrive()
  await waitFor(() => expect(document.activeElement).toBe(title))
  expect([title.value, onClose.mock.calls]).toEqual(['', []])
  cleanup()

  const next = createSlowly()
  fireEvent.change(next.title, { target: { value: next.title.value + '买鸡蛋' } })
  await next.refuse()
  expect(next.title.value).toBe('买牛奶\n买鸡蛋')
  cleanup()

  for (const answer of ['refuse', 'arrive'] as const) {
    const left = createSlowly()
    left.unmount()
    await left[answer]()
    render(<TodoCreateForm goals={[]} onSubmit={() => Promise.resolve()} />)
    expect(screen.getByRole<HTMLTextAreaElement>('textbox').value).toBe(answer === 'refuse' ? '买牛奶' : '')
    cleanup()
  }
  keyValueStore.remove('todo-create-continuous')
})

test('the response to a form that was closed does not close the next one', async () => {
  const { unmount, onClose, arrive } = createSlowly()
  unmount()
  await arrive()
  expect(onClose).not.toHaveBeenCalled()
})
