import { useState, type MouseEvent } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { useBackInterceptor } from '@/core/navigation/useBackInterceptor'
import { useBusy } from '@/ui/form/useBusy'
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from '@/ui/overlays/AlertDialog'
import { CountdownStore } from '../CountdownStore'

const goBack = () => navigateBack(appRouter)

/** Asks before the page is left during a countdown: end it, or continue in the background? */
export function useLeavingFocus() {
  const [isAsking, setAsking] = useState(false)
  const ask = () => {
    const { active } = CountdownStore.getState()
    if (active) setAsking(true)
    return active
  }
  useBackInterceptor(ask)
  // Stopping waits for the server, which may take a moment. If the buttons could be pressed again meanwhile, the user
  // would go back two pages.
  const { isBusy: isEnding, run } = useBusy()
  const stopAndLeave = async (event: MouseEvent) => {
    event.preventDefault()
    if (!(await run(CountdownStore.getState().stop))) return
    setAsking(false)
    goBack()
  }
  const dialog = (
    <AlertDialog open={isAsking} onOpenChange={setAsking}>
      <AlertDialogContent>
        <AlertDialogHeader>
          <AlertDialogTitle>倒计时进行中</AlertDialogTitle>
          <AlertDialogDescription>
            倒计时还在进行中，要结束吗？可以选择后台继续，稍后回来查看进度。
          </AlertDialogDescription>
        </AlertDialogHeader>
        <AlertDialogFooter>
          <AlertDialogAction variant="secondary" disabled={isEnding} onClick={goBack}>
            后台继续
          </AlertDialogAction>
          <AlertDialogAction variant="destructive" busy={isEnding} onClick={(event) => void stopAndLeave(event)}>
            结束倒计时
          </AlertDialogAction>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  )
  const leave = () => {
    if (!ask()) goBack()
  }
  return { leave, dialog }
}
