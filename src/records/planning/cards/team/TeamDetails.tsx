import { useState } from 'react'
import { CARD_RULE, CardButton } from '@/chat/cards/CardParts'
import { StatusBadge } from '@/ui/page/StatusBadge'
import { AgentProfileDialog } from '../../experts/AgentProfileDialog'
import { ExpertAvatar } from '../../experts/ExpertAvatar'
import { useExpertAgents, useExpertAvatarMap, type ExpertAgent } from '../../experts/useExpertAgents'
import type { TeamResolutionState } from './useTeamResolution'

/** The discussion's participants, what each of them said, and the experts who offer to join the team. */
export function TeamDetails({ discussion, candidates, busy, invite }: TeamResolutionState) {
  const agents = useExpertAgents()
  const avatars = useExpertAvatarMap()
  const [profile, setProfile] = useState<ExpertAgent>()
  const { participants = [], resolution } = discussion
  return (
    <>
      {participants.length > 0 && (
        <ul className="flex flex-wrap gap-1.5">
          {participants.map(({ id, name, title, role, isDynamic }) => (
            <li key={id}>
              <button
                type="button"
                title={`${name} · ${title ?? ''} · 点击查看角色介绍`}
                onClick={() => setProfile(agents.find((agent) => agent.id === id))}
                className="flex h-9 items-center gap-1.5 rounded-full bg-fill pr-3 pl-1 hover:bg-fill-hover"
              >
                <ExpertAvatar name={name} src={avatars.get(id)} size="sm" className="size-7 text-xs" />
                {name}
                {role === 'steward' && <span aria-label="管家">⭐</span>}
                {isDynamic && <StatusBadge>临时</StatusBadge>}
              </button>
            </li>
          ))}
        </ul>
      )}
      <h4 className="text-xs text-muted-foreground">智囊团 · 团队决议</h4>
      {resolution?.expertViews?.map(({ id, name, title, view }) => (
        <p key={id}>
          💬 {name}
          {title && ` · ${title}`}：{view}
        </p>
      ))}
      {resolution?.advice && <p className="text-muted-foreground">{resolution.advice}</p>}
      {!!resolution?.actions?.length && (
        <ol className="grid gap-1.5">
          {resolution.actions.map(({ title, kr }, at) => (
            <li key={at} className="flex gap-2">
              <span className="shrink-0 text-muted-foreground tabular-nums">{at + 1}.</span>
              <span>
                {title}
                {kr && <span className="text-xs text-muted-foreground">（关联 KR：{kr}）</span>}
              </span>
            </li>
          ))}
        </ol>
      )}
      {candidates.map((candidate) => (
        <div key={candidate.id} className={`flex items-center gap-2 ${CARD_RULE}`}>
          <ExpertAvatar name={candidate.name} src={avatars.get(candidate.id)} size="sm" className="size-7 text-xs" />
          <span className="min-w-0 flex-1">{candidate.name} 想留下来继续帮你</span>
          <CardButton busy={busy === candidate.id} disabled={!!busy} onClick={() => void invite(candidate)}>
            {busy === candidate.id ? '转正中...' : '留下她常驻'}
          </CardButton>
        </div>
      ))}
      <AgentProfileDialog agent={profile} onClose={() => setProfile(undefined)} />
    </>
  )
}
