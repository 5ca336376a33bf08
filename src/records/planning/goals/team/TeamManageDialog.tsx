import { Plus } from 'lucide-react'
import { useEffect, useState } from 'react'
import { Button } from '@/ui/form/Button'
import {
  Dialog,
  DialogClose,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@/ui/overlays/Dialog'
import { Spinner } from '@/ui/page/Spinner'
import { ExpertAvatar } from '../../experts/ExpertAvatar'
import { loadExpertAgents, type ExpertAgent } from '../../experts/useExpertAgents'
import { fail, MAX_MEMBERS, MAX_RESIDENTS, type GoalTeam } from './useGoalTeam'

interface TeamManageDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  team: GoalTeam
  changingId: string | undefined
  onAdd: (id: string) => void
  onRemove: (id: string) => void
}

/** Lets the user add experts to the team and remove them. */
export function TeamManageDialog({ open, onOpenChange, team, ...actions }: TeamManageDialogProps) {
  const count = team.base.length + team.residents.length
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent className="max-w-md">
        <DialogHeader>
          <DialogTitle>智囊团成员管理</DialogTitle>
          <DialogDescription>
            基础团队固定为管家与领域专家；可手动添加/移除常驻专家（常驻 ≤ 2，总人数 ≤ 4）
          </DialogDescription>
        </DialogHeader>
        <p className="text-xs text-muted-foreground tabular-nums">
          常驻 {team.residents.length}/{MAX_RESIDENTS} · 总人数 {count}/{MAX_MEMBERS}
        </p>
        <ExpertLibrary team={team} {...actions} />
        <DialogFooter>
          <DialogClose asChild>
            <Button variant="outline">完成</Button>
          </DialogClose>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}

type LibraryProps = Omit<TeamManageDialogProps, 'open' | 'onOpenChange'>

function ExpertLibrary({ team, changingId, onAdd, onRemove }: LibraryProps) {
  const [agents, setAgents] = useState<ExpertAgent[]>()
  useEffect(() => {
    loadExpertAgents().then(setAgents, (failure: unknown) => fail('加载智囊库失败', '加载智囊库失败', failure))
  }, [])
  if (!agents) return <Spinner className="mx-auto my-8" />

  const has = (members: GoalTeam['base'], id: string) => members.some((member) => member.id === id)
  const isTeamFull = team.base.length + team.residents.length >= MAX_MEMBERS
  const isFull = isTeamFull || team.residents.length >= MAX_RESIDENTS
  const roleOf = ({ id, isCore }: ExpertAgent) => (isCore ? '管家' : has(team.base, id) ? '基础成员' : undefined)
  return (
    <>
      <ul className="-mx-2 max-h-[50dvh] overflow-y-auto px-2">
        {agents.map((agent) => {
          const { id, name, title } = agent
          const role = roleOf(agent)
          const isBusy = changingId === id
          return (
            <li key={id} className="flex min-h-row items-center gap-3 py-1.5">
              <ExpertAvatar name={name} src={agent.avatar} isSteward={agent.isCore} />
              <span className="min-w-0 grow">
                <span className="block truncate text-sm font-semibold">{name}</span>
                <span className="block truncate text-xs text-muted-foreground">{title}</span>
              </span>
              {role ? (
                <span className="text-xs text-muted-foreground">{role}</span>
              ) : has(team.residents, id) ? (
                <Button variant="outline" size="sm" busy={isBusy} onClick={() => onRemove(id)}>
                  移除
                </Button>
              ) : (
                <Button
                  variant="secondary"
                  size="sm"
                  busy={isBusy}
                  disabled={isFull}
                  onClick={() => onAdd(id)}
                  className="disabled:text-muted-foreground"
                >
                  {!isBusy && <Plus size={16} aria-hidden />}
                  添加
                </Button>
              )}
            </li>
          )
        })}
      </ul>
      {isTeamFull && <p className="text-xs text-muted-foreground">席位已满（总人数最多 4 位），可先移除其他常驻专家</p>}
    </>
  )
}
