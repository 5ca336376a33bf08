import { ProjectConversationApi, type TurnRequest } from '@/services/ProjectConversationApi'
import type { ProjectConversationDetail } from '@/services/projectTurns'
import { sendToThreadOnce } from '../../thread/sendToThreadOnce'
import { ThreadFeed } from '../../thread/ThreadFeed'

export const projectSession = (conversationId: string): string => `project:${conversationId}`

/** Loads one conversation of a project: its turns and its messages. */
export class ProjectFeed extends ThreadFeed<ProjectConversationDetail> {
  constructor(readonly id: string) {
    super({
      key: ['project-conversation', 'detail', { id }],
      schema: 1,
      read: async () => ProjectConversationApi.detail(id),
      sessionOf: () => projectSession(id),
      workOf: ({ turns }) => turns,
    })
  }

  /** Sends a message, which starts a turn. Returns true if that turn has to wait for the current one. */
  readonly say = async ({ prompt, attachments = [], ...rest }: TurnRequest): Promise<boolean> => {
    const content = prompt.trim()
    const answer = await sendToThreadOnce(this, { content, attachments, ...rest }, () =>
      ProjectConversationApi.appendTurn(this.id, { prompt: content, attachments, ...rest }),
    )
    await this.refresh()
    return answer?.delivery === 'queued'
  }
}
