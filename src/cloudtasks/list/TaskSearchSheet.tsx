import { useEffect, useState } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import type { RemoteJob } from '@/services/RemoteJobsApi'
import { Button } from '@/ui/form/Button'
import { Input } from '@/ui/form/Input'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { ContentUnavailable } from '@/ui/page/ContentUnavailable'
import { ListGroup, ListRow } from '@/ui/page/ListGroup'
import { taskHref } from '../taskHref'
import { useTaskList } from './useTaskList'

const CATEGORIES = ['云任务', '项目会话', '工作区', '定时安排', '定时执行'] as const
const STEP = 20
const PAUSE_MS = 300

export interface TaskSearchEntry {
  id: string
  title: string
  subtitle?: string
  /** Additional text that is searched but not shown. */
  keywords?: string
  category: (typeof CATEGORIES)[number]
  onOpen: () => void
}

interface TaskSearchSheetProps {
  open: boolean
  onClose: () => void
  /** What the page has already loaded. Further tasks are searched on the server. */
  entries: readonly TaskSearchEntry[]
}

/** Searches tasks, projects and scheduled tasks. */
export const TaskSearchSheet = ({ open, ...props }: TaskSearchSheetProps) => open && <OpenSearch {...props} />

function OpenSearch({ onClose, entries }: Omit<TaskSearchSheetProps, 'open'>) {
  const [text, setText] = useState('')
  const [limit, setLimit] = useState(STEP)
  const word = text.trim()
  return (
    <BottomSheet
      open
      onClose={onClose}
      title="搜索任务"
      contentClassName="grid content-start gap-section min-h-[40dvh]"
    >
      <Input
        autoFocus
        enterKeyHint="search"
        aria-label="任务关键词"
        placeholder="搜索任务、项目或定时安排"
        value={text}
        onChange={({ target }) => {
          setText(target.value)
          setLimit(STEP)
        }}
      />
      {word && (
        <Found word={word} entries={entries} limit={limit} onMore={() => setLimit(limit + STEP)} onClose={onClose} />
      )}
    </BottomSheet>
  )
}

interface FoundProps {
  word: string
  entries: readonly TaskSearchEntry[]
  limit: number
  onMore: () => void
  onClose: () => void
}

function Found({ word, entries, limit, onMore, onClose }: FoundProps) {
  const { tasks, hasMore, isLoading, loadMore, refresh } = useTasksWith(word)
  const known = entries.filter(({ title, subtitle, keywords }) =>
    [title, subtitle, keywords].filter(Boolean).join(' ').toLowerCase().includes(word.toLowerCase()),
  )
  const knownIds = new Set(known.map(({ id }) => id))
  const found = [...known, ...(tasks ?? []).filter(({ id }) => !knownIds.has(id))].sort(
    (a, b) => CATEGORIES.indexOf(a.category) - CATEGORIES.indexOf(b.category),
  )
  const shown = found.slice(0, limit)
  if (!found.length && !tasks && !isLoading)
    return <ContentUnavailable failed="任务加载失败" offline="联网后可以搜索全部任务" onRetry={refresh} />
  return (
    <>
      {CATEGORIES.map((category) => {
        const rows = shown.filter((entry) => entry.category === category)
        return (
          rows.length > 0 && (
            <ListGroup key={category} isPlain heading={category}>
              {rows.map(({ id, title, subtitle, onOpen }) => (
                <ListRow
                  key={id}
                  title={title}
                  description={subtitle}
                  onClick={() => {
                    onClose()
                    onOpen()
                  }}
                />
              ))}
            </ListGroup>
          )
        )
      })}
      {(found.length > limit || hasMore) && (
        <Button
          variant="secondary"
          className="justify-self-center"
          onClick={() => {
            onMore()
            // Loads one page ahead, because tasks that arrive later would push the other rows out of view.
            if (hasMore && found.length < limit + 2 * STEP) loadMore()
          }}
        >
          显示更多
        </Button>
      )}
      {!found.length && (
        <p role="status" className="text-center text-sm text-muted-foreground">
          {isLoading ? '正在加载任务…' : '没有找到匹配的任务'}
        </p>
      )}
    </>
  )
}

/** Tasks found by the server, which searches their requests too. The search is debounced. */
function useTasksWith(word: string) {
  const [asked, setAsked] = useState(word)
  useEffect(() => {
    const timer = setTimeout(() => setAsked(word), PAUSE_MS)
    return () => clearTimeout(timer)
  }, [word])
  const { jobs, hasMore, isLoading, loadMore, refresh } = useTaskList({ keyword: asked })
  const isAnswered = asked === word
  const tasks = isAnswered ? jobs?.map(taskEntry) : undefined
  return { tasks, hasMore: !!tasks && hasMore, isLoading: !isAnswered || isLoading, loadMore, refresh }
}

export const taskEntry = ({ id, title }: RemoteJob): TaskSearchEntry => ({
  id,
  title,
  category: '云任务',
  onOpen: () => appRouter.push(taskHref(id)),
})
