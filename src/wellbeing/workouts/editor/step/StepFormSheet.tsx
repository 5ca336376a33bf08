import { Scissors } from 'lucide-react'
import { useId, useState } from 'react'
import { toast } from 'sonner'
import { useFormDraft } from '@/chat/engine/drafts/useFormDraft'
import type { WorkoutStepInput } from '@/services/WorkoutApi'
import { Button } from '@/ui/form/Button'
import { Input } from '@/ui/form/Input'
import { Label } from '@/ui/form/Label'
import { Textarea } from '@/ui/form/Textarea'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { StatusBadge } from '@/ui/page/StatusBadge'
import type { EditorStep, StepMedia } from '../courseDraft'
import { PICK_BUTTON } from '../settings/pickButton'
import { buildStepInput, formOf, lengthOf, NO_MEDIA, type Demonstration, type StepForm } from './stepForm'
import { StepMediaField } from './StepMediaField'
import { StepTimingFields, StepTypeFields } from './StepNumberFields'

interface StepFormSheetProps {
  open: boolean
  onClose: () => void
  /** Undefined for a new course. */
  courseId?: string
  /** Undefined for a new step. */
  step?: EditorStep
  defaultRestSeconds: number
  /** The parent must add the step and close the sheet. */
  onSubmit: (input: WorkoutStepInput, media: StepMedia) => void
  onPreciseClip: (input: WorkoutStepInput, media: StepMedia) => void
}

/** The form starts with the step's current values each time it is opened. */
export function StepFormSheet({ open, onClose, ...form }: StepFormSheetProps) {
  const id = useId()
  return (
    <BottomSheet
      open={open}
      onClose={onClose}
      title={form.step ? '编辑动作' : '添加动作'}
      className="max-h-[90dvh]"
      headerActions={
        <Button size="sm" type="submit" form={id}>
          保存
        </Button>
      }
    >
      <StepFormFields {...form} id={id} />
    </BottomSheet>
  )
}

function StepFormFields(props: Omit<StepFormSheetProps, 'open' | 'onClose'> & { id: string }) {
  const { id, courseId, step, defaultRestSeconds, onSubmit, onPreciseClip } = props
  const [form, setForm] = useState(() => formOf(step, defaultRestSeconds))
  const { run } = useFormDraft('course-step', step?.key ?? courseId, form, setForm)
  /**
   * The demonstration that the user has chosen in this form. Until then the step's current one is used, because the
   * server may finish generating its picture while the form is open.
   */
  const [ownMedia, setOwnMedia] = useState<Demonstration>()
  const media = ownMedia ?? step ?? NO_MEDIA
  const change = (changes: Partial<StepForm>) => setForm((current) => ({ ...current, ...changes }))
  const handOver = (take: typeof onSubmit) => {
    if (!form.title.trim()) {
      toast.error('请填写动作名称')
      return
    }
    if (take === onSubmit && form.type === 'time' && lengthOf(form) < 1) {
      toast.error('时长至少 1 秒')
      return
    }
    const addresses = { url: media.mediaUrl, thumbnailUrl: media.mediaThumbnailUrl }
    void run(async () => take(buildStepInput(form, media, step?.aiDetail ?? null), addresses))
  }
  return (
    <form
      id={id}
      noValidate
      onSubmit={(event) => {
        event.preventDefault()
        handOver(onSubmit)
      }}
      className="grid gap-4"
    >
      <div className="grid gap-2">
        <Label htmlFor={`${id}title`}>动作名称</Label>
        <Input
          id={`${id}title`}
          value={form.title}
          maxLength={30}
          placeholder="如：肩部拉伸"
          onChange={({ target }) => change({ title: target.value })}
        />
      </div>
      <StepTypeFields form={form} onChange={change} />
      <StepTimingFields form={form} onChange={change} />
      <StepMediaField media={media} onChange={setOwnMedia} />
      <button type="button" onClick={() => handOver(onPreciseClip)} className={PICK_BUTTON}>
        <Scissors size={16} aria-hidden />
        精确裁剪演示片段
      </button>
      <div className="grid gap-2">
        <Label htmlFor={`${id}instruction`}>动作要领（可选）</Label>
        <Textarea
          id={`${id}instruction`}
          rows={2}
          value={form.instruction}
          maxLength={200}
          placeholder="如：保持背部挺直，缓慢下压"
          onChange={({ target }) => change({ instruction: target.value })}
        />
      </div>
      {step?.aiDetail && (
        <section className="grid gap-2 text-sm">
          <h3 className="flex items-center gap-2 leading-none font-medium">
            视频识别内容 <StatusBadge>只读</StatusBadge>
          </h3>
          <p className="whitespace-pre-line text-muted-foreground">{step.aiDetail}</p>
        </section>
      )}
      <div className="grid gap-2">
        <Label htmlFor={`${id}voice`}>语音播报文案（可选，默认用动作名称）</Label>
        <Input
          id={`${id}voice`}
          value={form.voiceText}
          maxLength={50}
          placeholder="如：接下来做肩部拉伸"
          onChange={({ target }) => change({ voiceText: target.value })}
        />
      </div>
    </form>
  )
}
