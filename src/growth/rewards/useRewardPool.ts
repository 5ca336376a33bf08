import { recordsChanged } from '@/localdata/queryCache/recordsChanged'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { changesToSend } from '@/services/changedFields'
import { SystemApi, type RewardItem, type RewardItemInput } from '@/services/SystemApi'

async function readPool() {
  const [items, redemptions] = await Promise.all([SystemApi.listRewardPool(), SystemApi.listRedemptions()])
  return { items, redemptions }
}

/** The rewards that the user has defined, and those already redeemed. */
export function useRewardPool() {
  const pool = useLocalFirstQuery({ key: ['system', 'rewards'], schema: 1, fetcher: readPool })
  /** Reloads the data if `work` fails, because the reason may be a change on another device. */
  const write = (work: Promise<unknown>) =>
    work.catch((failure: unknown) => {
      recordsChanged('system')
      throw failure
    })
  return { ...pool, write }
}

/**
 * The server expects all fields of a reward. So the latest ones are loaded first, and only the user's changes are
 * applied to them.
 */
export function editReward(item: RewardItem) {
  const changesOf = changesToSend<RewardItemInput>(item)
  return async (input: RewardItemInput): Promise<RewardItem> => {
    const changes = changesOf(input)
    const now = (await SystemApi.listRewardPool()).find(({ id }) => id === item.id) ?? item
    const { title, icon, description, imageFileId, cost, repeatable } = now
    const known = { title, icon, description, imageFileId, cost, repeatable }
    return SystemApi.updateRewardItem(item.id, { ...known, ...changes })
  }
}

/**
 * Redeems a reward. If the response is lost, the rewards are loaded to see whether it was redeemed. Sending the request
 * again could cost the user coins twice.
 */
export const redeemReward = ({ id, redeemedCount }: RewardItem): Promise<unknown> =>
  SystemApi.redeemReward(id, async () =>
    (await SystemApi.listRewardPool()).some((item) => item.id === id && item.redeemedCount > redeemedCount),
  )

export const isActive = ({ status }: RewardItem): boolean => status === 'active'

/** The text and badge of the entry "奖励池". */
export function describePool(items: readonly RewardItem[] | undefined, balance: number, currency: string) {
  const costs = items?.filter(isActive).map(({ cost }) => cost) ?? []
  const redeemable = costs.filter((cost) => cost <= balance).length
  const text = () => {
    if (!items) return '设定奖励，用星币兑换'
    if (!costs.length) return '还没有奖励，去添加你的第一个愿望'
    if (redeemable) return `${redeemable} 个奖励可以兑换了`
    return `再攒 ${Math.min(...costs) - balance} ${currency}即可解锁奖励`
  }
  return { redeemable, text: text() }
}
