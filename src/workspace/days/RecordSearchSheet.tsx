import { Search, SearchX } from 'lucide-react'
import { useState, type FormEvent } from 'react'
import type { WorkspaceSearchRecord } from '@/services/workspaceRecords'
import { Button } from '@/ui/form/Button'
import { Input } from '@/ui/form/Input'
import { Select } from '@/ui/menus/Select'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { StateNotice } from '@/ui/page/EmptyState'
import { DatePickerField } from '@/ui/pickers/DatePicker'
import { dayRange } from '../data/dayRange'
import { useWorkspaceRecordSearch } from '../data/useWorkspaceRecordSearch'
import type { RecordSelection, WorkspaceViewData } from '../data/viewData'
import { FailureRow } from '../FailureRow'
import { RecordPager } from '../records/RecordPager'
import { LogSkeleton } from './LogSkeleton'
import { RecordLogList } from './RecordLogList'

interface RecordSearchSheetProps {
  data: WorkspaceViewData
  isBaby: boolean
  onClose: () => void
  onEdit: (selection: RecordSelection) => void
  /** Shows a measurement in the growth analysis. Undefined if the workspace has none. */
  onLocateGrowth?: (record: WorkspaceSearchRecord) => void
}

const ALL = 'all'
const EMPTY = { q: '', baby: '', category: ALL, day: '' }

/** Lists the records of the whole workspace. What the user types is only applied when the form is submitted. */
export function RecordSearchSheet({ data, isBaby, onClose, onEdit, onLocateGrowth }: RecordSearchSheetProps) {
  const [typed, setTyped] = useState(EMPTY)
  const [asked, setAsked] = useState({ ...EMPTY, cursors: [] as string[] })
  const { q, baby, category, day, cursors } = asked
  const { result, error, reload } = useWorkspaceRecordSearch(data, {
    q: q || undefined,
    baby: baby || undefined,
    dataset: category === ALL ? undefined : category,
    ...(day && dayRange(day)),
    cursor: cursors.at(-1),
  })
  // If the only record on this page was deleted, shows the page before.
  if (cursors.length && result && !result.items.length) setAsked({ ...asked, cursors: cursors.slice(0, -1) })
  const type = (change: Partial<typeof EMPTY>) => setTyped({ ...typed, ...change })
  const submit = (event: FormEvent) => {
    event.preventDefault()
    setAsked({ ...typed, q: typed.q.trim(), baby: typed.baby.trim(), cursors: [] })
  }
  return (
    <BottomSheet
      open
      onClose={onClose}
      title={isBaby ? '搜索育儿记录' : '搜索工作台记录'}
      subtitle={isBaby ? '可按关键词、宝宝昵称、类别或日期查找。' : '可按关键词、记录类别或记录日期查找。'}
      className="data-[sheet-presentation=bottom]:h-[85dvh] data-[sheet-presentation=bottom]:max-h-[85dvh]"
    >
      <form onSubmit={submit} className="grid gap-2 pt-2 pb-4">
        <div className="flex gap-2">
          <Input
            enterKeyHint="search"
            aria-label="记录关键词"
            maxLength={100}
            placeholder={isBaby ? '如南瓜泥、配方奶、第一次翻身' : '输入标题或记录里的关键词'}
            value={typed.q}
            onChange={({ target }) => type({ q: target.value })}
          />
          <Button type="submit">
            <Search size={16} aria-hidden />
            搜索
          </Button>
        </div>
        {isBaby && (
          <Input
            enterKeyHint="search"
            aria-label="按宝宝昵称筛选"
            maxLength={60}
            placeholder="宝宝昵称（选填）"
            value={typed.baby}
            onChange={({ target }) => type({ baby: target.value })}
          />
        )}
        <div className="grid grid-cols-2 gap-2">
          <Select
            aria-label="记录类别"
            value={typed.category}
            options={[
              { value: ALL, label: '全部类别' },
              ...data.datasets.map(({ id, label }) => ({ value: id, label })),
            ]}
            onChange={(next) => type({ category: next })}
          />
          <DatePickerField
            value={typed.day}
            onChange={(next) => type({ day: next })}
            allowClear
            ariaLabel="筛选记录日期"
            placeholder="全部日期"
          />
        </div>
      </form>
      {error ? (
        <FailureRow message={error} action="重试" onRetry={reload} />
      ) : !result ? (
        <LogSkeleton label="正在搜索记录" />
      ) : result.items.length ? (
        <RecordLogList
          data={data}
          items={result.items}
          onSelect={onEdit}
          onLocateGrowth={onLocateGrowth}
          showDate
          compact={false}
        />
      ) : (
        <StateNotice
          mark={<SearchX size={40} strokeWidth={1.25} aria-hidden />}
          title="没有找到符合条件的记录"
          text="换个关键词，或者去掉日期筛选再试一次。"
        />
      )}
      <div className="pt-2 empty:hidden">
        <RecordPager
          page={cursors.length + 1}
          next={result?.nextCursor}
          onPrevious={() => setAsked({ ...asked, cursors: cursors.slice(0, -1) })}
          onNext={(cursor) => setAsked({ ...asked, cursors: [...cursors, cursor] })}
        />
      </div>
    </BottomSheet>
  )
}
