import { useState } from 'react'
import type { ProposalOperation, RemoteJobProposal } from '@/services/ProposalsApi'
import { cn } from '@/ui/cn'
import { VelmorineTaskPermission, VelmorineTodo } from '@/ui/icons/brandIcons'
import { CARD_RULE, CARD_STACK, CardHead } from '../../CardParts'
import { IconTile } from '../../content/IconTile'
import { MessageCardShell } from '../../MessageCardShell'
import { CloudTaskProposalCard } from './CloudTaskProposalCard'
import { isCloudTaskProposal, isDocumentReadGrant, isTodoCreation } from './operationKinds'
import { PhotoDeletionReviewDialog } from './PhotoDeletionReviewDialog'
import { ProposalActions } from './ProposalActions'
import { ProposalExpiry } from './ProposalExpiry'
import { ProposedOperation } from './ProposedOperation'

interface RemoteJobProposalCardProps {
  items: readonly RemoteJobProposal[]
  /** The id of the proposal whose decision is being sent. */
  busyId?: string | null
  error?: string | null
  onConfirm: (id: string) => void
  onReject: (id: string) => void
}

/** Shows what the proposed operations will do, with buttons to confirm or reject them. */
export function RemoteJobProposalCard({
  items,
  busyId = null,
  error = null,
  onConfirm,
  onReject,
}: RemoteJobProposalCardProps) {
  const [reviewedId, setReviewedId] = useState<string | null>(null)
  if (!items.length) return null
  if (items.every(isCloudTaskProposal))
    return (
      <div className="flex flex-col gap-2.5">
        {items.map((proposal) => (
          <CloudTaskProposalCard
            key={proposal.id}
            proposal={proposal}
            busy={busyId === proposal.id}
            error={error ?? ''}
            onConfirm={() => onConfirm(proposal.id)}
            onReject={() => onReject(proposal.id)}
          />
        ))}
      </div>
    )

  const operations = items.flatMap((proposal) => proposal.operations)
  const { heading, hint } = introduce(operations)
  const Icon = operations.every(isTodoCreation) ? VelmorineTodo : VelmorineTaskPermission
  const reviewed = items.find(({ id, requiresPassword }) => id === reviewedId && requiresPassword)
  return (
    <MessageCardShell inChat className={CARD_STACK}>
      <CardHead icon={<IconTile icon={Icon} />} title={heading} line={hint} />
      {items.map((proposal) => (
        <section key={proposal.id} className={cn(CARD_STACK, CARD_RULE)}>
          {proposal.operations.map((operation, at) => (
            <ProposedOperation key={at} operation={operation} />
          ))}
          <ProposalExpiry expiresAt={proposal.expiresAt} />
          <ProposalActions
            hasIcons
            rejectLabel="暂不需要"
            confirmLabel={confirmLabelOf(proposal)}
            busy={busyId === proposal.id}
            disabled={busyId !== null}
            onReject={() => onReject(proposal.id)}
            onConfirm={() => (proposal.requiresPassword ? setReviewedId(proposal.id) : onConfirm(proposal.id))}
          />
        </section>
      ))}
      {error && (
        <p role="alert" className="text-destructive">
          {error}
        </p>
      )}
      {reviewed && (
        <PhotoDeletionReviewDialog
          key={reviewed.id}
          proposal={reviewed}
          onClose={() => setReviewedId(null)}
          onConfirm={() => onConfirm(reviewed.id)}
        />
      )}
    </MessageCardShell>
  )
}

function introduce(operations: readonly ProposalOperation[]) {
  const count = operations.length
  if (operations.every(isTodoCreation))
    return { heading: `管家推荐了 ${count} 个待办`, hint: '确认后加入你的待办列表，不会替你执行' }
  if (!operations.some(isDocumentReadGrant))
    return { heading: `待你确认 ${count} 项写操作`, hint: '确认后按操作详情执行' }
  const hint = operations.every(isDocumentReadGrant)
    ? '确认后允许当前会话读取指定文档正文，有效期以提案为准'
    : '请核对操作详情后确认'
  return { heading: `待你确认 ${count} 项操作`, hint }
}

function confirmLabelOf({ requiresPassword, operations }: RemoteJobProposal): string {
  if (requiresPassword) return '核对并删除'
  if (operations.every(isTodoCreation)) return `确认创建（${operations.length}）`
  return operations.every(isDocumentReadGrant) ? '授权读取' : '确认执行'
}
