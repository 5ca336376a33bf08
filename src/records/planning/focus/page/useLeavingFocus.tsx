/*
 * Holds the user back when they leave the focus page during a countdown. The back interceptor and
 * the page's own `leave` both use `ask`, which opens the dialog and tells whether it did. The
 * caller has to render `dialog`, or the question stays invisible. Both buttons go back, but only
 * one stops the countdown first.
 */
import { useState } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { useBackInterceptor } from '@/core/navigation/useBackInterceptor'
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
  // Reads the store at the moment of the call, so it needs no subscription and can't see an
  // outdated countdown.
  const ask = () => {
    const { active } = CountdownStore.getState()
    if (active) setAsking(true)
    return active
  }
  useBackInterceptor(ask)
  const stopAndLeave = () => {
    CountdownStore.getState().stop()
    goBack()
  }
  // Closing the dialog without choosing a button only resets `isAsking`: the user stays on the
  // page and the countdown goes on.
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
          <AlertDialogAction variant="secondary" onClick={goBack}>
            后台继续
          </AlertDialogAction>
          <AlertDialogAction variant="destructive" onClick={stopAndLeave}>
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
