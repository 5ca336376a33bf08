import { useSearch } from 'wouter/use-browser-location'
import { usePageActivity } from '@/core/activity/PageActivity'
import { useIsOnView } from '@/core/activity/useIsOnView'
import { appLogger } from '@/core/log/appLogger'
import { appRouter } from '@/core/navigation/appRouter'
import { chatMessageHref } from '@/core/navigation/chatLinks'
import { JottingsApi } from '@/services/JottingsApi'
import { toJottings } from './list/jotting'
import type { NotesManager } from './list/NotesManager'
import { withoutQuery } from './noteLinks'

/** The jotting to which a search hit or a notice leads, as in "/notes?messageId=…". */
export function useLinkedNote(manager: NotesManager) {
  const { visible } = usePageActivity()
  const isOnView = useIsOnView()
  const named = new URLSearchParams(useSearch()).get('messageId') ?? undefined
  return {
    messageId: visible ? named : undefined,
    onShown: () => withoutQuery('messageId'),
    /** Brings one from long ago into the list. A message of the chat opens there. */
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
