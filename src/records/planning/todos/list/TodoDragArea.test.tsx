import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import type { Todo } from '@/services/TodosApi'
import { TodoDragArea } from './TodoDragArea'
import { TodoList, type TodoHandlers } from './TodoList'

test('a touch that is held for a moment is still a tap, although a drag has begun', async () => {
  const todos = [{ id: 'swim', title: 'swim', date: '2026-03-12' } as Todo]
  const onToggleComplete = vi.fn()
  render(
    <TodoDragArea todos={todos} onDrop={vi.fn()}>
      <TodoList
        todos={todos}
        handlers={{ onToggleComplete } as Partial<TodoHandlers> as TodoHandlers}
        showDragHandles
      />
    </TodoDragArea>,
  )
  // Stops the clock. Otherwise the touch could last too long on a slow computer, and count as a long press.
  vi.spyOn(performance, 'now').mockReturnValue(1_000)
  const box = screen.getByRole('checkbox')
  fireEvent.touchStart(box, { touches: [{ clientX: 5, clientY: 5 }] })
  await waitFor(() => expect(screen.getAllByText('swim')).toHaveLength(2))
  fireEvent.touchEnd(box)
  await waitFor(() => expect(onToggleComplete).toHaveBeenCalledOnce())
})
