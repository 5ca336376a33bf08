import { useState } from 'react'
import { toast } from 'sonner'
import { WorkoutApi, type WorkoutPlan } from '@/services/WorkoutApi'
import { Button } from '@/ui/form/Button'
import { CopyIcon } from '@/ui/form/CopyIcon'
import { Input } from '@/ui/form/Input'
import { useBusy } from '@/ui/form/useBusy'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { shareLink } from './shareLink'
import { useShareLinkCopy } from './useShareLinkCopy'

interface ShareWorkoutDialogProps {
  /** The dialog is open while there is a course. */
  plan: WorkoutPlan | undefined
  onClose: () => void
}

export const ShareWorkoutDialog = ({ plan, onClose }: ShareWorkoutDialogProps) => (
  <BottomSheet
    open={!!plan}
    onClose={onClose}
    title="分享课程"
    subtitle="发布到公共空间后，任何人打开链接可预览并一键导入为自己的课程。"
  >
    {plan && <ShareState plan={plan} onClose={onClose} />}
  </BottomSheet>
)

function ShareState({ plan, onClose }: { plan: WorkoutPlan; onClose: () => void }) {
  const [token, setToken] = useState(plan.shareEnabled ? (plan.shareToken ?? undefined) : undefined)
  const [isConfirming, setConfirming] = useState(false)
  const { isBusy, run } = useBusy()
  const { copied, copy, copyAndTell } = useShareLinkCopy()
  const { importCount = 0 } = plan

  const publish = () =>
    run(async () => {
      const wasPublished = token !== undefined
      const published = await WorkoutApi.sharePlan(plan.id)
      setToken(published.token)
      setConfirming(false)
      const isCopied = await copy(shareLink(published.token))
      if (wasPublished) toast.success('分享内容已更新')
      else toast.success(isCopied ? '已发布到公共空间，链接已复制' : '已发布到公共空间')
    }, '发布失败')
  const withdraw = () =>
    run(async () => {
      await WorkoutApi.unsharePlan(plan.id)
      setToken(undefined)
      toast.success('已下架，公共副本已删除')
    }, '下架失败')

  return (
    <div className="grid grid-cols-1 gap-4">
      <div className="rounded-control bg-fill px-3.5 py-3">
        <p className="truncate font-semibold">{plan.title}</p>
        <p className="text-xs text-muted-foreground tabular-nums">
          {token ? '已发布到公共空间' : '未发布'}
          {importCount > 0 && ` · 已被导入 ${importCount} 次`}
        </p>
      </div>
      {isConfirming && (
        <div className="grid gap-1.5 text-sm">
          <h3 className="font-semibold">确认发布到公共空间？</h3>
          <p className="text-pretty text-muted-foreground">
            会把当前课程内容（含动作与配图/视频）复制一份到公共空间。
            发布后你本地修改或删除该课程，都不影响已发布的内容；如需撤回，可随时「下架」。
          </p>
        </div>
      )}
      {!isConfirming && token && (
        <div className="flex gap-2">
          <Input
            readOnly
            aria-label="分享链接"
            value={shareLink(token)}
            onFocus={({ currentTarget }) => currentTarget.select()}
          />
          <Button variant="secondary" onClick={() => void copyAndTell(shareLink(token))}>
            <CopyIcon isCopied={!!copied} />
            复制
          </Button>
        </div>
      )}
      <div className="flex gap-3 *:flex-1" data-in-place={isConfirming || undefined}>
        {isConfirming ? (
          <>
            <Button variant="secondary" disabled={isBusy} onClick={() => setConfirming(false)}>
              取消
            </Button>
            <Button busy={isBusy} onClick={() => void publish()}>
              确认发布
            </Button>
          </>
        ) : (
          <>
            <Button variant="secondary" disabled={isBusy} onClick={onClose}>
              关闭
            </Button>
            {token ? (
              <>
                <Button variant="secondary" disabled={isBusy} onClick={() => void publish()}>
                  更新
                </Button>
                <Button variant="destructive" disabled={isBusy} onClick={() => void withdraw()}>
                  下架
                </Button>
              </>
            ) : (
              <Button onClick={() => setConfirming(true)}>发布到公共空间</Button>
            )}
          </>
        )}
      </div>
    </div>
  )
}
