import { Download } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import { useIsOnView } from '@/core/activity/useIsOnView'
import { generateUuid } from '@/core/storage/generateUuid'
import { WorkoutApi, type WorkoutPlan } from '@/services/WorkoutApi'
import { Button } from '@/ui/form/Button'
import { Input } from '@/ui/form/Input'
import { useBusy } from '@/ui/form/useBusy'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { extractShareToken } from './shareLink'

interface ImportWorkoutDialogProps {
  open: boolean
  onClose: () => void
  onImported: (plan: WorkoutPlan) => void
}

export function ImportWorkoutDialog({ open, onClose, onImported }: ImportWorkoutDialogProps) {
  const importing = useBusy()
  return (
    <BottomSheet
      open={open}
      onClose={onClose}
      isBusy={importing.isBusy}
      title={
        <span className="flex items-center gap-2">
          <Download size={20} aria-hidden />
          导入课程
        </span>
      }
      subtitle="粘贴好友分享的课程链接或口令，导入为你的课程（含配图/视频）。"
      description="粘贴分享链接或口令导入课程"
      hasCloseButton={false}
    >
      <ImportForm {...importing} onClose={onClose} onImported={onImported} />
    </BottomSheet>
  )
}

type ImportFormProps = Omit<ImportWorkoutDialogProps, 'open'> & ReturnType<typeof useBusy>

function ImportForm({ isBusy, run, onClose, onImported }: ImportFormProps) {
  const [text, setText] = useState('')
  /** Sent with each retry, so that a lost response doesn't lead to a second import. */
  const [clientId] = useState(generateUuid)
  const isOnView = useIsOnView()
  const submit = async () => {
    const token = extractShareToken(text)
    if (!token) {
      toast.error('请粘贴分享链接或口令')
      return
    }
    let imported: WorkoutPlan | undefined
    const hasWorked = await run(async () => {
      imported = await WorkoutApi.importPlan(token, `${clientId} ${token}`)
    }, '导入失败')
    if (!hasWorked) return
    toast.success('导入成功')
    if (!isOnView.current) return
    onClose()
    onImported(imported!)
  }
  return (
    <div className="grid gap-4">
      <Input
        aria-label="分享链接或口令"
        value={text}
        placeholder="粘贴分享链接，如 https://…/workout/share?token=..."
        onChange={({ target }) => setText(target.value)}
        onKeyDown={({ key }) => key === 'Enter' && void submit()}
      />
      <div className="flex gap-3 *:flex-1">
        <Button variant="secondary" disabled={isBusy} onClick={onClose}>
          取消
        </Button>
        <Button disabled={!text.trim()} busy={isBusy} onClick={() => void submit()}>
          导入
        </Button>
      </div>
    </div>
  )
}
