import { useId, useState } from 'react'
import { formatClockTime, toLocalDateKey } from '@/core/text/dateTexts'
import { isInvalidNumber } from '@/core/text/readNumber'
import type { WorkspaceField, WorkspaceValue } from '@/services/workspaceRecords'
import { Checkbox } from '@/ui/form/Checkbox'
import { Input } from '@/ui/form/Input'
import { NumberField } from '@/ui/form/NumberField'
import { Textarea } from '@/ui/form/Textarea'
import { Select } from '@/ui/menus/Select'
import { DatePickerField } from '@/ui/pickers/DatePicker'
import { TimePickerField } from '@/ui/pickers/TimePicker'
import { localDateTimeIso } from '../data/dayRange'

const LONG_TEXT_FIELD_IDS =
  'note objective activity observation cause weakness problem success acceptance scenario impact decision expected actual steps verification rollback reaction follow_up'.split(
    ' ',
  )
const MAX_LENGTH = 4000

interface WorkspaceFieldInputProps {
  field: WorkspaceField
  /** For a number field this is the text as typed. */
  value: WorkspaceValue
  disabled: boolean
  onChange: (value: WorkspaceValue) => void
}

export function WorkspaceFieldInput(props: WorkspaceFieldInputProps) {
  const { field, value, disabled, onChange } = props
  const id = useId()
  if (field.type === 'boolean')
    return (
      <div className="flex min-h-row items-center justify-between gap-3 py-2">
        <label htmlFor={id} className="grow">
          {field.label}
        </label>
        <Checkbox
          id={id}
          checked={value === true}
          disabled={disabled}
          onCheckedChange={(checked) => onChange(checked === true)}
        />
      </div>
    )
  return (
    <div className="grid gap-1.5 py-3">
      <label htmlFor={id} className="text-xs text-muted-foreground">
        {field.label}
      </label>
      <ValueInput {...props} id={id} />
    </div>
  )
}

function ValueInput({ field, value, disabled, onChange, id }: WorkspaceFieldInputProps & { id: string }) {
  const text = typeof value === 'string' || typeof value === 'number' ? String(value) : ''
  switch (field.type) {
    case 'status':
      return (
        <Select
          id={id}
          aria-label={field.label}
          value={text || undefined}
          placeholder="选择状态"
          disabled={disabled}
          // The record may have a status that is no longer among the options, so that status is added.
          options={[...new Set([...(field.options ?? []), ...(text ? [text] : [])])].map((option) => ({
            value: option,
            label: option,
          }))}
          onChange={onChange}
        />
      )
    case 'date':
      return (
        <DatePickerField
          value={text}
          onChange={onChange}
          allowClear
          title={field.label}
          placeholder="选择日期"
          disabled={disabled}
        />
      )
    case 'datetime':
      return <DateTimeInput field={field} value={text} disabled={disabled} onChange={onChange} />
    case 'number':
      return (
        <>
          <NumberField id={id} value={text} disabled={disabled} onChange={onChange} />
          {isInvalidNumber(text) && <p className="text-xs text-destructive">请输入数字</p>}
        </>
      )
    default: {
      const shared = { id, value: text, disabled, maxLength: MAX_LENGTH }
      return LONG_TEXT_FIELD_IDS.includes(field.id) ? (
        <Textarea {...shared} rows={2} className="max-h-60" onChange={({ target }) => onChange(target.value)} />
      ) : (
        <Input {...shared} onChange={({ target }) => onChange(target.value)} />
      )
    }
  }
}

function DateTimeInput({ field, value, disabled, onChange }: WorkspaceFieldInputProps & { value: string }) {
  const [now] = useState(() => new Date())
  const shown = Number.isNaN(Date.parse(value)) ? now : new Date(value)
  const [day, time] = [toLocalDateKey(shown), formatClockTime(shown)]
  return (
    // Wraps the two inputs if the font size is large.
    <div className="flex flex-wrap gap-2">
      <div className="min-w-0 grow-3 basis-40">
        <DatePickerField
          value={day}
          onChange={(next) => onChange(localDateTimeIso(next || day, time))}
          title={`${field.label}日期`}
          disabled={disabled}
        />
      </div>
      <div className="min-w-0 grow-2 basis-24">
        <TimePickerField
          value={time}
          onChange={(next) => onChange(localDateTimeIso(day, next))}
          title={`${field.label}时分`}
          disabled={disabled}
        />
      </div>
    </div>
  )
}
