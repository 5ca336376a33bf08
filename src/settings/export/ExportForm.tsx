import { useId, useState } from 'react'
import { toLocalDateKey } from '@/core/text/dateTexts'
import { messageOf } from '@/core/text/messageOf'
import { Button } from '@/ui/form/Button'
import { Checkbox } from '@/ui/form/Checkbox'
import { ListGroup } from '@/ui/page/ListGroup'
import { DatePickerField } from '@/ui/pickers/DatePicker'
import { EXPORT_DATA_TYPES, exportApi, type ExportDataType } from './exportApi'

const MONTH_MS = 30 * 24 * 3600_000

/** Chooses the types of data to export, and the date range. */
export function ExportForm({ onSubmit }: { onSubmit: (taskId: string) => void }) {
  const [types, setTypes] = useState<ExportDataType[]>(EXPORT_DATA_TYPES.map(({ value }) => value))
  const [startDate, setStartDate] = useState(() => toLocalDateKey(new Date(Date.now() - MONTH_MS)))
  const [endDate, setEndDate] = useState(() => toLocalDateKey())
  const [error, setError] = useState('')
  const [isSending, setIsSending] = useState(false)

  const send = async () => {
    setError('')
    if (!types.length) return setError('请至少选择一种导出类型')
    setIsSending(true)
    try {
      const { taskId } = await exportApi.create({
        types,
        ...(startDate && { startDate }),
        ...(endDate && { endDate }),
      })
      onSubmit(taskId)
    } catch (failure) {
      setError(messageOf(failure, '创建导出任务失败，请稍后重试'))
    }
    return setIsSending(false)
  }
  const toggle = (type: ExportDataType) =>
    setTypes((now) => (now.includes(type) ? now.filter((each) => each !== type) : [...now, type]))

  return (
    <>
      <p className="px-1 text-sm text-muted-foreground">选择需要导出的数据类型，解压后打开 index.html 即可浏览</p>
      <div inert={isSending} className="contents">
        <ListGroup heading="导出内容">
          {EXPORT_DATA_TYPES.map(({ value, ...texts }) => (
            <TypeRow key={value} {...texts} isChosen={types.includes(value)} onToggle={() => toggle(value)} />
          ))}
        </ListGroup>
        <section>
          <h2 className="px-1 pb-2 text-xs text-muted-foreground">日期范围（可选）</h2>
          <div className="grid items-center gap-2 tablet:grid-cols-[1fr_auto_1fr]">
            <DatePickerField
              value={startDate}
              onChange={setStartDate}
              placeholder="开始日期"
              title="选择开始日期"
              maxDate={endDate || undefined}
              allowClear
            />
            <span className="hidden text-muted-foreground tablet:block">~</span>
            <DatePickerField
              value={endDate}
              onChange={setEndDate}
              placeholder="结束日期"
              title="选择结束日期"
              minDate={startDate || undefined}
              allowClear
            />
          </div>
        </section>
      </div>
      {error && (
        <p role="alert" className="rounded-control bg-destructive-soft px-3.5 py-2.5 text-sm text-destructive">
          {error}
        </p>
      )}
      <div className="grid gap-2.5">
        <Button busy={isSending} onClick={() => void send()}>
          开始导出
        </Button>
        <p className="text-center text-xs text-balance text-muted-foreground">
          每天最多导出 3 次，最多保留 3 个导出文件，新导出会自动清理旧文件
        </p>
      </div>
    </>
  )
}

interface TypeRowProps {
  label: string
  description: string
  isChosen: boolean
  onToggle: () => void
}

function TypeRow({ label, description, isChosen, onToggle }: TypeRowProps) {
  const id = useId()
  return (
    <label
      htmlFor={id}
      className="relative flex min-h-row cursor-pointer items-center gap-3 px-4 py-2.5 transition-colors before:absolute before:top-0 before:right-0 before:left-12 before:h-px before:bg-border first:before:hidden hover:bg-fill md:text-sm"
    >
      <Checkbox id={id} checked={isChosen} onCheckedChange={onToggle} />
      <span>
        {label}
        <span className="mt-0.5 block text-xs text-muted-foreground">{description}</span>
      </span>
    </label>
  )
}
