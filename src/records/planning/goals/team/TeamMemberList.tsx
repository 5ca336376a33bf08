import { Crown, LoaderCircle, X } from 'lucide-react'
import type { TeamMember } from '@/services/GoalsApi'
import { TOUCH_AREA } from '@/ui/form/touchArea'
import { ExpertAvatar } from '../../experts/ExpertAvatar'
import { useExpertAvatarMap } from '../../experts/useExpertAgents'
import type { GoalTeam } from './useGoalTeam'

interface TeamMemberListProps {
  team: GoalTeam
  changingId: string | undefined
  onRemove: (id: string) => void
  onShowProfile: (id: string) => void
}

export function TeamMemberList({ team, changingId, onRemove, onShowProfile }: TeamMemberListProps) {
  const avatars = useExpertAvatarMap()
  const members = [
    ...team.base.map((member) => ({ member, isResident: false })),
    ...team.residents.map((member) => ({ member, isResident: true })),
  ]
  return (
    <ul className="mt-3 grid grid-cols-[repeat(auto-fill,minmax(9rem,1fr))] gap-x-4 gap-y-3">
      {members.map(({ member, isResident }) => (
        <li key={member.id} className="flex min-w-0 items-center gap-2">
          <button
            type="button"
            title={`${member.title ?? member.name} · 点击查看角色介绍`}
            onClick={() => onShowProfile(member.id)}
            className="ui-control flex min-w-0 items-center gap-2.5 rounded-inner text-left"
          >
            <ExpertAvatar name={member.name} src={avatars.get(member.id)} isSteward={isSteward(member)} />
            <span className="min-w-0">
              <span className="block truncate text-sm font-semibold">{member.name}</span>
              <span className="flex items-center gap-1 text-xs text-muted-foreground">
                {isResident ? (
                  '常驻'
                ) : isSteward(member) ? (
                  <>
                    <Crown size={14} aria-hidden />
                    管家
                  </>
                ) : (
                  '专家'
                )}
              </span>
            </span>
          </button>
          {isResident && (
            <button
              type="button"
              aria-label={`移除常驻专家：${member.name}`}
              title="移除常驻专家"
              disabled={changingId === member.id}
              onClick={() => onRemove(member.id)}
              className={`${TOUCH_AREA} shrink-0 p-1 text-muted-foreground hover:text-foreground`}
            >
              {changingId === member.id ? (
                <LoaderCircle size={14} className="animate-spin" aria-hidden />
              ) : (
                <X size={14} aria-hidden />
              )}
            </button>
          )}
        </li>
      ))}
    </ul>
  )
}

export const isSteward = ({ role }: Pick<TeamMember, 'role'>): boolean => role === 'steward'
