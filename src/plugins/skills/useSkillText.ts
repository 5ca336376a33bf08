import { useEffect, useState } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { messageOf } from '@/core/text/messageOf'
import { UserSkillsApi } from '@/services/UserSkillsApi'

/** The whole text of one of the user's skills; without an id there is none to ask for. */
export function useSkillText(id: string | undefined, failed: string) {
  const [answer, setAnswer] = useState<{ content?: string; fault?: string }>({})
  const [attempt, setAttempt] = useState(0)
  useEffect(() => {
    if (!id) return
    let isWanted = true
    UserSkillsApi.preview(id).then(
      ({ content = '' }) => isWanted && setAnswer({ content }),
      (failure: unknown) => {
        appLogger.error('[SkillPacks] 加载技能正文失败', { id, error: failureText(failure) })
        if (isWanted) setAnswer({ fault: messageOf(failure, failed) })
      },
    )
    return () => {
      isWanted = false
    }
  }, [id, attempt, failed])
  const retry = () => {
    setAnswer({})
    setAttempt(attempt + 1)
  }
  return { ...answer, retry }
}
