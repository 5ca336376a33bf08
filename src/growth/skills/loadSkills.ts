import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { waitAtMost } from '@/core/link/waitAtMost'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { readQueryCache, writeQueryCache } from '@/localdata/queryCache/queryCacheStore'
import { SkillsApi, type SkillList } from '@/services/SkillsApi'
import { useSkillsStore, type UpdateSkills } from './useSkillsStore'

/** How long a page waits for the server before it is shown without checking its lock. */
const PATIENCE_MS = 5_000

const QUERY_KEY = ['skills', 'list'] as const

/** Reports the cached skills first, then those from the server. */
export async function loadSkills(update: UpdateSkills): Promise<void> {
  try {
    const copy = await readQueryCache<SkillList>(QUERY_KEY)
    if (copy && !useSkillsStore.getState().loaded) update({ ...copy.payload, loaded: true })
  } catch (failure) {
    appLogger.debug('[Skill] 读取技能缓存失败（忽略）', { error: failureText(failure) })
  }
  if (!networkStatusMonitor.canRequest()) {
    update({ failed: true })
    return
  }
  const asked = SkillsApi.list()
  if (!(await waitAtMost(PATIENCE_MS, asked))) update({ failed: true })
  const { currentGrowth, starCoins, skills } = await asked
  const list: SkillList = { currentGrowth, starCoins, skills }
  if (update({ ...list, loaded: true, failed: false })) void writeQueryCache(QUERY_KEY, list)
}
