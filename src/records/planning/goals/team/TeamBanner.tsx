import { Sparkles, UserPlus, Users } from 'lucide-react'
import { useState } from 'react'
import { DEFAULT_ASSISTANT_NAME } from '@/services/assistantName'
import { Button } from '@/ui/form/Button'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { Skeleton } from '@/ui/page/Skeleton'
import { AgentProfileDialog } from '../../experts/AgentProfileDialog'
import { useExpertAgents, type ExpertAgent } from '../../experts/useExpertAgents'
import { GoalSection } from '../detail/GoalSection'
import { TeamDiscussionHistory } from './TeamDiscussionHistory'
import { TeamDiscussionResult } from './TeamDiscussionResult'
import { TeamManageDialog } from './TeamManageDialog'
import { TeamMemberList } from './TeamMemberList'
import { useGoalTeam } from './useGoalTeam'

/** The goal's team of experts and its discussions. */
export function TeamBanner({ goalId }: { goalId: string }) {
  const state = useGoalTeam(goalId)
  const { team, isSummoning, discussion } = state
  const agents = useExpertAgents()
  const [isManaging, setManaging] = useState(false)
  const [profile, setProfile] = useState<ExpertAgent>()
  if (state.isLoading) return <TeamSkeleton />
  if (!team) return null
  const count = team.base.length + team.residents.length
  return (
    <GoalSection
      icon={Users}
      title="智囊团"
      badge={count > 0 && <span className="rounded-full bg-fill px-2.5 py-1 text-xs tabular-nums">{count}人</span>}
      actions={
        <>
          <HeaderIconButton ariaLabel="成员管理" title="查看与管理成员" onClick={() => setManaging(true)}>
            <UserPlus />
          </HeaderIconButton>
          <Button size="sm" busy={isSummoning} onClick={() => void state.summon()}>
            {!isSummoning && <Sparkles size={16} aria-hidden />}
            {isSummoning ? '讨论中...' : '召集团队'}
          </Button>
        </>
      }
    >
      {count > 0 ? (
        <TeamMemberList
          team={team}
          changingId={state.changingId}
          onRemove={(id) => void state.removeResident(id)}
          onShowProfile={(id) => setProfile(agents.find((agent) => agent.id === id))}
        />
      ) : (
        <p className="mt-3 text-sm text-muted-foreground">
          {DEFAULT_ASSISTANT_NAME}已就位，点击右上角召集团队专家共同推进目标
        </p>
      )}
      {discussion && <TeamDiscussionResult goalId={goalId} discussion={discussion} onClose={state.closeDiscussion} />}
      {!!team.discussions?.length && <TeamDiscussionHistory goalId={goalId} discussions={team.discussions} />}
      <TeamManageDialog
        open={isManaging}
        onOpenChange={setManaging}
        team={team}
        changingId={state.changingId}
        onAdd={(id) => void state.addResident(id)}
        onRemove={(id) => void state.removeResident(id)}
      />
      <AgentProfileDialog agent={profile} onClose={() => setProfile(undefined)} />
    </GoalSection>
  )
}

const TeamSkeleton = () => (
  <div role="status" aria-label="正在加载智囊团" className="grid gap-4 border-t border-border py-5">
    <Skeleton className="h-6 w-24" />
    <div className="flex gap-6">
      {[0, 1, 2].map((each) => (
        <Skeleton key={each} className="size-10 rounded-full" />
      ))}
    </div>
  </div>
)
