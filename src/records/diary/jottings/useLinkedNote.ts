import { useSearch } from 'wouter/use-browser-location'
import { usePageActivity } from '@/core/activity/PageActivity'
import { useIsOnView } from '@/core/activity/useIsOnView'
import { appLogger } from '@/core/log/appLogger'
import { appRouter } from '@/core/navigation/appRouter'
import { chatMessageHref } from '@/core/navigation/chatLinks'
import { JottingsApi } from '@/services/JottingsApi'
import { toJottings } from './list/jotting'
import type { NotesManager } from './list/NotesManager'
import { removeQueryParams } from './noteLinks'

/** The jotting that a search result or a notification links to with "/notes?messageId=…". */
export function useLinkedNote(manager: NotesManager) {
  const { visible } = usePageActivity()
  const isOnView = useIsOnView()
  const named = new URLSearchParams(useSearch()).get('messageId') ?? undefined
  return {
    messageId: visible ? named : undefined,
    onShown: () => removeQueryParams('messageId'),
    /** Loads an old jotting into the list. If the id belongs to a message of the chat, the chat opens instead. */
    find: async (id: string): Promise<boolean> => {
      const message = await JottingsApi.getNotesLinkTarget(id)
      if (!message) return false
      const [jotting] = toJottings([message])
      if (jotting) manager.showFound(jotting)
      else if (isOnView.current) {
        appLogger.info('[Notes] 非随记消息，跳转聊天页')
        appRouter.replace(chatMessageHref(id))
      }
      return jotting !== undefined
    },
  }
}
