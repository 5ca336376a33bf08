import { useUnsentRecords, withUnsent } from '@/localdata/outbox/useUnsentRecords'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { TodosApi } from '@/services/TodosApi'
import { ListStates } from '@/ui/lists/ListStates'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { FOCUS_ENTITY, type UnsentFocusSession } from '../recordFocusSession'
import { FocusSessionList, type ListedSession } from './FocusSessionList'

interface FocusHistorySheetProps {
  open: boolean
  onClose: () => void
  /** Without an id, the sheet shows the history of all todos. */
  todoId?: string
  /** Sessions to show until the server has answered, or when it can't be reached. */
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

const listUnsent = (session: UnsentFocusSession) => ({
  ...session,
  id: session.clientId,
  startedAt: new Date(Date.parse(session.endedAt) - session.actualSeconds * 1000).toISOString(),
})

function FocusHistory({ todoId, known = [] }: Pick<FocusHistorySheetProps, 'todoId' | 'known'>) {
  const query = useLocalFirstQuery<readonly ListedSession[]>({
    key: ['todos', 'sessions', { todoId }],
    schema: 1,
    fetcher: () => (todoId ? TodosApi.getSessions(todoId) : TodosApi.getRecentSessions()),
  })
  const unsent = useUnsentRecords<UnsentFocusSession>(FOCUS_ENTITY).map(listUnsent)
  // The history of one todo doesn't repeat its title.
  const own = unsent.filter((session) => session.todoId === todoId).map((session) => ({ ...session, todo: null }))
  const data = withUnsent(query.data ?? (known.length ? known : undefined), todoId ? own : unsent)
  return (
    <ListStates
      query={{ ...query, data }}
      failed="专注记录加载失败"
      empty={<p className="py-8 text-center text-sm text-muted-foreground">暂无专注记录</p>}
    >
      {(sessions) => <FocusSessionList sessions={sessions} />}
    </ListStates>
  )
}
