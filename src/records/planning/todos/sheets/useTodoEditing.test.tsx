import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { apiClient } from '@/core/http/apiClient'
import { TodosApi, type Todo } from '@/services/TodosApi'
import { TodoList } from '../list/TodoList'
import { useTodoEditing } from './useTodoEditing'

const milk = { id: 'milk', title: '买牛奶', date: '2026-03-05', goalId: null, order: 0, focusMode: 'countdown' } as Todo

const bread = { ...milk, id: 'bread', title: '买面包' }

function Day({ todos }: { todos: Todo[] }) {
  const { handlers, inlineEdit, sheets } = useTodoEditing({ canEditInline: true, todos })
  return (
    <>
      <button onClick={() => handlers.onEdit(milk)}>编辑</button>
      <button onClick={() => handlers.onEdit(bread)}>编辑面包</button>
      <TodoList todos={todos} handlers={handlers} inlineEdit={inlineEdit} />
      {sheets}
    </>
  )
}
const title = () => screen.getByRole<HTMLTextAreaElement>('textbox', { name: '标题' })
const write = (text: string) => fireEvent.change(title(), { target: { value: text } })
const press = (name: string) => fireEvent.click(screen.getByRole('button', { name }))

test('unsaved input stays when another device moves the todo to another day', () => {
  const { rerender } = render(<Day todos={[milk]} />)
  press('编辑')
  write('买牛奶和')
  rerender(<Day todos={[]} />)
  expect([title().value, screen.getByRole('dialog')]).toEqual(['买牛奶和', expect.anything()])
})

test('a title that is changed back during a slow save is saved too', async () => {
  let answer: (todo: Todo) => void = () => undefined
  const update = vi.spyOn(TodosApi, 'update').mockImplementation(() => new Promise((resolve) => (answer = resolve)))
  render(<Day todos={[milk]} />)
  press('编辑')
  write('买豆浆')
  press('保存')
  write('买牛奶')
  await waitFor(() => expect(update).toHaveBeenCalledOnce())
  answer({ ...milk, title: '买豆浆' })
  await waitFor(() => expect(screen.getByRole<HTMLButtonElement>('button', { name: '保存' }).disabled).toBe(false))
  press('保存')
  await waitFor(() => expect(update).toHaveBeenLastCalledWith(null, 'milk', { title: '买牛奶' }))
})

test('the open editor shows what another device has changed, and saves only what the user changes', async () => {
  const update = vi.spyOn(TodosApi, 'update').mockResolvedValue(milk)
  const { rerender } = render(<Day todos={[milk]} />)
  press('编辑')
  rerender(<Day todos={[{ ...milk, title: '买豆浆', estimatedSeconds: 600 }]} />)
  expect(title().value).toBe('买豆浆')
  expect(screen.getByRole<HTMLInputElement>('textbox', { name: '预估时长' }).value).toBe('10')
  write('买两盒豆浆')
  press('保存')
  await waitFor(() => expect(update).toHaveBeenLastCalledWith(null, 'milk', { title: '买两盒豆浆' }))
})

test('unsaved input is still there when the user comes back from another todo, but not after closing the editor', () => {
  apiClient.setToken('token')
  render(<Day todos={[milk, bread]} />)
  press('编辑')
  write('买两盒牛奶')
  press('编辑')
  expect(title().value).toBe('买两盒牛奶')
  press('编辑面包')
  expect(title().value).toBe('买面包')
  press('编辑')
  expect(title().value).toBe('买两盒牛奶')
  press('关闭')
  press('编辑')
  expect(title().value).toBe('买牛奶')
})
