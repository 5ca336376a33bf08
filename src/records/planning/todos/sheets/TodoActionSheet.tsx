import { Pencil, Play } from 'lucide-react'
import type { Todo } from '@/services/TodosApi'
import { Button } from '@/ui/form/Button'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { TodoMeta } from '../list/TodoMeta'
import { TwoTapDeleteButton } from './TwoTapDeleteButton'

interface TodoActionSheetProps {
  /** The sheet is closed while this is undefined. */
  todo: Todo | undefined
  onClose: () => void
  onStart: (todo: Todo) => void
  onEdit: (todo: Todo) => void
  onDelete: (todo: Todo) => Promise<unknown>
}

/** The actions that are offered when a todo is tapped with a finger. */
export function TodoActionSheet({ todo, onClose, onStart, onEdit, onDelete }: TodoActionSheetProps) {
  const closeThen = (act: (todo: Todo) => void) => () => {
    onClose()
    act(todo!)
  }
  return (
    <BottomSheet open={!!todo} onClose={onClose} ariaLabel="待办操作">
      {todo && (
        <div className="grid gap-2">
          <h2 className="text-lg font-semibold wrap-anywhere">{todo.title}</h2>
          <TodoMeta todo={todo} className="mb-3" />
          <Button size="lg" onClick={closeThen(onStart)}>
            <Play size={18} aria-hidden />
            开始代办
          </Button>
          <Button size="lg" variant="secondary" onClick={closeThen(onEdit)}>
            <Pencil size={18} aria-hidden />
            编辑
          </Button>
          <TwoTapDeleteButton label="删除" onDelete={() => onDelete(todo)} onDeleted={onClose} />
        </div>
      )}
    </BottomSheet>
  )
}
