import { useState } from 'react'
import { toast } from 'sonner'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { WorkoutApi, type WorkoutShareEntry } from '@/services/WorkoutApi'
import { Button } from '@/ui/form/Button'
import { CopyIcon } from '@/ui/form/CopyIcon'
import { useBusy } from '@/ui/form/useBusy'
import { VelmorineWorkout } from '@/ui/icons/brandIcons'
import { ListStates } from '@/ui/lists/ListStates'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { EmptyState } from '@/ui/page/EmptyState'
import { CourseCover } from '../CourseCover'
import { KindTag } from '../KindTag'
import { shareLink } from './shareLink'
import { useShareLinkCopy } from './useShareLinkCopy'

/** All courses that the user has published. */
export const MySharesDialog = ({ open, onClose }: { open: boolean; onClose: () => void }) => (
  <BottomSheet
    open={open}
    onClose={onClose}
    title="我的分享"
    subtitle="已发布到公共空间的课程。本地修改/删除不影响这些副本。"
    footer={
      <Button variant="secondary" className="flex-1" onClick={onClose}>
        关闭
      </Button>
    }
  >
    <MyShares />
  </BottomSheet>
)

function MyShares() {
  const query = useLocalFirstQuery({
    key: ['workout', 'shares'],
    schema: 1,
    fetcher: WorkoutApi.getMyShares,
  })
  const [askedId, setAskedId] = useState<string>()
  const { copied, copyAndTell } = useShareLinkCopy()
  const { isBusy, run } = useBusy()
  const withdraw = (id: string) =>
    run(async () => {
      await WorkoutApi.removeShare(id)
      setAskedId(undefined)
      toast.success('已下架，公共副本已删除')
    }, '下架失败')
  return (
    <ListStates query={query} failed="加载失败" empty={<EmptyState icon={VelmorineWorkout} title="还没有发布过课程" />}>
      {(shares) => (
        <ul>
          {shares.map((share) => (
            <MyShareRow
              key={share.id}
              share={share}
              isCopied={copied === shareLink(share.token)}
              isConfirming={askedId === share.id}
              isBusy={isBusy}
              onCopy={() => void copyAndTell(shareLink(share.token))}
              onAsk={setAskedId}
              onWithdraw={() => void withdraw(share.id)}
            />
          ))}
        </ul>
      )}
    </ListStates>
  )
}

interface MyShareRowProps {
  share: WorkoutShareEntry
  isCopied: boolean
  /** Whether the user still has to confirm that the course should no longer be shared. */
  isConfirming: boolean
  isBusy: boolean
  onCopy: () => void
  onAsk: (id: string | undefined) => void
  onWithdraw: () => void
}

const MyShareRow = ({ share, isCopied, isConfirming, isBusy, onCopy, onAsk, onWithdraw }: MyShareRowProps) => (
  <li className="grid grid-cols-1 gap-3 border-t border-border py-3 first:border-0">
    <div className="flex items-center gap-3">
      <CourseCover url={share.coverUrl} className="size-12" />
      <div className="min-w-0">
        <h3 className="flex items-center gap-2">
          <span className="truncate font-semibold">{share.title}</span>
          {share.subtitle && <KindTag>{share.subtitle}</KindTag>}
        </h3>
        <p className="text-xs text-muted-foreground tabular-nums">已被导入 {share.importCount} 次</p>
      </div>
    </div>
    <div className="flex gap-2 *:flex-1" data-in-place={isConfirming || undefined}>
      {isConfirming ? (
        <>
          <Button variant="secondary" size="sm" disabled={isBusy} onClick={() => onAsk(undefined)}>
            取消
          </Button>
          <Button variant="destructive" size="sm" busy={isBusy} onClick={onWithdraw}>
            确认下架
          </Button>
        </>
      ) : (
        <>
          <Button variant="secondary" size="sm" onClick={onCopy}>
            <CopyIcon isCopied={isCopied} />
            复制链接
          </Button>
          <Button variant="secondary" size="sm" disabled={isBusy} onClick={() => onAsk(share.id)}>
            下架
          </Button>
        </>
      )}
    </div>
  </li>
)
