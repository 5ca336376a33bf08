import type { OperationResult, RemoteJobProposal } from '@/services/ProposalsApi'
import { PROPOSE_CLOUD_TASK } from '../operationKinds'

interface Outcome {
  proposal?: RemoteJobProposal
  isExpired: boolean
  isAwaitingMedia: boolean
  isStalled: boolean
}

const PROPOSAL_STATUS_TEXT: Record<RemoteJobProposal['status'], string> = {
  pending: '',
  confirmed: '此提案已处理',
  rejected: '已拒绝操作',
  expired: '提案已过期，请重新发起',
}

/** The status of a proposal in one line. */
export function describeOutcome({ proposal, isExpired, isAwaitingMedia, isStalled }: Outcome): string {
  if (!proposal) return '正在读取操作提案…'
  const { jobId, operations, results } = proposal
  const status = proposal.status === 'pending' && isExpired ? 'expired' : proposal.status
  const has = (type: string, fits: (result: OperationResult) => unknown) =>
    results?.some((result) => result.ok && result.type === type && fits(result))
  if (has('generate_video', ({ taskId }) => taskId))
    return jobId.startsWith('assistant:voice:')
      ? '视频任务已提交，完成后可在助理主会话查看'
      : '视频任务已提交，完成后会发到本会话'
  if (has(PROPOSE_CLOUD_TASK, ({ taskId }) => taskId)) return '云任务已开始，进度见下方卡片'
  if (isAwaitingMedia) return isStalled ? '费用已确认，结果暂未返回' : '费用已确认，正在执行…'
  if (!isExpired && has('request_app_project_file_access', ({ delivery }) => !delivery))
    return '已授权读取，请在本会话继续让助理读取文件'
  if (status === 'rejected' && operations.every(({ type }) => type === PROPOSE_CLOUD_TASK))
    return '已取消，这次不跑云任务'
  return PROPOSAL_STATUS_TEXT[status] ?? ''
}
