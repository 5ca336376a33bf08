import { useState } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import { Button } from '@/ui/form/Button'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '@/ui/overlays/Dialog'
import { CountdownStore } from './CountdownStore'
import { focusHref, useFocusConflictStore } from './openFocusForTodo'

/** Only one countdown can run at a time: asks whether to keep the current one, or to end it and start the new todo. */
export function FocusConflictDialog() {
  const conflict = useFocusConflictStore((store) => store.conflict)
  // Keeps the text while the dialog fades out.
  const [asked, setAsked] = useState(conflict)
  if (conflict && conflict !== asked) setAsked(conflict)
  const clear = () => useFocusConflictStore.setState({ conflict: null })
  const goOn = () => {
    clear()
    const { todoId } = CountdownStore.getState()
    appRouter.push(todoId ? focusHref(todoId) : '/focus')
  }
  const change = () => {
    if (!conflict) return
    CountdownStore.getState().stop()
    clear()
    appRouter.push(focusHref(conflict.requestedTodoId))
  }
  return (
    <Dialog open={!!conflict} onOpenChange={clear}>
      <DialogContent className="sm:max-w-100">
        <DialogHeader>
          <DialogTitle>已有倒计时进行中</DialogTitle>
          <DialogDescription>「{asked?.activeTodoTitle}」的倒计时还在进行中，是否结束并开始新待办？</DialogDescription>
        </DialogHeader>
        <DialogFooter className="grid">
          <Button variant="secondary" onClick={goOn}>
            返回当前倒计时
          </Button>
          <Button variant="destructive" onClick={change}>
            结束并开始新待办
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
