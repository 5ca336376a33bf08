import { useState } from 'react'
import { toast } from 'sonner'
import { useFormDraft } from '@/chat/engine/drafts/useFormDraft'
import { isNotFound } from '@/core/http/ApiError'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { changesToSend } from '@/services/changedFields'
import { GraphApi, type GraphNode } from '@/services/GraphApi'
import { Button } from '@/ui/form/Button'
import { Field } from '@/ui/form/Field'
import { Input } from '@/ui/form/Input'
import { Textarea } from '@/ui/form/Textarea'
import { BottomSheet } from '@/ui/overlays/BottomSheet'

interface StarEditSheetProps {
  star: GraphNode
  onClose: () => void
}

const formOf = ({ name, content }: GraphNode) => ({ name, content: content ?? '' })

/** Saving requires the server, because the graph is created there. */
export function StarEditSheet({ star, onClose }: StarEditSheetProps) {
  const [form, setForm] = useState(() => formOf(star))
  const { isBusy, run } = useFormDraft('star', star.id, form, setForm)
  const [changesOf] = useState(() => changesToSend<typeof form>(form))

  const save = async () => {
    if (!networkStatusMonitor.canRequest()) {
      toast.info('保存需要联网，请连网后重试')
      return
    }
    const typed = { name: form.name.trim(), content: form.content }
    if (!typed.name) {
      toast.error('名称不能为空')
      return
    }
    const changes = changesOf(typed)
    const work = async () => {
      if (!Object.keys(changes).length) return
      // The server always replaces the name and the content together. The current values are loaded first, so that
      // changes made on another device aren't lost.
      const { node } = await GraphApi.getNode(star.id).catch((failure: unknown) => {
        throw isNotFound(failure) ? new Error('这颗岚汐已在别处删除') : failure
      })
      await GraphApi.updateNode(star.id, { ...formOf(node), ...changes })
      toast.success('已保存')
    }
    if (await run(work, '保存失败，请重试')) onClose()
  }
  return (
    <BottomSheet
      open
      isBusy={isBusy}
      onClose={onClose}
      contentClassName="grid content-start gap-4 pt-2"
      title="编辑岚汐"
      subtitle="名称与描述会影响你与 AI 对话时的理解"
      footer={
        <Button className="grow" busy={isBusy} onClick={() => void save()}>
          {isBusy ? '保存中...' : '保存'}
        </Button>
      }
    >
      <Field label="名称">
        <Input
          placeholder="岚汐名称"
          value={form.name}
          onChange={({ target }) => setForm({ ...form, name: target.value })}
        />
      </Field>
      <Field label="描述">
        <Textarea
          rows={3}
          placeholder="补充一点关于它的说明"
          value={form.content}
          onChange={({ target }) => setForm({ ...form, content: target.value })}
          className="max-h-60"
        />
      </Field>
    </BottomSheet>
  )
}
