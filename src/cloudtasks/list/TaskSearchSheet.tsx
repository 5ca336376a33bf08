import { useState } from 'react'
import { Button } from '@/ui/form/Button'
import { Input } from '@/ui/form/Input'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { ListGroup, ListRow } from '@/ui/page/ListGroup'

const CATEGORIES = ['云任务', '项目会话', '工作区', '定时安排', '定时执行'] as const
const STEP = 20

export interface TaskSearchEntry {
  id: string
  title: string
  subtitle?: string
  /** Found by them, but not shown. */
  keywords?: string
  category: (typeof CATEGORIES)[number]
  onOpen: () => void
}

interface TaskSearchSheetProps {
  open: boolean
  onClose: () => void
  entries: readonly TaskSearchEntry[]
  isLoading: boolean
}

/** Finds what stands in the list, by its words. */
export const TaskSearchSheet = ({ open, ...props }: TaskSearchSheetProps) => open && <OpenSearch {...props} />

function OpenSearch({ onClose, entries, isLoading }: Omit<TaskSearchSheetProps, 'open'>) {
  const [text, setText] = useState('')
  const [limit, setLimit] = useState(STEP)
  const word = text.trim().toLowerCase()
  const found = word
    ? entries.filter(({ title, subtitle, keywords }) =>
        [title, subtitle, keywords].filter(Boolean).join(' ').toLowerCase().includes(word),
      )
    : []
  const shown = found.slice(0, limit)
  return (
    <BottomSheet
      open
      onClose={onClose}
      title="搜索任务"
      contentClassName="grid content-start gap-section min-h-[40dvh]"
    >
      <Input
        autoFocus
        aria-label="任务关键词"
        placeholder="搜索任务、项目或定时安排"
        value={text}
        onChange={({ target }) => {
          setText(target.value)
          setLimit(STEP)
        }}
      />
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
      {found.length > limit && (
        <Button variant="secondary" className="justify-self-center" onClick={() => setLimit(limit + STEP)}>
          显示更多
        </Button>
      )}
      {word && !found.length && (
        <p role="status" className="text-center text-sm text-muted-foreground">
          {isLoading ? '正在加载任务…' : '没有找到匹配的任务'}
        </p>
      )}
    </BottomSheet>
  )
}
