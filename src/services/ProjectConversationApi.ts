import { apiClient } from '@/core/http/apiClient'
import { buildRequestHeaders, getStoredToken, parseErrorResponse } from '@/core/http/httpCore'
import { pathSegment } from '@/core/http/pathSegment'
import { writeOnce } from '@/core/http/writeOnce'
import { creates, sets } from '@/core/http/writes'
import { getApiBaseUrl } from '@/core/platform/apiHost'
import { refreshAfter } from '@/localdata/queryCache/recordsChanged'
import type { JobQuestionAnswer } from './jobQuestions'
import {
  readConversation,
  readConversationDetail,
  readTurn,
  type ProjectConversation,
  type ProjectConversationDetail,
  type ProjectTurn,
} from './projectTurns'

/** A file that is sent with a request. */
export interface TurnAttachment {
  fileId: string
  type?: string
  name?: string | null
  mimeType?: string | null
}

export interface TurnRequest {
  prompt: string
  attachments?: readonly TurnAttachment[]
  /** The user's message is already in the conversation, so the server must not add it. */
  skipUserMessage?: boolean
  /** A repeated request with the same `clientId` starts no second turn. */
  clientId?: string
}

/** "queued": the request starts after the running turn. "steered": it was added to the running turn. */
export type TurnDelivery = 'sent' | 'queued' | 'steered'

interface TurnSent {
  conversation: ProjectConversation
  turn: ProjectTurn
  delivery: TurnDelivery
}

export interface WorkspaceEntry {
  /** Relative to the project's folder. */
  path: string
  type: 'dir' | 'file'
  size?: number
  mtime?: string
}

/** The files and subfolders that one folder of a project directly contains. */
export interface WorkspaceListing {
  /** "cache" is the last listing that the server got from the cloud PC. */
  source: 'live' | 'cache' | 'unavailable'
  entries: WorkspaceEntry[]
  fileCount: number
  dirCount: number
  totalBytes: number
  /** The folder has more entries than `entries`. */
  truncated: boolean
  syncedAt: string | null
  /** The cloud PC is on, and the server can reach it. */
  nodeOnline: boolean
  /** The cloud PC is being started. */
  waking: boolean
  /** True for older servers, which send the whole folder tree at once. */
  isComplete: boolean
}

interface SentListing extends Partial<WorkspaceListing> {
  manifest?: WorkspaceEntry[]
}

const conversationPath = (id: string): string => `/project-conversations/${pathSegment(id)}`
const projectPath = (id: string): string => `/projects/${pathSegment(id)}`
const WAIT_MS = 8_000
const WAIT_FOR_FILE_MS = 15_000

const bodyOf = ({ prompt, attachments = [], skipUserMessage, clientId }: TurnRequest) => ({
  prompt,
  clientId,
  ...(attachments.length && { attachments }),
  ...(skipUserMessage && { skipUserMessage }),
})

interface SentAnswer {
  conversation?: unknown
  turn?: unknown
  delivery?: unknown
}

const changed = <T>(write: Promise<T>): Promise<T> => refreshAfter(write, 'project-conversation')

async function send(path: string, body: object): Promise<TurnSent> {
  const { conversation, turn, delivery } = await changed(creates.post<SentAnswer>(path, body))
  return {
    conversation: readConversation(conversation),
    turn: readTurn(turn),
    delivery: delivery === 'queued' || delivery === 'steered' ? delivery : 'sent',
  }
}

const numberOf = (value: unknown): number => (typeof value === 'number' && Number.isFinite(value) ? value : 0)

/** The conversations of a project with their turns, and the files in the project's folder. */
export const ProjectConversationApi = {
  async list(projectId: string): Promise<ProjectConversation[]> {
    const { conversations } = await apiClient.get<{ conversations?: unknown }>(
      `${projectPath(projectId)}/conversations`,
    )
    return Array.isArray(conversations) ? conversations.map(readConversation) : []
  },
  create: async (projectId: string, { title = '', ...request }: TurnRequest & { title?: string }) =>
    send(`${projectPath(projectId)}/conversations`, {
      ...bodyOf(request),
      ...(title.trim() && { title: title.trim() }),
    }),
  detail: async (id: string): Promise<ProjectConversationDetail> =>
    readConversationDetail(await apiClient.get(conversationPath(id))),
  appendTurn: async (id: string, request: TurnRequest) => send(`${conversationPath(id)}/turns`, bodyOf(request)),
  /** Adds a text to the running turn. A repeated request with the same `clientId` adds nothing more. */
  steer: async (id: string, text: { content: string; clientId: string; skipUserMessage?: boolean }) =>
    (await send(`${conversationPath(id)}/steerings`, text)).delivery,
  async cancelTurn(turnId: string): Promise<void> {
    await changed(sets.post(`/project-turns/${pathSegment(turnId)}/cancel`))
  },
  /** If the response is lost, the conversation is read to find out whether the question is still open. */
  async answerQuestion(
    { id, conversationId }: Pick<ProjectTurn, 'id' | 'conversationId'>,
    requestId: string,
    answers: readonly JobQuestionAnswer[],
  ): Promise<void> {
    await writeOnce(
      () => changed(apiClient.post(`/project-turns/${pathSegment(id)}/question-reply`, { requestId, answers })),
      async () => {
        const { pendingQuestion, turns } = await ProjectConversationApi.detail(conversationId)
        const isStopped = turns.some((turn) => turn.id === id && turn.status === 'canceled')
        return pendingQuestion?.requestId !== requestId && !isStopped
      },
    )
  },

  /** `wake` starts the cloud PC if it is off. */
  async listFolder(projectId: string, { path = '', wake = false } = {}): Promise<WorkspaceListing> {
    const answer = await apiClient.get<SentListing>(`${projectPath(projectId)}/workspace/live`, {
      path,
      waitMs: WAIT_MS,
      ...(wake && { wake: 1 }),
    })
    const { source = 'unavailable', entries, manifest = [], syncedAt = null } = answer
    return {
      source,
      entries: entries ?? manifest,
      fileCount: numberOf(answer.fileCount),
      dirCount: numberOf(answer.dirCount),
      totalBytes: numberOf(answer.totalBytes),
      truncated: answer.truncated === true,
      syncedAt,
      nodeOnline: answer.nodeOnline === true,
      waking: answer.waking === true,
      isComplete: !entries,
    }
  },
  /** Has no timeout, because a large file comes slowly from the cloud PC. */
  async readFile(projectId: string, path: string): Promise<Blob> {
    const query = new URLSearchParams({ path, waitMs: String(WAIT_FOR_FILE_MS) })
    const answer = await fetch(`${getApiBaseUrl()}${projectPath(projectId)}/workspace/live/file?${query}`, {
      headers: buildRequestHeaders({ token: getStoredToken(), includeJsonContentType: false }),
    })
    if (!answer.ok) throw await parseErrorResponse(answer)
    return answer.blob()
  },
}
