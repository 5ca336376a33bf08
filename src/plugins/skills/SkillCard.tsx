import { toast } from 'sonner'
import type { SkillPickerItem } from '@/chat/skills/useSkillCatalogue'
import { UserSkillsApi, type UserSkill } from '@/services/UserSkillsApi'
import { Button } from '@/ui/form/Button'
import { VelmorineSkill } from '@/ui/icons/brandIcons'
import { Card } from '@/ui/page/Card'
import { StatusBadge } from '@/ui/page/StatusBadge'
import { DeleteRowButton } from '../core/DeleteRowButton'
import { EnabledSwitch } from '../core/EnabledSwitch'
import { useRowActions } from '../core/useRowActions'

interface SkillCardProps {
  skill: SkillPickerItem
  onView: () => void
  onEdit: (skill: UserSkill) => void
}

export function SkillCard({ skill, onView, onEdit }: SkillCardProps) {
  const { name, description, whenToUse, version } = skill
  const own = isOwn(skill) ? skill : undefined
  const row = useRowActions<'toggle' | 'delete'>()
  const { isBusy, act } = row

  const toggle = (id: string, next: boolean) =>
    act(
      'toggle',
      async () => {
        const { enabled } = await UserSkillsApi.update(id, { enabled: next })
        toast.success(enabled ? '已启用，下次云任务会自动加载' : '已停用')
      },
      '操作失败，请重试',
    )
  return (
    <Card className="grid gap-3">
      <div className="flex items-start gap-3">
        <span className="grid size-8.5 shrink-0 place-items-center rounded-inner bg-(--theme-icon-tile)">
          <VelmorineSkill size={22} aria-hidden="true" />
        </span>
        <div className="min-w-0 grow">
          <h2 className="flex items-center gap-2 text-base font-semibold">
            <span className="truncate">{name}</span>
            {!own && <StatusBadge>官方</StatusBadge>}
            {own?.enabled !== undefined && (
              <StatusBadge tone={own.enabled ? 'good' : 'plain'}>{own.enabled ? '已启用' : '已停用'}</StatusBadge>
            )}
          </h2>
          <p className="line-clamp-2 text-muted-foreground">{description}</p>
        </div>
        {own?.enabled !== undefined && (
          <EnabledSwitch
            label={`${name} 启用`}
            enabled={own.enabled}
            disabled={isBusy}
            onToggle={(next) => toggle(own.id, next)}
          />
        )}
      </div>
      {whenToUse && <p className="text-xs wrap-anywhere text-muted-foreground">适用场景：{whenToUse}</p>}
      <div className="flex flex-wrap items-center gap-2">
        <Button variant="secondary" size="sm" disabled={isBusy} aria-label={`查看 ${name}`} onClick={onView}>
          查看
        </Button>
        {own && (
          <>
            <Button
              variant="secondary"
              size="sm"
              disabled={isBusy}
              aria-label={`编辑 ${name}`}
              onClick={() => onEdit(own)}
            >
              编辑
            </Button>
            <DeleteRowButton
              row={row}
              ariaLabel={`删除 ${name}`}
              title="删除技能"
              description={`删除「${name}」后，助理将不再自动加载它，技能内容无法恢复。`}
              failed="删除失败，请重试"
              onDelete={() => UserSkillsApi.remove(own.id)}
            />
          </>
        )}
        <span className="ml-auto text-xs text-muted-foreground tabular-nums">
          {own ? !!own.resourceCount && `${own.resourceCount} 个资源文件` : version && `v${version}`}
        </span>
      </div>
    </Card>
  )
}

export const isOwn = (skill: SkillPickerItem): skill is SkillPickerItem & UserSkill => skill.source === 'user'
