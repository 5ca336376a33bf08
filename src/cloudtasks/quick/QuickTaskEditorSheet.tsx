import { Trash2 } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import { useFormDraft } from '@/chat/engine/drafts/useFormDraft'
import { Button } from '@/ui/form/Button'
import { Field } from '@/ui/form/Field'
import { Input } from '@/ui/form/Input'
import { Textarea } from '@/ui/form/Textarea'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { removeQuickTask, saveQuickTask, type QuickTask } from './quickTasks'

const MAX_PROMPT_LENGTH = 1200

/** Initial values of the form. `id` is only set if the quick task already exists. */
export type QuickTaskDraft = Pick<QuickTask, 'rootJobId' | 'title' | 'prompt'> & Partial<Pick<QuickTask, 'id'>>

interface QuickTaskEditorSheetProps {
  /** While it is undefined, the sheet is closed. */
  draft: QuickTaskDraft | undefined
  onClose: () => void
}

export const QuickTaskEditorSheet = ({ draft, onClose }: QuickTaskEditorSheetProps) =>
  draft && <Editor key={draft.rootJobId} draft={draft} onClose={onClose} />

function Editor({ draft, onClose }: { draft: QuickTaskDraft; onClose: () => void }) {
  const { id, rootJobId } = draft
  const [title, setTitle] = useState(draft.title)
  const [prompt, setPrompt] = useState(draft.prompt)
  useFormDraft('quick-task', rootJobId, { title, prompt }, (kept) => {
    setTitle(kept.title)
    setPrompt(kept.prompt)
  })
  const save = () => {
    if (!saveQuickTask({ rootJobId, title: title.trim() || draft.title, prompt })) {
      toast.error('请填写点击后要发送的需求')
      return
    }
    toast.success(id ? '快捷任务已更新' : '已设为快捷任务')
    onClose()
  }
  const remove = (gone: string) => {
    removeQuickTask({ id: gone })
    toast.success('快捷任务已删除')
    onClose()
  }
  return (
    <BottomSheet
      open
      onClose={onClose}
      isCentredWhenWide
      title={id ? '编辑快捷任务' : '设为快捷任务'}
      subtitle="点按钮后会回到这个任务的会话页，并把需求作为新一轮追加发送。"
      footer={
        <>
          <Button variant="outline" onClick={onClose}>
            取消
          </Button>
          <Button className="grow" disabled={!prompt.trim()} onClick={save}>
            保存
          </Button>
        </>
      }
    >
      <div className="grid gap-3 pt-2">
        <Field label="按钮名称">
          <Input
            aria-label="快捷任务名称"
            value={title}
            maxLength={40}
            placeholder={draft.title || '例如：查套餐'}
            onChange={({ target }) => setTitle(target.value)}
          />
        </Field>
        <Field label="点击后发送的需求">
          <Textarea
            aria-label="快捷任务需求"
            rows={4}
            value={prompt}
            maxLength={MAX_PROMPT_LENGTH}
            placeholder="例如：查一下这个月的套餐用量"
            onChange={({ target }) => setPrompt(target.value)}
            className="max-h-60"
          />
        </Field>
        <p className="flex items-center justify-between text-xs text-muted-foreground tabular-nums">
          {id ? (
            <Button variant="destructive" size="sm" onClick={() => remove(id)}>
              <Trash2 size={15} aria-hidden />
              删除快捷任务
            </Button>
          ) : (
            <span />
          )}
          {prompt.trim().length}/{MAX_PROMPT_LENGTH}
        </p>
      </div>
    </BottomSheet>
  )
}
