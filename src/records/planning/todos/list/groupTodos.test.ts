import type { Todo } from '@/services/TodosApi'
import { groupEndId, groupTodos, moveInGroups } from './groupTodos'

const goals = [
  { id: 'home', title: '收拾家' },
  { id: 'run', title: '' },
]
const todo = (id: string, goalId: string | null): Todo => ({ id, goalId, title: id, date: '2026-03-12' }) as Todo
const todos = [
  todo('x', null),
  todo('A', 'home'),
  todo('r', 'run'),
  todo('B', 'home'),
  todo('C', 'home'),
  todo('?', 'gone'),
]
const groups = groupTodos(todos, goals, true)
const idOf = ({ id }: Todo) => id

test('todos are grouped in the order of the goals; those without a goal or of a deleted one come last', () => {
  expect(groups.map(({ title, todos: own }) => [title, own.map(idOf).join('')])).toEqual([
    ['收拾家', 'ABC'],
    ['未分类', 'r'],
    ['临时待办', 'x?'],
  ])
  expect(groupTodos(todos, [], false).flatMap((group) => group.todos.map(idOf))).toEqual(['x'])
})

test.each([
  ['A', 'C', 'home', 'BCA'],
  ['C', 'A', 'home', 'CAB'],
  ['r', 'B', 'home', 'ArBC'],
  ['A', groupEndId(groups[2]!), null, 'x?A'],
  ['A', groupEndId(groups[0]!), 'home', 'BCA'],
])('%s dropped on %s goes to the goal %s in the order %s', (id, over, goalId, order) => {
  const move = moveInGroups(
    groups,
    todos.find((each) => each.id === id)!,
    over,
  )
  expect([move?.goalId, move?.order.map(idOf).join('')]).toEqual([goalId, order])
})
