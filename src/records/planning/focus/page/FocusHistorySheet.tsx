import { useEffect, useEffectEvent, useState } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { TodosApi } from '@/services/TodosApi'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { FocusSessionList, type ListedSession } from './FocusSessionList'

interface FocusHistorySheetProps {
  open: boolean
  onClose: () => void
  /** Without one it is the history of all todos. */
  todoId?: string
  /** What is shown when the server can't be asked. */
  known?: readonly ListedSession[]
}

export function FocusHistorySheet({ open, onClose, ...history }: FocusHistorySheetProps) {
  return (
    <BottomSheet
      open={open}
      onClose={onClose}
      title="专注历史"
      className="data-[sheet-presentation=bottom]:max-h-[70dvh]"
    >
      <FocusHistory {...history} />
    </BottomSheet>
  )
}

function FocusHistory({ todoId, known = [] }: Pick<FocusHistorySheetProps, 'todoId' | 'known'>) {
  const [sessions, setSessions] = useState<readonly ListedSession[]>()
  const load = useEffectEvent(async (isWanted: () => boolean) => {
    try {
      const listed = await (todoId
        ? TodosApi.getSessions<ListedSession[]>(todoId)
        : TodosApi.getRecentSessions<ListedSession[]>())
      if (isWanted()) setSessions(listed)
    } catch (failure) {
      appLogger.error('[Focus] 获取专注历史失败', { error: failureText(failure) })
      if (isWanted()) setSessions((shown) => shown ?? known)
    }
  })
  useEffect(() => {
    let latest = 0
    const ask = () => {
      const own = ++latest
      void load(() => own === latest)
    }
    ask()
    window.addEventListener('focus-session-changed', ask)
    return () => {
      latest += 1
      window.removeEventListener('focus-session-changed', ask)
    }
  }, [])
  const shown = sessions ?? (known.length ? known : undefined)
  if (!shown) return <p className="py-8 text-center text-sm text-muted-foreground">加载中...</p>
  return <FocusSessionList sessions={shown} />
}
