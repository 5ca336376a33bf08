import { ListChecks } from 'lucide-react'
import { useRef } from 'react'
import { Button } from '@/ui/form/Button'
import { TOUCH_AREA } from '@/ui/form/touchArea'
import { useKeptFocus } from '@/ui/form/useKeptFocus'

interface TodoDayHeaderProps {
  title: string
  hasTodos: boolean
  /** The number of selected todos; undefined while the user isn't selecting any. */
  chosenCount: number | undefined
  onChoose: () => void
  onChooseAll: () => void
  onDelete: () => void
  onCancel: () => void
}

/** The heading above a day's todos, with the buttons to select and delete several of them. */
export function TodoDayHeader(props: TodoDayHeaderProps) {
  const { title, chosenCount } = props
  const header = useRef<HTMLDivElement>(null)
  useKeptFocus(header)
  return (
    <div ref={header} className="flex min-h-9 items-center justify-between gap-2">
      <h2 className="truncate text-sm font-semibold">{title}</h2>
      {chosenCount === undefined ? (
        props.hasTodos && (
          <Button
            variant="ghost"
            size="xs"
            onClick={props.onChoose}
            className={`${TOUCH_AREA} -mr-2 font-normal text-muted-foreground`}
          >
            <ListChecks size={16} aria-hidden />
            批量删除
          </Button>
        )
      ) : (
        <div className="flex items-center gap-1">
          <Button variant="ghost" size="xs" onClick={props.onChooseAll}>
            全选
          </Button>
          <span role="status" className="px-1 text-xs text-muted-foreground tabular-nums">
            已选 {chosenCount}
          </span>
          <Button
            variant={chosenCount ? 'destructive' : 'secondary'}
            size="xs"
            disabled={!chosenCount}
            onClick={props.onDelete}
          >
            删除
          </Button>
          <Button variant="ghost" size="xs" onClick={props.onCancel}>
            取消
          </Button>
        </div>
      )}
    </div>
  )
}
