import { useId, useState } from 'react'
import { toast } from 'sonner'
import { useFormDraft } from '@/chat/engine/drafts/useFormDraft'
import { changedFields, changesToSend } from '@/services/changedFields'
import { UserSkillsApi, type SkillFields, type UserSkill } from '@/services/UserSkillsApi'
import { Button } from '@/ui/form/Button'
import { Input } from '@/ui/form/Input'
import { Label } from '@/ui/form/Label'
import { Textarea } from '@/ui/form/Textarea'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { bodyOf, faultsOf, skillFieldLimit, trimmed, type SkillFaults } from './skillText'
import { SkillTextStates } from './SkillTextStates'
import { useSkillText } from './useSkillText'

interface SkillEditorSheetProps {
  skill: UserSkill
  onClose: () => void
}

interface FieldTexts {
  field: keyof SkillFields
  label: string
  rows?: number
  hint: string
  placeholder: string
}

const FIELDS: readonly FieldTexts[] = [
  {
    field: 'name',
    label: '名称',
    hint: '云任务里用它认识这个技能，改名不影响技能标识',
    placeholder: '例如：周报助手',
  },
  {
    field: 'description',
    label: '描述',
    rows: 2,
    hint: '写清什么场景下使用；会进入技能目录，模型据此判断是否启用',
    placeholder: '例如：用户要生成本周周报时使用',
  },
  {
    field: 'whenToUse',
    label: '触发条件（可选）',
    rows: 2,
    hint: '补充更具体的关键词或场景，留空表示不限制',
    placeholder: '例如：周报、本周总结、weekly report',
  },
  {
    field: 'body',
    label: '正文',
    rows: 10,
    hint: 'SKILL.md 正文：模型按这里的步骤执行；写清输入素材位置与产物路径',
    placeholder: '# 执行步骤\n1. 读取 input/ 下的素材\n2. 产物写到 output/',
  },
]

/** Mount it only while it is open, so that the form is reset each time. */
export function SkillEditorSheet({ skill, onClose }: SkillEditorSheetProps) {
  const text = useSkillText(skill.id)
  const [typed, setTyped] = useState<Partial<SkillFields>>({})
  const [faults, setFaults] = useState<SkillFaults>({})
  const [isBusy, setBusy] = useState(false)
  const formId = useId()
  /** Returns the fields to send. Created at the first save, because the skill's original text is loaded by then. */
  const [changesSince, setChangesSince] = useState<(fields: SkillFields) => Partial<SkillFields>>()
  const { name, description = '', whenToUse = '' } = skill
  const before: SkillFields = { name, description, whenToUse, body: bodyOf(text.content ?? '') }
  const fields = { ...before, ...typed }
  const canSave =
    text.content !== undefined && (!!changesSince || Object.keys(changedFields(before, fields)).length > 0)

  const save = async (run: SaveForm) => {
    const found = faultsOf(fields)
    setFaults(found)
    if (Object.keys(found).length) return
    const changesOf = changesSince ?? changesToSend<SkillFields>(before)
    setChangesSince(() => changesOf)
    const work = async () => {
      setBusy(true)
      try {
        await UserSkillsApi.update(skill.id, trimmed(changesOf(fields)))
        toast.success('已保存，下一次云任务生效')
      } finally {
        setBusy(false)
      }
    }
    if (await run(work, '保存失败，请重试')) onClose()
  }
  const change = (field: keyof SkillFields, value: string) => {
    setTyped({ ...typed, [field]: value })
    setFaults({ ...faults, [field]: undefined })
  }
  return (
    <BottomSheet
      open
      isBusy={isBusy}
      onClose={onClose}
      title="编辑技能"
      subtitle={`技能标识：${skill.slug}`}
      description="修改技能名称、触发描述、触发条件与 SKILL.md 正文，保存后从下一次云任务开始生效"
      hasCloseButton={false}
      className="max-h-[85dvh]"
      contentClassName="grid content-start gap-4 pt-3"
      footer={
        <>
          <Button variant="outline" className="flex-1" disabled={isBusy} onClick={onClose}>
            取消
          </Button>
          <Button className="flex-1" type="submit" form={formId} disabled={!canSave} busy={isBusy}>
            保存
          </Button>
        </>
      }
    >
      <SkillTextStates text={text}>
        {() => (
          <SkillForm
            id={formId}
            skillId={skill.id}
            fields={fields}
            faults={faults}
            onChange={change}
            onRestore={setTyped}
            onSubmit={save}
          />
        )}
      </SkillTextStates>
    </BottomSheet>
  )
}

type SaveForm = ReturnType<typeof useFormDraft>['run']

interface SkillFormProps {
  id: string
  skillId: string
  fields: SkillFields
  faults: SkillFaults
  onChange: (field: keyof SkillFields, value: string) => void
  onRestore: (fields: SkillFields) => void
  onSubmit: (run: SaveForm) => Promise<void>
}

/** The fields of the skill. Rendered only when its text is loaded, because a draft is compared with it. */
function SkillForm({ id, skillId, fields, faults, onChange, onRestore, onSubmit }: SkillFormProps) {
  const { run } = useFormDraft('skill', skillId, fields, onRestore)
  return (
    <form
      id={id}
      className="grid gap-4"
      onSubmit={(event) => {
        event.preventDefault()
        void onSubmit(run)
      }}
    >
      {FIELDS.map((texts) => (
        <SkillField
          key={texts.field}
          {...texts}
          value={fields[texts.field]}
          fault={faults[texts.field]}
          onChange={(value) => onChange(texts.field, value)}
        />
      ))}
    </form>
  )
}

interface SkillFieldProps extends FieldTexts {
  value: string
  fault?: string
  onChange: (value: string) => void
}

function SkillField({ field, label, rows, hint, placeholder, value, fault, onChange }: SkillFieldProps) {
  const id = useId()
  const limit = skillFieldLimit(field)
  const common = {
    id,
    value,
    placeholder,
    maxLength: limit,
    'aria-invalid': !!fault,
    'aria-describedby': `${id}hint`,
  }
  return (
    <div className="grid gap-2">
      <div className="flex items-baseline justify-between">
        <Label htmlFor={id}>{label}</Label>
        <span className="text-xs text-muted-foreground tabular-nums">
          {value.length}/{limit}
        </span>
      </div>
      {rows ? (
        <Textarea
          {...common}
          rows={rows}
          spellCheck={field !== 'body'}
          className={field === 'body' ? 'font-mono' : undefined}
          onChange={({ target }) => onChange(target.value)}
        />
      ) : (
        <Input {...common} autoComplete="off" onChange={({ target }) => onChange(target.value)} />
      )}
      <p id={`${id}hint`} className={fault ? 'text-xs text-destructive' : 'text-xs text-muted-foreground'}>
        {fault ?? hint}
      </p>
    </div>
  )
}
