import { useUncachedRequest } from '@/core/activity/useUncachedRequest'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { messageOf } from '@/core/text/messageOf'
import { UserSkillsApi } from '@/services/UserSkillsApi'

/** Loads the full text of a skill for its form. It is loaded only once: a new text could replace what the user types. */
export function useSkillText(id: string) {
  const { data, failure, hasFailed, retry } = useUncachedRequest({
    key: id,
    ask: () => UserSkillsApi.preview(id),
    onFailure: (reason) => appLogger.error('[SkillPacks] 加载技能正文失败', { id, error: failureText(reason) }),
  })
  return {
    content: data && (data.content ?? ''),
    fault: hasFailed ? messageOf(failure, '加载技能正文失败') : undefined,
    retry,
  }
}
