import { useState } from 'react'
import { toast } from 'sonner'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { GraphApi, type GraphNode } from '@/services/GraphApi'
import { useIsMounted } from '@/ui/useIsMounted'
import { removeStarFromCopies, renameStarInCopies } from '../stars/changeStarCopies'

export interface StarForm {
  name: string
  content: string
}

/** Both changes need the server: the graph is made there. */
export function useStarDetailActions(star: GraphNode | undefined, onDeleted: () => void) {
  const isMounted = useIsMounted()
  const [form, setForm] = useState<StarForm>()
  const [isAskingToDelete, setAskingToDelete] = useState(false)
  const [isSaving, setSaving] = useState(false)
  const [isDeleting, setDeleting] = useState(false)

  const edit = () => {
    if (!networkStatusMonitor.canRequest()) toast.info('编辑岚汐需要联网，已缓存的内容仍可查看')
    else if (star) setForm({ name: star.name, content: star.content ?? '' })
  }
  const askToDelete = () => {
    if (!networkStatusMonitor.canRequest()) toast.info('删除岚汐需要联网，已缓存的内容仍可查看')
    else setAskingToDelete(true)
  }

  const save = async () => {
    if (!star || !form || isSaving) return
    if (!networkStatusMonitor.canRequest()) {
      toast.info('保存需要联网，请连网后重试')
      return
    }
    const changes = { name: form.name.trim(), content: form.content }
    if (!changes.name) {
      toast.error('名称不能为空')
      return
    }
    setSaving(true)
    try {
      await GraphApi.updateNode(star.id, changes)
      await renameStarInCopies(star.id, changes)
      toast.success('已保存')
      setForm(undefined)
    } catch (failure) {
      appLogger.error('[Graph] Failed to update star', { error: failureText(failure) })
      toast.error('保存失败，请重试')
    }
    setSaving(false)
  }

  const remove = async () => {
    if (!star || isDeleting) return
    setDeleting(true)
    try {
      await GraphApi.deleteNode(star.id)
      await removeStarFromCopies(star.id)
      toast.success('已删除')
      setAskingToDelete(false)
      if (isMounted()) onDeleted()
    } catch (failure) {
      appLogger.error('[Graph] Failed to delete star', { error: failureText(failure) })
      toast.error('删除失败，请重试')
    }
    setDeleting(false)
  }

  return {
    edit,
    askToDelete,
    save,
    remove,
    form,
    setForm,
    isSaving,
    isDeleting,
    isAskingToDelete,
    setAskingToDelete,
  }
}
