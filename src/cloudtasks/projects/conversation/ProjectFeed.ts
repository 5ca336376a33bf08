import { ProjectConversationApi } from '@/services/ProjectConversationApi'
import type { ProjectConversationDetail } from '@/services/projectTurns'
import { ThreadFeed } from '../../thread/ThreadFeed'

export const projectSession = (conversationId: string): string => `project:${conversationId}`

/** One conversation of a project: its turns and what was said. */
export class ProjectFeed extends ThreadFeed<ProjectConversationDetail> {
  constructor(id: string) {
    super({
      key: ['project-conversation', 'detail', { id }],
      schema: 1,
      read: async () => ProjectConversationApi.detail(id),
      sessionOf: () => projectSession(id),
    })
  }
}
