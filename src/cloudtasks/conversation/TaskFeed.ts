import { jobThreadKey, RemoteJobsApi, type RemoteJobThread } from '@/services/RemoteJobsApi'
import { ThreadFeed } from '../thread/ThreadFeed'

export const taskSession = (rootId: string): string => `task:${rootId}`

/**
 * Loads one cloud task and its messages, and keeps them up to date. A task works in rounds, and each round is a
 * `RemoteJob`. If the server gets a message during a round, it passes the message on to that round. Otherwise the
 * message starts the next round.
 */
export class TaskFeed extends ThreadFeed<RemoteJobThread> {
  constructor(jobId: string) {
    super({
      key: jobThreadKey(jobId),
      schema: 3,
      read: async () => RemoteJobsApi.getThread(jobId),
      sessionOf: ({ root }) => taskSession(root.id),
      workOf: ({ jobs = [], steerings = [] }) => [
        ...jobs,
        ...steerings.map(({ id, sourceMessageId }) => ({ id, source: { messageId: sourceMessageId } })),
      ],
    })
  }
}
