import { ChevronDown, ChevronUp, Users } from 'lucide-react'
import { useState } from 'react'
import { CARD_RULE, CARD_STACK } from '@/chat/cards/CardParts'
import type { ChatCardProps } from '@/chat/cards/ChatCard'
import { MessageCardShell } from '@/chat/cards/MessageCardShell'
import { TOUCH_AREA } from '@/ui/form/touchArea'
import { TeamDecisionBar } from './TeamDecisionBar'
import { TeamDetails } from './TeamDetails'
import { useTeamResolution, type TeamDiscussionCard } from './useTeamResolution'

/** The advice on which a goal's experts have agreed. The user can accept it or let them discuss it again. */
export function TeamResolutionCard({ card, inChat }: ChatCardProps<TeamDiscussionCard>) {
  const state = useTeamResolution(card)
  const { topic, participants = [], resolution } = state.discussion
  const [isOpen, setOpen] = useState(false)
  const Chevron = isOpen ? ChevronUp : ChevronDown
  return (
    <MessageCardShell inChat={inChat} className={CARD_STACK}>
      <header className="flex gap-2">
        <Users size={20} className="shrink-0" aria-hidden />
        <h3 className="line-clamp-2 font-semibold">智囊团决议 · {topic || '团队讨论'}</h3>
      </header>
      {resolution?.summary && <p className="font-semibold">{resolution.summary}</p>}
      <TeamDecisionBar {...state} />
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
        className={`${TOUCH_AREA} flex items-center justify-between text-xs text-muted-foreground tabular-nums ${CARD_RULE}`}
      >
        讨论详情 · {participants.length} 位成员 · {resolution?.actions?.length ?? 0} 项行动
        <Chevron size={16} aria-hidden />
      </button>
      {isOpen && <TeamDetails {...state} />}
    </MessageCardShell>
  )
}
