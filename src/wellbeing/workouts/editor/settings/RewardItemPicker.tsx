import { Gift, X } from 'lucide-react'
import { useState } from 'react'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { SystemApi } from '@/services/SystemApi'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '@/ui/overlays/Dialog'
import { LoadFailed } from '@/ui/page/LoadFailed'
import { Spinner } from '@/ui/page/Spinner'
import { PICK_BUTTON } from './pickButton'

interface RewardItemPickerProps {
  chosenId: string | null
  onChoose: (id: string | null) => void
}

/** Chooses a reward that is unlocked by completing the course, from the rewards that the user has defined. */
export function RewardItemPicker({ chosenId, onChoose }: RewardItemPickerProps) {
  const [isOpen, setOpen] = useState(false)
  const {
    data: items,
    isInitialLoading,
    isRefreshing,
    refresh,
  } = useLocalFirstQuery({
    key: ['system', 'reward-items'],
    schema: 1,
    fetcher: () => SystemApi.listRewardPool(),
  })
  const chosen = items?.find(({ id }) => id === chosenId)
  return (
    <>
      {chosenId ? (
        <div className="flex items-center gap-3 rounded-control bg-fill px-3 py-2.5">
          <span className="text-xl">{chosen?.icon || '🎁'}</span>
          <p className="min-w-0 grow">
            <span className="block truncate">{chosen?.title ?? '已选奖励'}</span>
            <span className="block text-xs text-muted-foreground">完成全部动作且实际时长 ≥ 计划的 90% 后自动解锁</span>
          </p>
          <Button variant="ghost" size="icon-sm" aria-label="清除奖励" onClick={() => onChoose(null)}>
            <X size={16} aria-hidden />
          </Button>
        </div>
      ) : (
        <button type="button" onClick={() => setOpen(true)} className={PICK_BUTTON}>
          <Gift size={16} aria-hidden />
          从奖励池选择奖励
        </button>
      )}
      <Dialog open={isOpen} onOpenChange={setOpen}>
        <DialogContent>
          <DialogHeader>
            <DialogTitle>选择完成奖励</DialogTitle>
            <DialogDescription>完成课程（全部动作 + 实际时长 ≥ 计划的 90%）后免费解锁，不消耗星币。</DialogDescription>
          </DialogHeader>
          {!items &&
            (isInitialLoading || isRefreshing ? (
              <Spinner className="mx-auto my-6" />
            ) : (
              <LoadFailed onRetry={() => void refresh()} />
            ))}
          {items?.length === 0 && (
            <p className="py-6 text-center text-sm text-muted-foreground">
              奖励池还是空的，先去「系统 → 奖励池」添加一个奖励吧
            </p>
          )}
          <div className="-mx-2 grid grid-cols-1">
            {items?.map(({ id, icon, title, status, cost, repeatable }) => (
              <button
                key={id}
                type="button"
                aria-pressed={id === chosenId}
                onClick={() => {
                  onChoose(id)
                  setOpen(false)
                }}
                className={cn(
                  'ui-control flex min-h-row items-center gap-3 rounded-control px-2 py-2 text-left',
                  id === chosenId ? 'bg-primary-soft' : 'hover:bg-fill',
                )}
              >
                <span className="text-xl">{icon}</span>
                <span className="min-w-0">
                  <span className="block truncate">{title}</span>
                  <span className="block text-xs text-muted-foreground tabular-nums">
                    {status === 'redeemed' ? '已达成' : `${cost} 星币`}
                    {repeatable && ' · 可重复获得'}
                  </span>
                </span>
              </button>
            ))}
          </div>
        </DialogContent>
      </Dialog>
    </>
  )
}
