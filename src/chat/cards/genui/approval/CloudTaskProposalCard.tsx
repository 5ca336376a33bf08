import { CloudCog } from 'lucide-react'
import type { RemoteJobProposal } from '@/services/ProposalsApi'
import { CARD_RULE, CARD_STACK, CardHead } from '../../CardParts'
import { MessageCardShell } from '../../MessageCardShell'
import { textOf } from './operationKinds'
import { ProposalActions } from './ProposalActions'
import { ProposalExpiry } from './ProposalExpiry'

interface CloudTaskProposalCardProps {
  proposal: RemoteJobProposal
  busy: boolean
  error: string
  onConfirm: () => void
  onReject: () => void
}

/** Asks whether a cloud task may run, which costs credits. */
export function CloudTaskProposalCard({ proposal, busy, error, onConfirm, onReject }: CloudTaskProposalCardProps) {
  const { title, requirement, reason, balance, attachments } = proposal.operations[0]?.payload ?? {}
  const files = Array.isArray(attachments) ? attachments.length : 0
  return (
    <MessageCardShell inChat className={CARD_STACK}>
      <CardHead
        icon={<CloudCog size={20} className="shrink-0" aria-hidden />}
        title={textOf(title) || '这件事需要云任务来做'}
      />
      <p className="text-xs text-muted-foreground">内置能力做不到，需要跑一个云任务：在云端沙箱里执行，会消耗积分</p>
      {textOf(requirement) && <p className="whitespace-pre-wrap">{textOf(requirement)}</p>}
      {textOf(reason) && <p className="text-xs text-muted-foreground">内置做不到的原因：{textOf(reason)}</p>}
      {files > 0 && <p className="text-xs text-muted-foreground">已把 {files} 个参考文件一起带进任务</p>}
      <div className={CARD_RULE}>
        <p className="text-xs text-muted-foreground tabular-nums">
          按实际用量扣积分（最低 1 积分）
          {typeof balance === 'number' && ` · 当前余额 ${balance} 积分`}
        </p>
        <ProposalExpiry expiresAt={proposal.expiresAt} />
      </div>
      <ProposalActions
        rejectLabel="先不用"
        confirmLabel="同意，开始跑任务"
        busy={busy}
        disabled={busy}
        onReject={onReject}
        onConfirm={onConfirm}
      />
      {error && (
        <p role="alert" className="text-destructive">
          {error}
        </p>
      )}
    </MessageCardShell>
  )
}
