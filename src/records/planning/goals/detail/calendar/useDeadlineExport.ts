import { useRef, useState } from 'react'
import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { nativePlugins } from '@/core/platform/nativePlugins'
import { isNativeApp } from '@/core/platform/platform'
import { downloadBlob } from '@/media/saving/downloadBlob'
import type { Goal } from '@/services/GoalsApi'
import { deadlineFile, deadlineFileName } from './deadlineFile'

/** Adds a goal's deadline to the phone's calendar: directly in the phone app, with a downloaded file in a browser. */
export function useDeadlineExport() {
  const [isExporting, setExporting] = useState(false)
  const isRunning = useRef(false)

  const exportDeadline = async (goal: Goal, date: string) => {
    const title = `目标截止：${goal.title}`
    const description = goal.description ?? ''
    if (!isNativeApp()) {
      const file = deadlineFile({ id: goal.id, title, description, date })
      downloadBlob(new Blob([file], { type: 'text/calendar;charset=utf-8' }), deadlineFileName(goal.title))
      return
    }
    if (isRunning.current) return
    isRunning.current = true
    setExporting(true)
    try {
      await nativePlugins.calendar.addEvent({ title, description, date })
    } catch (failure) {
      appLogger.error('[Goals] 同步到系统日历失败', { error: failureText(failure) })
      toast.error('无法打开系统日历，请稍后重试')
    } finally {
      isRunning.current = false
      setExporting(false)
    }
  }
  return { isExporting, exportDeadline }
}
