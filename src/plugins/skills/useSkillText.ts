import { useUncachedRequest } from '@/core/activity/useUncachedRequest'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { messageOf } from '@/core/text/messageOf'
import { UserSkillsApi } from '@/services/UserSkillsApi'

/** Loads the full text of one of the user's skills. Without an id nothing is requested. */
export function useSkillText(id: string | undefined, failed: string) {
  const { data, failure, hasFailed, retry } = useUncachedRequest({
    key: id,
    ask: () => UserSkillsApi.preview(id!),
    onFailure: (reason) => appLogger.error('[SkillPacks] 加载技能正文失败', { id, error: failureText(reason) }),
  })
  return { content: data && (data.content ?? ''), fault: hasFailed ? messageOf(failure, failed) : undefined, retry }
}
