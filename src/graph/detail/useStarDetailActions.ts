import { useState } from 'react'
import { toast } from 'sonner'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { GraphApi, type GraphNode } from '@/services/GraphApi'
import { closeInPane } from '@/shell/pane/closeInPane'
import { useBusy } from '@/ui/form/useBusy'

/** Opens the editor of a star, and deletes it. Both require the server, because the graph is created there. */
export function useStarDetailActions(star: GraphNode | undefined, onDeleted: () => void) {
  /** Kept separately, because `star` is undefined once another device has deleted it. */
  const [edited, setEdited] = useState<GraphNode>()
  const [isAskingToDelete, setAskingToDelete] = useState(false)
  const { isBusy: isDeleting, run } = useBusy()

  const edit = () => {
    if (!networkStatusMonitor.canRequest()) toast.info('编辑岚汐需要联网，已缓存的内容仍可查看')
    else setEdited(star)
  }
  const askToDelete = () => {
    if (!networkStatusMonitor.canRequest()) toast.info('删除岚汐需要联网，已缓存的内容仍可查看')
    else setAskingToDelete(true)
  }

  const remove = async () => {
    if (!star) return
    const work = async () => {
      await GraphApi.deleteNode(star.id)
      closeInPane([star.id])
      toast.success('已删除')
    }
    if (!(await run(work, '删除失败，请重试'))) return
    setAskingToDelete(false)
    onDeleted()
  }

  return {
    edit,
    edited,
    stopEditing: () => setEdited(undefined),
    askToDelete,
    remove,
    isDeleting,
    isAskingToDelete,
    setAskingToDelete,
  }
}
