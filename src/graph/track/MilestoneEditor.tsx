import { useState } from 'react'
import { useFormDraft } from '@/chat/engine/drafts/useFormDraft'
import { outcomeText } from '@/core/http/UnknownOutcome'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { formatDateKey, toLocalDateKey } from '@/core/text/dateTexts'
import { changesToSend } from '@/services/changedFields'
import { createFormSaver } from '@/services/createFormSaver'
import { MilestonesApi, type Milestone, type MilestoneInput } from '@/services/MilestonesApi'
import { Button } from '@/ui/form/Button'
import { Field } from '@/ui/form/Field'
import { Input } from '@/ui/form/Input'
import { Textarea } from '@/ui/form/Textarea'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { ChoiceChip } from '@/ui/page/ChoiceChip'
import { DatePickerField } from '@/ui/pickers/DatePicker'
import { DEFAULT_CATEGORY, MILESTONE_CATEGORIES, parseTags } from './milestoneTexts'

interface MilestoneEditorProps {
  /** If missing, a new milestone is created. */
  node?: Milestone
  onClose: () => void
}

const formOf = (node?: Milestone) => ({
  title: node?.title ?? '',
  date: formatDateKey(node?.date ?? '') || toLocalDateKey(),
  category: node?.category || DEFAULT_CATEGORY,
  description: node?.description ?? '',
  tags: node?.tags?.join('，') ?? '',
})
type Form = ReturnType<typeof formOf>

const inputOf = (form: Form): MilestoneInput => ({
  ...form,
  title: form.title.trim(),
  description: form.description.trim(),
  // Sent even if it is empty. Otherwise the server would keep the old tags.
  tags: parseTags(form.tags),
})

const NOT_SAVED = '保存失败，请稍后重试'

export function MilestoneEditor({ node, onClose }: MilestoneEditorProps) {
  const [form, setForm] = useState(() => formOf(node))
  const { isBusy, run } = useFormDraft('milestone', node?.id, form, setForm)
  const [changesOf] = useState(() => changesToSend<MilestoneInput>(inputOf(form)))
  const [create] = useState(() => createFormSaver<MilestoneInput, Milestone>(MilestonesApi))
  const [failed, setFailed] = useState('')
  const change = (changes: Partial<Form>) => setForm((now) => ({ ...now, ...changes }))

  const save = async () => {
    const input = inputOf(form)
    const changes = changesOf(input)
    const hasWorked = await run(async () => {
      setFailed('')
      try {
        if (!node) await create(input)
        else if (Object.keys(changes).length) await MilestonesApi.update(node.id, changes)
      } catch (failure) {
        appLogger.error('[Milestone] save node failed', { error: failureText(failure) })
        setFailed(outcomeText(failure, NOT_SAVED))
        throw failure
      }
    })
    if (hasWorked) onClose()
  }

  return (
    <BottomSheet
      open
      isBusy={isBusy}
      onClose={onClose}
      title={node ? '编辑星轨节点' : '新建星轨节点'}
      subtitle="节点可以是日期、一个数值，也可以是一件事"
      contentClassName="grid content-start gap-4"
      footer={
        <>
          <Button variant="outline" className="grow" disabled={isBusy} onClick={onClose}>
            取消
          </Button>
          <Button
            className="grow"
            data-testid="milestone-node-save"
            busy={isBusy}
            disabled={!form.title.trim()}
            onClick={() => void save()}
          >
            保存
          </Button>
        </>
      }
    >
      <Field label="标题">
        <Input
          data-testid="milestone-node-title"
          maxLength={60}
          placeholder="例如：发布 v1.0"
          value={form.title}
          onChange={({ target }) => change({ title: target.value })}
        />
      </Field>
      <Field label="日期" isGroup>
        <DatePickerField
          testId="milestone-node-date"
          title="选择节点日期"
          ariaLabel="日期"
          value={form.date}
          onChange={(date) => change({ date: date || toLocalDateKey() })}
        />
      </Field>
      <Field label="类别" isGroup>
        <div role="group" aria-label="类别" className="flex flex-wrap gap-2">
          {Object.entries(MILESTONE_CATEGORIES).map(([id, { label, color }]) => (
            <ChoiceChip
              key={id}
              isChosen={id === form.category}
              onClick={() => change({ category: id })}
              style={
                id === form.category
                  ? { color, background: `color-mix(in srgb, ${color} 8%, transparent)`, borderColor: color }
                  : undefined
              }
            >
              {label}
            </ChoiceChip>
          ))}
        </div>
      </Field>
      <Field label="描述">
        <Textarea
          data-testid="milestone-node-description"
          rows={3}
          maxLength={600}
          placeholder="发生了什么、为什么值得记住（可选）"
          value={form.description}
          onChange={({ target }) => change({ description: target.value })}
          className="max-h-60"
        />
      </Field>
      <Field label="标签（可选，逗号分隔，最多 3 个）">
        <Input
          data-testid="milestone-node-tags"
          maxLength={60}
          placeholder="例如：产品，版本"
          value={form.tags}
          onChange={({ target }) => change({ tags: target.value })}
        />
      </Field>
      {failed && (
        <p role="alert" className="text-xs text-destructive">
          {failed}
        </p>
      )}
    </BottomSheet>
  )
}
