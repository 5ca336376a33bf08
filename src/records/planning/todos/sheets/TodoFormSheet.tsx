import { useState, type ComponentProps } from 'react'
import type { Todo } from '@/services/TodosApi'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { isContinuous } from '../form/rememberedChoices'
import { TodoCreateForm } from '../form/TodoCreateForm'
import type { TodoFormValues } from '../form/todoDraft'

interface TodoFormSheetProps extends Omit<ComponentProps<typeof TodoCreateForm>, 'showHeader'> {
  open: boolean
  title: string
  onClose: () => void
}

/**
 * `TodoCreateForm` in a sheet. The sheet can't be closed while the todo is being saved, because the user needs the
 * input again if saving fails.
 */
export function TodoFormSheet({ open, title, onSubmit, ...form }: TodoFormSheetProps) {
  const [isBusy, setBusy] = useState(false)
  const submit = async (values: TodoFormValues, before?: Todo) => {
    // In continuous mode, the user types the next todo while this one is being saved, so the sheet must not be blocked.
    if (!form.editingTodo && isContinuous()) return onSubmit(values)
    setBusy(true)
    try {
      await onSubmit(values, before)
    } finally {
      setBusy(false)
    }
  }
  return (
    <BottomSheet
      open={open}
      onClose={form.onClose}
      isBusy={isBusy}
      title={title}
      className="data-[sheet-presentation=bottom]:max-h-[90dvh]"
    >
      <TodoCreateForm {...form} showHeader={false} onSubmit={submit} />
    </BottomSheet>
  )
}
