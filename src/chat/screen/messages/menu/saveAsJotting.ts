import { toast } from 'sonner'
import { textOfMessage } from '@/chat/engine/summaries/messageTexts'
import type { ChatMessage } from '@/chat/engine/types'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { appRouter } from '@/core/navigation/appRouter'
import { isLocalId } from '@/core/storage/localIds'
import { JottingsApi } from '@/services/JottingsApi'
import { useOnboardingStore } from '@/shell/launch/onboardingStore'

const JOTTING = 'daily_note'

/** The text of a message that can be saved as a jotting; empty if there is none, or if it is a jotting already. */
export function jottingWords(message: ChatMessage & { source?: string }): string {
  const { role, type, source, sending, error, privacyLocked } = message
  if (role !== 'user' || sending || error || source === JOTTING) return ''
  return type === 'text' || (type === 'voice' && !privacyLocked) ? textOfMessage(message).trim() : ''
}

/** Ids of the messages that are being saved, so that a second press creates no second jotting. */
const saving = new Set<string>()

export async function saveAsJotting(message: ChatMessage): Promise<void> {
  const { id } = message
  if (saving.has(id)) return
  saving.add(id)
  const { ownerId, markFirstNoteSaved } = useOnboardingStore.getState()
  try {
    const jotting = await JottingsApi.createText({ content: jottingWords(message) })
    if (ownerId) markFirstNoteSaved(ownerId)
    toast.success(isLocalId(jotting.id) ? '随记已保存到本机，联网后同步' : '已保存到随记', {
      duration: 6_000,
      closeButton: false,
      action: {
        label: '打开原文',
        onClick: () => appRouter.push(`/notes/stream?messageId=${encodeURIComponent(jotting.id)}`),
      },
    })
  } catch (failure) {
    appLogger.error('[Chat] 存为随记失败', { messageId: id, error: failureText(failure) })
    toast.error('随记保存失败，请重试')
  } finally {
    saving.delete(id)
  }
}
