import { createStore } from 'zustand/vanilla'
import type { Todo } from '@/services/TodosApi'
import { draftOf, updateDraftFromTodo, todoPatch, type TodoDraft, type TodoFormValues } from './todoDraft'

interface TodoEditorState {
  draft: TodoDraft
  /** The latest version of the todo that the form has received. */
  seen?: Todo
  /**
   * The latest version of the todo that the form has received or sent. Where the draft differs from it, the user has
   * changed something.
   */
  base?: Todo
}

/**
 * Keeps the draft of a todo and saves it. If another device moves the todo, the form below its row is rendered again in
 * another place. The draft survives this, because it isn't stored in the form.
 */
export class TodoEditor {
  readonly store
  private isSending = false

  constructor(draft: TodoDraft, todo?: Todo) {
    this.store = createStore<TodoEditorState>()(() => ({ draft, seen: todo, base: todo }))
  }

  static of = (todo: Todo): TodoEditor => new TodoEditor(draftOf(todo), todo)

  change = (part: Partial<TodoDraft>): void => this.store.setState(({ draft }) => ({ draft: { ...draft, ...part } }))

  /** Called when the todo has changed, here or on another device. Fields that the user has edited stay as they are. */
  follow = (todo: Todo): void => {
    const { draft, seen, base } = this.store.getState()
    // During a save, `todo` may come from an older response, which would bring the old text back.
    if (todo === seen || this.isSending) return
    this.store.setState({ draft: base ? updateDraftFromTodo(draft, base, todo) : draft, seen: todo, base: todo })
  }

  /**
   * Sends the draft. `submit` also gets the todo without the user's changes, to find out which fields have changed.
   * Returns false if the user has edited the draft meanwhile. During the save, `base` already contains the sent values.
   * So if the user goes back to the old text, that counts as a change too.
   */
  send = async (
    values: TodoFormValues,
    submit: (values: TodoFormValues, before?: Todo) => Promise<unknown>,
  ): Promise<boolean> => {
    const { draft, base } = this.store.getState()
    this.isSending = true
    if (base) this.store.setState({ base: { ...base, ...todoPatch(values) } })
    try {
      await submit(values, base)
    } catch (failure) {
      this.store.setState({ base })
      throw failure
    } finally {
      this.isSending = false
    }
    return JSON.stringify(this.store.getState().draft) === JSON.stringify(draft)
  }
}
