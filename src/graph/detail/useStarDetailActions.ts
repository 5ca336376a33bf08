import { useState } from 'react'
import { toast } from 'sonner'
import { isNotFound } from '@/core/http/ApiError'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { changesToSend } from '@/services/changedFields'
import { GraphApi, type GraphNode } from '@/services/GraphApi'
import { closeInPane } from '@/shell/pane/closeInPane'
import { useBusy } from '@/ui/form/useBusy'

export interface StarForm {
  name: string
  content: string
}

const formOf = ({ name, content }: GraphNode): StarForm => ({ name, content: content ?? '' })

/** Edits and deletes a star. Both require the server, because the graph is created there. */
export function useStarDetailActions(star: GraphNode | undefined, onDeleted: () => void) {
  const [form, setForm] = useState<StarForm>()
  /** Kept separately, because `star` is undefined once another device has deleted it. */
  const [editedId, setEditedId] = useState('')
  const [changesOf, setChangesOf] = useState<(form: StarForm) => Partial<StarForm>>()
  const [isAskingToDelete, setAskingToDelete] = useState(false)
  const { isBusy: isSaving, run: runSave } = useBusy()
  const { isBusy: isDeleting, run: runDelete } = useBusy()

  const edit = () => {
    if (!networkStatusMonitor.canRequest()) toast.info('编辑岚汐需要联网，已缓存的内容仍可查看')
    else if (star) {
      setChangesOf(() => changesToSend<StarForm>(formOf(star)))
      setEditedId(star.id)
      setForm(formOf(star))
    }
  }
  const askToDelete = () => {
    if (!networkStatusMonitor.canRequest()) toast.info('删除岚汐需要联网，已缓存的内容仍可查看')
    else setAskingToDelete(true)
  }

  const save = async () => {
    if (!form || !changesOf) return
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
      const { node } = await GraphApi.getNode(editedId).catch((failure: unknown) => {
        throw isNotFound(failure) ? new Error('这颗岚汐已在别处删除') : failure
      })
      await GraphApi.updateNode(editedId, { ...formOf(node), ...changes })
      toast.success('已保存')
    }
    if (await runSave(work, '保存失败，请重试')) setForm(undefined)
  }

  const remove = async () => {
    if (!star) return
    const work = async () => {
      await GraphApi.deleteNode(star.id)
      closeInPane([star.id])
      toast.success('已删除')
    }
    if (!(await runDelete(work, '删除失败，请重试'))) return
    setAskingToDelete(false)
    onDeleted()
  }

  return {
    edit,
    askToDelete,
    save,
    remove,
    editedId,
    form,
    setForm,
    isSaving,
    isDeleting,
    isAskingToDelete,
    setAskingToDelete,
  }
}
