import { Bug, ImagePlus, Lightbulb, MessageCircle, Send, X } from 'lucide-react'
import { useId, useRef } from 'react'
import { Button } from '@/ui/form/Button'
import { Input } from '@/ui/form/Input'
import { Label } from '@/ui/form/Label'
import { Textarea } from '@/ui/form/Textarea'
import { useFocusAfterSaving } from '@/ui/overlays/useFocusAfterSaving'
import { Card } from '@/ui/page/Card'
import { ChoiceChip } from '@/ui/page/ChoiceChip'
import { Spinner } from '@/ui/page/Spinner'
import { FEEDBACK_TYPES } from './feedbackApi'
import { MAX_LENGTH, MAX_SCREENSHOTS, useFeedbackForm } from './useFeedbackForm'

const ICONS = {
  bug: <Bug className="text-destructive!" aria-hidden />,
  suggestion: <Lightbulb className="text-warning!" aria-hidden />,
  other: <MessageCircle className="text-info!" aria-hidden />,
}

export function FeedbackForm() {
  const form = useFeedbackForm()
  useFocusAfterSaving(form.isSending)
  const { draft, change } = form
  const id = useId()
  return (
    <Card>
      <h2 className="mb-3 text-base font-semibold">提交反馈</h2>
      {/* Disabled during the request: text typed now would be lost when the form is cleared. */}
      <fieldset disabled={form.isSending} className="grid min-w-0 gap-5">
        <div role="group" aria-label="反馈类型" className="grid gap-2">
          <p>反馈类型</p>
          <div className="flex flex-wrap gap-2">
            {FEEDBACK_TYPES.map(({ value, label }) => (
              <ChoiceChip key={value} isChosen={value === draft.type} onClick={() => change({ type: value })}>
                {ICONS[value]}
                {label}
              </ChoiceChip>
            ))}
          </div>
        </div>
        <div className="grid gap-2">
          <Label htmlFor={`${id}-content`}>
            反馈内容<Hint>（至少 5 个字）</Hint>
          </Label>
          <Textarea
            id={`${id}-content`}
            rows={5}
            maxLength={MAX_LENGTH}
            placeholder="请描述你遇到的问题或建议…"
            value={draft.content}
            onChange={({ target }) => change({ content: target.value })}
          />
          <p className="text-right text-xs text-muted-foreground tabular-nums">
            {draft.content.length}/{MAX_LENGTH}
          </p>
        </div>
        <Screenshots form={form} />
        <div className="grid gap-2">
          <Label htmlFor={`${id}-contact`}>
            联系方式<Hint>（可选，方便我们回访）</Hint>
          </Label>
          <Input
            id={`${id}-contact`}
            maxLength={100}
            placeholder="手机号 / 微信号 / 邮箱"
            value={draft.contact}
            onChange={({ target }) => change({ contact: target.value })}
          />
        </div>
        <Button busy={form.isSending} disabled={form.isAdding} onClick={() => void form.send()}>
          {!form.isSending && <Send className="size-4" aria-hidden />}
          提交反馈
        </Button>
      </fieldset>
    </Card>
  )
}

const Hint = ({ children }: { children: string }) => (
  <span className="text-xs font-normal text-muted-foreground">{children}</span>
)

function Screenshots({ form }: { form: ReturnType<typeof useFeedbackForm> }) {
  const picker = useRef<HTMLInputElement>(null)
  const { screenshots } = form.draft
  return (
    <div className="grid gap-2">
      <p>
        截图<Hint>{`（可选，最多 ${MAX_SCREENSHOTS} 张）`}</Hint>
      </p>
      <div className="flex flex-wrap gap-2.5">
        {screenshots.map(({ id, url }, at) => (
          <div key={id} className="relative size-20">
            <img src={url} alt={`截图 ${at + 1}`} className="size-full rounded-inner object-cover" />
            <button
              type="button"
              aria-label={`移除截图 ${at + 1}`}
              onClick={() => form.removeScreenshot(id)}
              className="absolute -top-1.5 -right-1.5 grid size-6 place-items-center rounded-full bg-overlay shadow-raised after:absolute after:-inset-2"
            >
              <X className="size-3.5" aria-hidden />
            </button>
          </div>
        ))}
        {screenshots.length < MAX_SCREENSHOTS && (
          <button
            type="button"
            disabled={form.isAdding}
            onClick={() => picker.current?.click()}
            className="grid size-20 place-content-center justify-items-center gap-1 rounded-inner border border-dashed border-input text-xs text-muted-foreground hover:bg-fill"
          >
            {form.isAdding ? (
              <Spinner label="正在上传" />
            ) : (
              <>
                <ImagePlus className="size-5" aria-hidden />
                添加
              </>
            )}
          </button>
        )}
        <input
          ref={picker}
          type="file"
          hidden
          multiple
          accept="image/*"
          aria-label="选择截图"
          onChange={({ target }) => {
            const picked = [...(target.files ?? [])]
            // Otherwise choosing the same file again would fire no event.
            target.value = ''
            void form.addScreenshots(picked)
          }}
        />
      </div>
    </div>
  )
}
