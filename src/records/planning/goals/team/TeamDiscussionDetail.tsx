import { Crown } from 'lucide-react'
import { ExpertAvatar } from '../../experts/ExpertAvatar'
import { useExpertAvatarMap } from '../../experts/useExpertAgents'
import { isSteward } from './TeamMemberList'
import type { TeamDiscussion, TeamResolution } from './useGoalTeam'

/** A discussion in full: who took part, what each said, what they resolved. */
export function TeamDiscussionDetail({ discussion }: { discussion: TeamDiscussion }) {
  const avatars = useExpertAvatarMap()
  const { participants = [], resolution } = discussion
  return (
    <div className="grid gap-3 pb-4">
      <ul aria-label="参与者" className="flex flex-wrap gap-x-4 gap-y-2 text-xs">
        {participants.map((member) => (
          <li key={member.id} className="flex items-center gap-1.5">
            <ExpertAvatar name={member.name} src={avatars.get(member.id)} isSteward={isSteward(member)} size="sm" />
            <span className="max-w-20 truncate">{member.name}</span>
            {isSteward(member) && <Crown size={14} role="img" aria-label="管家" className="text-muted-foreground" />}
            {member.isDynamic && <span className="rounded-full bg-fill px-2 py-0.5">临时</span>}
          </li>
        ))}
      </ul>
      {resolution?.expertViews?.map(({ id, name, title, view }) => (
        <p key={id}>
          💬 {name}
          {title && ` · ${title}`}：{view}
        </p>
      ))}
      {resolution && <Resolution {...resolution} />}
    </div>
  )
}

function Resolution({ summary, advice, actions = [] }: TeamResolution) {
  if (!summary && !advice && !actions.length) return null
  return (
    <section className="grid gap-1.5 rounded-inner bg-fill px-3 py-2.5">
      <h5 className="text-xs text-muted-foreground">团队决议</h5>
      {summary && <p>{summary}</p>}
      {advice && <p className="text-muted-foreground">{advice}</p>}
      {actions.map(({ title, kr }, at) => (
        <p key={at}>
          {at + 1}. {title}
          {kr && <span className="text-muted-foreground">（关联 KR：{kr}）</span>}
        </p>
      ))}
    </section>
  )
}
