import { CircleStar, Plus } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { createFormSaver } from '@/services/createFormSaver'
import { SystemApi, type RewardItem, type RewardItemInput } from '@/services/SystemApi'
import { useBusy } from '@/ui/form/useBusy'
import { CachedContentNotice, OfflineEmptyState } from '@/ui/overlays/offlineNotices'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { ListGroup } from '@/ui/page/ListGroup'
import { SystemFrame, SystemLoading } from '../template/SystemFrame'
import { useSystemProfile } from '../template/useSystemProfile'
import { RedeemConfirmDialog } from './RedeemConfirmDialog'
import { RewardItemDialog } from './RewardItemDialog'
import { AchievedRewardList, ActiveRewardList, RedemptionRecords } from './rewardLists'
import { editReward, isActive, redeemReward, useRewardPool } from './useRewardPool'

const SUGGESTIONS: readonly RewardItemInput[] = [
  { icon: '🧋', title: '喝一杯奶茶', cost: 100, repeatable: true },
  { icon: '🍿', title: '看一场电影', cost: 300 },
  { icon: '📖', title: '买一本喜欢的书', cost: 400 },
  { icon: '😴', title: '睡到自然醒', cost: 150, repeatable: true },
]

const NEEDS_CONNECTION = '该操作需要联网，请联网后重试'

const newReward = () =>
  createFormSaver<RewardItemInput, RewardItem>({
    create: SystemApi.createRewardItem,
    update: SystemApi.updateRewardItem,
  })

export function RewardPoolPage() {
  const { profile, template } = useSystemProfile()
  const { data: pool, isInitialLoading, refresh, write } = useRewardPool()
  const isOnline = useOnlineStatus()
  const [edited, setEdited] = useState<RewardItem | 'new'>()
  const [redeemed, setRedeemed] = useState<RewardItem>()
  /**
   * Saves the open form. Each form gets a new function, which remembers the reward that it has created: a retry changes
   * this reward instead of creating a second one.
   */
  const [send, setSend] = useState(newReward)
  const { isBusy, run } = useBusy()
  const currency = template.currencyName
  // If the balance is unknown because the user is offline, no reward is shown as too expensive.
  const balance = profile?.starCoins ?? (isOnline ? 0 : Number.MAX_SAFE_INTEGER)

  const whenOnline = (action: () => unknown) => {
    if (isOnline) action()
    else toast.error(NEEDS_CONNECTION)
  }
  const writeOnline = (send: () => Promise<unknown>) =>
    isOnline ? write(send()) : Promise.reject(new Error(NEEDS_CONNECTION))
  const add = (input: RewardItemInput) =>
    run(async () => {
      await write(SystemApi.createRewardItem(input))
      toast.success('奖励已加入')
      // The buttons stay disabled until the list is reloaded, so that a second click doesn't add the suggestion again.
      await refresh()
    }, '添加失败，请稍后重试')
  const save = async (input: RewardItemInput) => {
    await writeOnline(() => send(input))
    toast.success(edited === 'new' ? '奖励已加入' : '已保存')
  }
  const remove = async ({ id }: RewardItem) => {
    await writeOnline(() => SystemApi.deleteRewardItem(id))
    toast.success('已删除')
  }
  const redeem = async (item: RewardItem) => {
    const work = async () => {
      await write(redeemReward(item))
      toast.success(`兑换成功，去享受「${item.title}」吧`)
    }
    if (await run(work, '兑换失败，请稍后重试')) setRedeemed(undefined)
  }
  const actions = (
    <>
      <span className="flex items-center gap-1.5 rounded-full bg-fill px-2.5 py-1 text-xs whitespace-nowrap tabular-nums">
        <CircleStar className="size-4 text-primary" aria-hidden />
        {profile?.starCoins ?? '—'} {currency}
      </span>
      <HeaderIconButton
        ariaLabel="添加奖励"
        title={isOnline ? '添加奖励' : '该操作需要联网'}
        disabled={!isOnline}
        onClick={() => {
          setSend(newReward)
          setEdited('new')
        }}
      >
        <Plus />
      </HeaderIconButton>
    </>
  )
  const achieved = pool?.items.filter((item) => !isActive(item)) ?? []
  const active = pool?.items.filter(isActive) ?? []
  const edit = (item: RewardItem) =>
    whenOnline(() => {
      setSend(() => editReward(item))
      setEdited(item)
    })
  return (
    <SystemFrame
      titleLayout="start"
      template={template}
      title="奖励池"
      subtitle={`给自己设定奖励，用${currency}兑换`}
      actions={actions}
    >
      {!isOnline && pool && <CachedContentNotice />}
      {isInitialLoading && <SystemLoading label="加载中…" />}
      {!pool && !isInitialLoading && (
        <OfflineEmptyState
          className="my-auto"
          title={isOnline ? '奖励池加载失败' : '暂无离线内容'}
          description={isOnline ? '网络不稳定，请稍后重试' : '联网后打开过此页，断网也能查看奖励'}
          onRetry={isOnline ? () => void refresh({ force: true }) : undefined}
        />
      )}
      {pool?.items.length === 0 && !isOnline && (
        <p className="m-auto text-sm text-muted-foreground">离线状态下暂无已缓存的奖励</p>
      )}
      {pool?.items.length === 0 && isOnline && (
        <ListGroup heading="还没有奖励，先给自己定几个小愿望吧">
          {SUGGESTIONS.map((suggestion) => (
            <button
              key={suggestion.title}
              type="button"
              disabled={isBusy}
              onClick={() => void add(suggestion)}
              className="flex min-h-row w-full items-center gap-3 px-4 py-2.5 text-left text-sm not-first:border-t hover:bg-fill"
            >
              <span className="text-2xl" aria-hidden>
                {suggestion.icon}
              </span>
              <span className="min-w-0 grow truncate">{suggestion.title}</span>
              <span className="shrink-0 text-muted-foreground tabular-nums">
                {suggestion.cost} {currency}
              </span>
              <Plus className="size-4 shrink-0 text-muted-foreground" aria-hidden />
            </button>
          ))}
        </ListGroup>
      )}
      {active.length > 0 && (
        <ActiveRewardList
          items={active}
          balance={balance}
          currency={currency}
          onEdit={edit}
          onRedeem={(item) => whenOnline(() => setRedeemed(item))}
        />
      )}
      {achieved.length > 0 && <AchievedRewardList items={achieved} onEdit={edit} />}
      {!!pool?.redemptions.length && <RedemptionRecords redemptions={pool.redemptions} />}

      {edited && (
        <RewardItemDialog
          initial={edited === 'new' ? null : edited}
          template={template}
          onSave={save}
          onDelete={remove}
          onClose={() => setEdited(undefined)}
        />
      )}
      {redeemed && (
        <RedeemConfirmDialog
          item={redeemed}
          balance={balance}
          template={template}
          busy={isBusy}
          onConfirm={() => whenOnline(() => redeem(redeemed))}
          onClose={() => !isBusy && setRedeemed(undefined)}
        />
      )}
    </SystemFrame>
  )
}
