import { GitFork } from 'lucide-react'
import { useId, useState } from 'react'
import { toast } from 'sonner'
import { useFormDraft } from '@/chat/engine/drafts/useFormDraft'
import { appRouter } from '@/core/navigation/appRouter'
import { messageOf } from '@/core/text/messageOf'
import type { WorkspaceVersion } from '@/services/RemoteJobsApi'
import { Button } from '@/ui/form/Button'
import { Input } from '@/ui/form/Input'
import { Label } from '@/ui/form/Label'
import { Textarea } from '@/ui/form/Textarea'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { taskHref } from '../taskHref'
import { forkVersionOnce } from './forkVersionOnce'

interface ForkVersionSheetProps {
  open: boolean
  onClose: () => void
  taskId: string
  version: WorkspaceVersion
  sourceTitle: string
}

const FORK_TITLE_MAX_CHARS = 120

/** Starts another task from the files of this version. */
export function ForkVersionSheet({ open, ...props }: ForkVersionSheetProps) {
  return open && <ForkVersionForm {...props} />
}

function ForkVersionForm({ onClose, taskId, version, sourceTitle }: Omit<ForkVersionSheetProps, 'open'>) {
  const id = useId()
  const [form, setForm] = useState({ prompt: '', title: '' })
  const { prompt, title } = form
  const { isBusy, run } = useFormDraft('fork', version.jobId, form, setForm)
  const [error, setError] = useState<string>()
  const next = version.versionNo + 1

  const submit = async () => {
    setError(undefined)
    let madeId = ''
    const hasWorked = await run(async () => {
      try {
        const name = title.trim().slice(0, FORK_TITLE_MAX_CHARS)
        const wish = { versionJobId: version.jobId, prompt: prompt.trim(), ...(name && { title: name }) }
        madeId = await forkVersionOnce(taskId, wish)
        toast.success('已从该版本分叉，新任务开始执行')
      } catch (failure) {
        const reason = messageOf(failure, '分叉失败，请重试')
        setError(reason)
        toast.error(reason)
        throw failure
      }
    })
    if (!hasWorked) return
    onClose()
    appRouter.push(taskHref(madeId))
  }
  return (
    <BottomSheet
      open
      isBusy={isBusy}
      onClose={onClose}
      isCentredWhenWide
      title="从此版本分叉"
      subtitle="基于该版本的工作区现场开一个新任务继续迭代。"
      contentClassName="grid content-start gap-4"
      footer={
        <>
          <Button variant="outline" disabled={isBusy} onClick={onClose}>
            取消
          </Button>
          <Button className="grow" disabled={!prompt.trim()} busy={isBusy} onClick={() => void submit()}>
            开始迭代
          </Button>
        </>
      }
    >
      <div className="flex gap-2.5 rounded-control bg-fill p-3 text-sm">
        <GitFork size={18} aria-hidden className="mt-0.5 shrink-0 text-muted-foreground" />
        <div>
          <p className="font-semibold tabular-nums">
            源 V{version.versionNo} → 新任务 V{next}
          </p>
          <p className="text-xs text-muted-foreground">
            将从「{sourceTitle}」该版本分叉出新任务，在保留的工作区现场上继续迭代。
          </p>
        </div>
      </div>
      <div className="grid gap-2">
        <Label htmlFor={`${id}-prompt`}>
          <span>
            迭代需求 <span className="text-destructive">*</span>
          </span>
        </Label>
        <Textarea
          id={`${id}-prompt`}
          rows={5}
          value={prompt}
          placeholder="例如：在第 2 轮的基础上把配色改成深色，并补一页数据趋势图"
          onChange={({ target }) => {
            setForm({ ...form, prompt: target.value })
            setError(undefined)
          }}
        />
      </div>
      <div className="grid gap-2">
        <Label htmlFor={`${id}-title`}>新任务名称（可选）</Label>
        <Input
          id={`${id}-title`}
          maxLength={FORK_TITLE_MAX_CHARS}
          value={title}
          placeholder={`默认：${sourceTitle} · V${next}`}
          onChange={({ target }) => setForm({ ...form, title: target.value })}
        />
      </div>
      {error && (
        <p role="alert" className="text-xs text-destructive">
          {error}
        </p>
      )}
    </BottomSheet>
  )
}
