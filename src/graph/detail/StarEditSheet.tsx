import { useFormDraft } from '@/chat/engine/drafts/useFormDraft'
import { Button } from '@/ui/form/Button'
import { Field } from '@/ui/form/Field'
import { Input } from '@/ui/form/Input'
import { Textarea } from '@/ui/form/Textarea'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import type { StarForm } from './useStarDetailActions'

interface StarEditSheetProps {
  starId: string
  form: StarForm
  isSaving: boolean
  onChange: (form: StarForm) => void
  onClose: () => void
  onSave: () => void
}

export function StarEditSheet({ starId, form, isSaving, onChange, onClose, onSave }: StarEditSheetProps) {
  useFormDraft('star', starId, form, onChange, isSaving)
  return (
    <BottomSheet
      open
      isBusy={isSaving}
      onClose={onClose}
      contentClassName="grid content-start gap-4 pt-2"
      title="编辑岚汐"
      subtitle="名称与描述会影响你与 AI 对话时的理解"
      footer={
        <Button className="grow" busy={isSaving} onClick={onSave}>
          {isSaving ? '保存中...' : '保存'}
        </Button>
      }
    >
      <Field label="名称">
        <Input
          placeholder="岚汐名称"
          value={form.name}
          onChange={({ target }) => onChange({ ...form, name: target.value })}
        />
      </Field>
      <Field label="描述">
        <Textarea
          rows={3}
          placeholder="补充一点关于它的说明"
          value={form.content}
          onChange={({ target }) => onChange({ ...form, content: target.value })}
          className="max-h-60"
        />
      </Field>
    </BottomSheet>
  )
}
