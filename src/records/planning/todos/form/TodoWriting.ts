import { createStore } from 'zustand/vanilla'
import type { Todo } from '@/services/TodosApi'
import { draftOf, followTodo, todoPatch, type TodoDraft, type TodoFormValues } from './todoDraft'

interface TodoWritingState {
  draft: TodoDraft
  /** The todo as it was last seen. */
  seen?: Todo
  /** With what the draft is compared: the todo as it was seen, or sent, last. */
  base?: Todo
}

/** A todo being written. It may outlive its form: another device can move the row below which that stands. */
export class TodoWriting {
  readonly store
  private isSending = false

  constructor(draft: TodoDraft, todo?: Todo) {
    this.store = createStore<TodoWritingState>()(() => ({ draft, seen: todo, base: todo }))
  }

  static of = (todo: Todo): TodoWriting => new TodoWriting(draftOf(todo), todo)

  change = (part: Partial<TodoDraft>): void => this.store.setState(({ draft }) => ({ draft: { ...draft, ...part } }))

  /** The todo was changed, here or elsewhere. What the user has touched since stays as it is. */
  follow = (todo: Todo): void => {
    const { draft, seen, base } = this.store.getState()
    // An answer that left the server before the save would bring the old words back.
    if (todo === seen || this.isSending) return
    this.store.setState({ draft: base ? followTodo(draft, base, todo) : draft, seen: todo, base: todo })
  }

  /** True when nothing was written since the sending. A word that is typed back meanwhile is a change to what was sent. */
  send = async (values: TodoFormValues, submit: (values: TodoFormValues) => Promise<unknown>): Promise<boolean> => {
    const { draft, base } = this.store.getState()
    this.isSending = true
    if (base) this.store.setState({ base: { ...base, ...todoPatch(values) } })
    try {
      await submit(values)
    } catch (failure) {
      this.store.setState({ base })
      throw failure
    } finally {
      this.isSending = false
    }
    return JSON.stringify(this.store.getState().draft) === JSON.stringify(draft)
  }
}
