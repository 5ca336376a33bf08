/** Titles, states and summaries of a project's conversations. A turn is one request of the user and its result. */
import type { ProjectConversation, ProjectTurn, ProjectTurnStatus, TurnActivity } from '@/services/projectTurns'

type Status = ProjectTurnStatus | null | undefined

export const isTurnActive = (status: Status): boolean => status === 'queued' || status === 'running'
export const isTurnFinished = (status: Status): boolean => !!status && !isTurnActive(status)

export const isConversationActive = ({ latestTurn, status }: ProjectConversation): boolean =>
  latestTurn ? isTurnActive(latestTurn.status) : status === 'queued' || status === 'running'

export function getConversationStatus({ latestTurn, status }: ProjectConversation): ProjectTurnStatus {
  if (latestTurn) return latestTurn.status
  return status === 'error' ? 'failed' : status === 'idle' ? 'done' : status
}

export const getConversationActivityAt = ({ latestTurnAt, latestTurn }: ProjectConversation): string =>
  latestTurnAt || latestTurn?.createdAt || ''

/** The running turn, otherwise the first queued one, otherwise the last one. */
export function pickCurrentTurn(turns: readonly ProjectTurn[] = []): ProjectTurn | null {
  const ordered = [...turns].sort((a, b) => a.round - b.round)
  return (
    ordered.find(({ status }) => status === 'running') ??
    ordered.find(({ status }) => status === 'queued') ??
    ordered.at(-1) ??
    null
  )
}

export const conversationTitle = (
  title: string | undefined,
  latest: ProjectTurn | null | undefined,
  otherwise = '项目会话',
): string => title?.trim() || latest?.promptPreview.trim() || otherwise

export function describeActivityPhase(activity: TurnActivity | null | undefined): string {
  if (activity?.phase === 'thinking') return '思考中'
  return activity?.phase === 'tool' ? `正在执行 ${activity.tool ?? ''}`.trim() : '执行中'
}

export const describeTurnStep = ({ currentStep, status }: ProjectTurn): string =>
  currentStep || (status === 'queued' ? '已排队，等待云电脑执行' : '正在执行')

const SUMMARY_LENGTH = 120
const ENDS: Readonly<Partial<Record<ProjectTurnStatus, string>>> = {
  failed: '本轮执行失败',
  canceled: '本轮已取消',
  done: '本轮已完成',
}

/** The result of the latest turn, in a few lines. */
export function summarizeConversation({ latestTurn, status }: ProjectConversation): string {
  if (!latestTurn) return status === 'error' ? '最近一轮执行失败' : '还没有轮次'
  const text = (latestTurn.status === 'failed' && latestTurn.error) || latestTurn.resultText
  if (text) return text.length > SUMMARY_LENGTH ? `${text.slice(0, SUMMARY_LENGTH)}…` : text
  return ENDS[latestTurn.status] ?? describeTurnStep(latestTurn)
}
