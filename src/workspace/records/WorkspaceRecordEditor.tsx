import { Trash2 } from 'lucide-react'
import { useId, useRef, useState, type FormEvent } from 'react'
import { useFormDraft } from '@/chat/engine/drafts/useFormDraft'
import { messageOf } from '@/core/text/messageOf'
import { readNumber } from '@/core/text/readNumber'
import { changesToSend } from '@/services/changedFields'
import { createOnce } from '@/services/createOnce'
import type {
  WorkspaceDataset,
  WorkspaceField,
  WorkspaceRecord,
  WorkspaceValue,
  WorkspaceValues,
} from '@/services/workspaceRecords'
import { Button } from '@/ui/form/Button'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { DeleteConfirmDialog } from '@/ui/overlays/DeleteConfirmDialog'
import { Surface } from '@/ui/overlays/Surface'
import { WorkspaceFieldInput } from './WorkspaceFieldInput'

interface WorkspaceRecordEditorProps {
  dataset: WorkspaceDataset
  /** Undefined for a new record. */
  record?: WorkspaceRecord
  /** Default values for a new record. */
  initialValues?: WorkspaceValues
  /** The id for a new record if another tab may be creating the same one. */
  newId?: string
  onClose: () => void
  /** Gets the whole record, and the values that the user has changed in the form. */
  onSave: (record: WorkspaceRecord, changes: WorkspaceValues) => Promise<unknown>
  onDelete: (record: WorkspaceRecord) => Promise<unknown>
}

function defaultValue({ type, options }: WorkspaceField): WorkspaceValue {
  if (type === 'boolean') return false
  if (type === 'status') return options?.[0] ?? ''
  return type === 'datetime' ? new Date().toISOString() : ''
}

/** Converts the form's texts to values. An invalid number becomes NaN. */
const readValues = ({ fields }: WorkspaceDataset, values: WorkspaceValues): WorkspaceValues =>
  Object.fromEntries(
    fields.map(({ id, type }) => {
      const value = values[id]
      return [id, type === 'number' && typeof value === 'string' ? value.trim() && readNumber(value) : value]
    }),
  )

/** The form that creates, changes or deletes a record. After a failure everything that was typed stays. */
export function WorkspaceRecordEditor(props: WorkspaceRecordEditorProps) {
  const { dataset, record, initialValues, onClose, onSave, onDelete } = props
  const formId = useId()
  /** The id with which a new record was sent. Every retry uses the same id, so that only one record is created. */
  const sentId = useRef<string>(undefined)
  const [values, setValues] = useState<WorkspaceValues>(() =>
    Object.fromEntries(
      dataset.fields.map((field) => [
        field.id,
        record?.values[field.id] ?? initialValues?.[field.id] ?? defaultValue(field),
      ]),
    ),
  )
  const [changesOf] = useState(() => changesToSend<WorkspaceValues>(readValues(dataset, values)))
  const { isBusy, run } = useFormDraft(`workspace-${dataset.id}`, record?.id ?? props.newId, values, setValues)
  const [error, setError] = useState('')
  const [isDeleting, setIsDeleting] = useState(false)

  const send = async (write: WorkspaceRecordEditorProps['onSave']) => {
    const isDone = await run(async () => {
      setError('')
      try {
        const { id: knownId = props.newId, revision = 1, updatedAt = new Date().toISOString() } = record ?? {}
        const read = readValues(dataset, values)
        const changes = changesOf(read)
        const save = (id: string) => {
          sentId.current = id
          return write({ id, revision, updatedAt, values: read }, changes)
        }
        // Without the default values, which may contain the current time.
        const content = JSON.stringify([dataset.id, changes])
        await (knownId ? save(knownId) : createOnce(content, save, { ownId: sentId.current }))
      } catch (failure) {
        setError(messageOf(failure, '保存失败，请重试'))
        setIsDeleting(false)
        throw failure
      }
    })
    if (isDone) onClose()
  }
  const submit = (event: FormEvent) => {
    event.preventDefault()
    const read = readValues(dataset, values)
    const mistyped = dataset.fields.find(({ id }) => Number.isNaN(read[id]))
    if (mistyped) setError(`「${mistyped.label}」请输入数字`)
    else void send(onSave)
  }

  return (
    <BottomSheet
      open
      onClose={onClose}
      isBusy={isBusy}
      title={record ? `编辑${dataset.label}记录` : `记一笔${dataset.label}`}
      subtitle={record ? '改完点保存，记录会更新到当前工作台。' : '记录会保存在当前工作台，随时可以回来改。'}
      // The editor has to be above the search sheet, from which it may have been opened.
      layerClassName="z-picker"
      className="data-[sheet-presentation=bottom]:max-h-[85dvh]"
      footer={
        <>
          {record && (
            <Button variant="destructive" disabled={isBusy} onClick={() => setIsDeleting(true)}>
              <Trash2 size={16} aria-hidden />
              删除
            </Button>
          )}
          <Button type="submit" form={formId} busy={isBusy} className="grow">
            {isBusy ? '保存中…' : '保存'}
          </Button>
        </>
      }
    >
      <form id={formId} onSubmit={submit} className="pt-2">
        <Surface className="divide-y divide-border rounded-card px-4">
          {dataset.fields.map((field) => (
            <WorkspaceFieldInput
              key={field.id}
              field={field}
              value={values[field.id]}
              disabled={isBusy}
              onChange={(value) => setValues((before) => ({ ...before, [field.id]: value }))}
            />
          ))}
        </Surface>
        {error && (
          <p role="alert" ref={showAlert} className="px-1 pt-3 text-sm text-destructive">
            {error}
          </p>
        )}
      </form>
      {record && (
        <DeleteConfirmDialog
          open={isDeleting}
          onOpenChange={setIsDeleting}
          isDeleting={isBusy}
          title={`删除这条${dataset.label}记录`}
          description="删除后不可恢复。"
          onConfirm={() => void send(onDelete)}
        />
      )}
    </BottomSheet>
  )
}

/** Scrolls to the error, because it is below all fields and may be out of sight. */
const showAlert = (alert: HTMLElement | null) => alert?.scrollIntoView?.({ block: 'nearest' })
