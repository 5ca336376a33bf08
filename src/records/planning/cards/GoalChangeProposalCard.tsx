import { useState } from 'react'
import { toast } from 'sonner'
import { CARD_STACK, CardHead } from '@/chat/cards/CardParts'
import type { ChatCardProps } from '@/chat/cards/ChatCard'
import { IconTile } from '@/chat/cards/content/IconTile'
import { MessageCardShell } from '@/chat/cards/MessageCardShell'
import { ProposalAnswers, ProposalOutcome } from '@/chat/cards/ProposalAnswers'
import { useProposalDecision } from '@/chat/cards/useProposalDecision'
import { GoalsApi } from '@/services/GoalsApi'
import { VelmorineGoal } from '@/ui/icons/brandIcons'

interface GoalChangeProposal {
  id: string
  goalId: string
  goalTitle?: string
  status: string
  items?: { krId: string; text: string }[]
  reason?: string
}

interface Answer {
  status: string
  removed: number
  alreadyResolved?: boolean
}

/** Key results that the assistant proposes to remove from a goal. The user accepts or rejects that. */
export function GoalChangeProposalCard({ card, inChat }: ChatCardProps<GoalChangeProposal>) {
  const { id, goalId, goalTitle, items = [], reason, status: stored } = card
  const [removed, setRemoved] = useState<number>()
  const { status, busy, decide } = useProposalDecision<Answer>({
    status: stored,
    send: (action) => GoalsApi.confirmChangeProposal<Answer>(goalId, id, { action }),
    onDecided(action, answer) {
      const isAccepted = answer.status === 'accepted'
      if (isAccepted) setRemoved(answer.removed)
      if (answer.alreadyResolved) toast.success('该提案已处理过，未重复执行')
      else toast.success(action === 'accept' ? `已移除 ${answer.removed} 条关键成果` : '已保留，未做任何改动')
    },
  })
  const isAccepted = status === 'accepted'
  return (
    <MessageCardShell inChat={inChat} className={CARD_STACK}>
      <CardHead
        icon={<IconTile icon={VelmorineGoal} className="bg-warning-soft text-warning" />}
        title={`管家建议移除 ${items.length} 条关键成果`}
        line={goalTitle ? `目标「${goalTitle}」· 确认后才会移除` : '确认后才会移除'}
      />
      <ul className="grid gap-1.5 text-muted-foreground line-through">
        {items.map(({ krId, text }) => (
          <li key={krId}>{text}</li>
        ))}
      </ul>
      {reason && <p className="text-xs text-muted-foreground">理由：{reason}</p>}
      {status === 'pending' ? (
        <ProposalAnswers reject="拒绝" accept="确定" busy={busy} onDecide={decide} />
      ) : (
        <ProposalOutcome done={isAccepted}>
          {!isAccepted ? '已拒绝，未做任何改动' : removed === undefined ? '已确认移除' : `已移除 ${removed} 条`}
        </ProposalOutcome>
      )}
    </MessageCardShell>
  )
}
