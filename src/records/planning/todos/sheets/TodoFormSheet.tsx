import { useState, type ComponentProps } from 'react'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { isContinuous } from '../form/rememberedChoices'
import { TodoCreateForm } from '../form/TodoCreateForm'
import type { TodoFormValues } from '../form/todoDraft'

interface TodoFormSheetProps extends Omit<ComponentProps<typeof TodoCreateForm>, 'showHeader'> {
  open: boolean
  title: string
  onClose: () => void
}

/** The form in a sheet, which stays while the todo is being saved: a refused save needs the text again. */
export function TodoFormSheet({ open, title, onSubmit, ...form }: TodoFormSheetProps) {
  const [isBusy, setBusy] = useState(false)
  const submit = async (values: TodoFormValues) => {
    // The next todo is written meanwhile.
    if (!form.editingTodo && isContinuous()) return onSubmit(values)
    setBusy(true)
    try {
      await onSubmit(values)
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
