import { useState } from 'react'
import { toast } from 'sonner'
import { useSearch } from 'wouter'
import { useFormDraft } from '@/chat/engine/drafts/useFormDraft'
import { useUncachedRequest } from '@/core/activity/useUncachedRequest'
import { isNotFound } from '@/core/http/ApiError'
import { fallbackCause, isFromDevice } from '@/core/http/localFallback'
import { outcomeText } from '@/core/http/UnknownOutcome'
import { startRetryWindow } from '@/core/http/writeOnce'
import { appLogger } from '@/core/log/appLogger'
import { leaveFor } from '@/core/navigation/back'
import { memorySegmentHref } from '@/core/pages/pageSegments'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { changesToSend } from '@/services/changedFields'
import { createFormSaver } from '@/services/createFormSaver'
import { financeApi, type FinanceRecord, type FinanceRecordInput } from '@/services/financeApi'
import { Button } from '@/ui/form/Button'
import { Field } from '@/ui/form/Field'
import { Input } from '@/ui/form/Input'
import { NumberField } from '@/ui/form/NumberField'
import { VelmorineFinance } from '@/ui/icons/brandIcons'
import { Surface } from '@/ui/overlays/Surface'
import { useFocusAfterSaving } from '@/ui/overlays/useFocusAfterSaving'
import { EmptyState } from '@/ui/page/EmptyState'
import { SegmentedControl } from '@/ui/page/SegmentedControl'
import { DatePickerField } from '@/ui/pickers/DatePicker'
import { PluginFrame } from '../../core/PluginFrame'
import { billHref } from '../bills/openBill'
import { financeQuery } from '../financeQuery'
import { FinanceFailed, FinanceLoading } from '../FinanceStates'
import { DEFAULT_CATEGORIES, entryForm, inputOf, readEntry, withChanges, type EntryForm } from './entryForm'
import { FinanceCategoryPicker } from './FinanceCategoryPicker'

const TYPES = [
  { value: 'expense', label: '支出' },
  { value: 'income', label: '收入' },
] as const

/** "记一笔": the form for a new bill, or for changing an existing one. */
export function FinanceEntryPage() {
  const search = useSearch()
  return <Entry key={search} query={new URLSearchParams(search)} />
}

function Entry({ query }: { query: URLSearchParams }) {
  const id = query.get('id') || undefined
  const returnPath = query.get('from') === 'memory' ? memorySegmentHref('finance') : '/p/finance'
  // Asks the server each time, so that the form shows changes from other devices. Offline it shows this device's copy.
  const { data, failure, hasFailed, isLoading, retry } = useUncachedRequest({
    key: id,
    ask: () => financeApi.getRecord(id!),
    onFailure: (failure) => appLogger.warnUnlessTransient('[Finance] 读取账单失败', failure),
  })
  return (
    <PluginFrame title={id ? '编辑账单' : '记一笔'} fallback={returnPath}>
      {isLoading ? (
        <FinanceLoading label="正在加载账单…" />
      ) : isNotFound(failure) ? (
        <EmptyState icon={VelmorineFinance} title="记录不存在" />
      ) : hasFailed ? (
        <FinanceFailed title="账单加载失败" onRetry={retry} />
      ) : (
        <EntryFormCard record={data} returnPath={returnPath} />
      )}
    </PluginFrame>
  )
}

/** The server only accepts whole bills. So the latest version is loaded, and only the user's changes are applied. */
function editing(record: FinanceRecord) {
  const changesOf = changesToSend<FinanceRecordInput>(inputOf(record))
  return async (input: FinanceRecordInput) => {
    const changes = changesOf(input)
    const isFresh = startRetryWindow()
    let now = await financeApi.getRecord(record.id)
    // If the server can't be reached, `getRecord` returns a cached copy. Saving that could undo changes from other
    // devices, so the app tries once more. After a long wait it doesn't, because the form would be blocked even longer.
    if (isFromDevice(now) && isFresh()) now = await financeApi.getRecord(record.id)
    if (isFromDevice(now)) throw fallbackCause(now) as Error
    return financeApi.updateRecord(record.id, withChanges(now, changes, input))
  }
}

function EntryFormCard({ record, returnPath }: { record?: FinanceRecord; returnPath: string }) {
  const [send] = useState(() =>
    record
      ? editing(record)
      : createFormSaver<FinanceRecordInput, FinanceRecord>({
          create: financeApi.createRecord,
          update: financeApi.updateRecord,
        }),
  )
  const [form, setForm] = useState(() => entryForm(record))
  const { isBusy, run } = useFormDraft('bill', record?.id, form, setForm)
  const change = (changes: Partial<EntryForm>) => setForm((now) => ({ ...now, ...changes }))
  const { type, amount, category, description, date } = form
  const { data: categories } = useLocalFirstQuery(
    financeQuery('categories', { type }, () => financeApi.getCategories(type)),
  )
  useFocusAfterSaving(isBusy)

  const save = async () => {
    const input = readEntry(form)
    if (typeof input === 'string') return void toast.error(input)
    const write = async () => {
      try {
        await send(input)
      } catch (failure) {
        // If the bill was deleted elsewhere, a retry can't help, so the message doesn't suggest one.
        toast.error(
          outcomeText(
            failure,
            isNotFound(failure) ? '这笔账单已在别处删除，内容还在这里' : '保存失败，内容已保留，请重试',
          ),
        )
        throw failure
      }
    }
    if (!(await run(write))) return
    toast.success(record ? '账单已更新' : '已记下这一笔')
    leaveFor(record ? billHref(record.id) : returnPath)
  }
  return (
    <Surface
      as="form"
      // Blocks the form during the save: text typed now would be lost when the page closes.
      inert={isBusy}
      className="mx-auto grid w-full max-w-[36rem] gap-5 rounded-card p-5"
      onSubmit={(event) => {
        event.preventDefault()
        void save()
      }}
    >
      <div data-keep-clear>
        <SegmentedControl
          ariaLabel="收支类型"
          options={TYPES}
          value={type}
          onChange={(next) => next !== type && change({ type: next, category: '' })}
        />
      </div>
      <Field label="金额（元）">
        <span className="flex items-center gap-2 border-b border-input pb-1 text-2xl font-semibold focus-within:border-primary">
          <span aria-hidden className="text-muted-foreground">
            ¥
          </span>
          <NumberField
            isBare
            aria-label="金额"
            placeholder="0.00"
            value={amount}
            onChange={(typed) => change({ amount: typed })}
            className="w-full min-w-0 bg-transparent tabular-nums outline-none placeholder:text-muted-foreground aria-invalid:text-destructive"
          />
        </span>
      </Field>
      <FinanceCategoryPicker
        categories={categories?.length ? categories : DEFAULT_CATEGORIES[type]}
        category={category}
        onSelect={(name) => change({ category: name })}
      />
      <Field label="日期" isGroup>
        <DatePickerField title="选择记账日期" value={date} onChange={(day) => change({ date: day })} />
      </Field>
      <Field label="备注">
        <Input
          placeholder="选填"
          value={description}
          onChange={({ target }) => change({ description: target.value })}
        />
      </Field>
      <Button type="submit" className="w-full" busy={isBusy} disabled={!amount || !category}>
        {isBusy ? '保存中…' : record ? '保存修改' : '保存账单'}
      </Button>
    </Surface>
  )
}
