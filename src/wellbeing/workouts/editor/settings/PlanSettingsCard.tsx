import { ChevronDown } from 'lucide-react'
import { useId, useState, type ReactNode } from 'react'
import { SYSTEM_FEATURE_ENABLED } from '@/core/pages/featureFlags'
import { cn } from '@/ui/cn'
import { Input } from '@/ui/form/Input'
import { Label } from '@/ui/form/Label'
import { Textarea } from '@/ui/form/Textarea'
import { Card } from '@/ui/page/Card'
import { summarizePlanSettings, type CourseDraft } from '../courseDraft'
import { ClampedNumberField } from '../step/ClampedNumberField'
import { BackgroundMusicPicker } from './BackgroundMusicPicker'
import { CoverField } from './CoverField'
import { RewardItemPicker } from './RewardItemPicker'

const MAX_REST_SECONDS = 300

interface PlanSettingsCardProps {
  draft: CourseDraft
  onChange: (changes: Partial<CourseDraft>) => void
}

export function PlanSettingsCard({ draft, onChange }: PlanSettingsCardProps) {
  const id = useId()
  const [isOpen, setOpen] = useState(false)
  return (
    <Card className="grid grid-cols-1 gap-3 pb-2">
      <Field id={`${id}title`} label="课程名称">
        <Input
          id={`${id}title`}
          value={draft.title}
          maxLength={40}
          placeholder="如：艺术体操日常训练"
          onChange={({ target }) => onChange({ title: target.value })}
        />
      </Field>
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
        className="flex min-h-touch w-full items-center gap-3 border-t border-border pt-1 text-left text-sm"
      >
        <span className="shrink-0">更多设置</span>
        <span className="min-w-0 grow truncate text-right text-xs text-muted-foreground">
          {!isOpen && summarizePlanSettings(draft)}
        </span>
        <ChevronDown size={16} aria-hidden className={cn('shrink-0 text-muted-foreground', isOpen && 'rotate-180')} />
      </button>
      {isOpen && (
        <div className="grid grid-cols-1 gap-4 pb-2">
          <div className="grid grid-cols-2 gap-3">
            <Field id={`${id}category`} label="分类">
              <Input
                id={`${id}category`}
                value={draft.category}
                maxLength={20}
                placeholder="如：艺术体操"
                onChange={({ target }) => onChange({ category: target.value })}
              />
            </Field>
            <Field id={`${id}rest`} label="默认休息（秒）">
              <ClampedNumberField
                id={`${id}rest`}
                value={draft.restSeconds}
                max={MAX_REST_SECONDS}
                whenEmpty={0}
                onChange={(restSeconds) => onChange({ restSeconds })}
                className="[&>input]:w-full"
              />
            </Field>
          </div>
          <Field id={`${id}description`} label="课程简介（可选）">
            <Textarea
              id={`${id}description`}
              rows={2}
              value={draft.description}
              maxLength={200}
              placeholder="这段训练的目标、注意事项..."
              onChange={({ target }) => onChange({ description: target.value })}
            />
          </Field>
          <Group label="封面（可选）">
            <CoverField url={draft.coverUrl} onChange={onChange} />
          </Group>
          {SYSTEM_FEATURE_ENABLED && (
            <Group label="完成奖励（可选）">
              <RewardItemPicker chosenId={draft.rewardItemId} onChoose={(rewardItemId) => onChange({ rewardItemId })} />
            </Group>
          )}
          <Group label="背景音乐（可选）">
            <BackgroundMusicPicker music={draft.music} onChange={(music) => onChange({ music })} />
          </Group>
        </div>
      )}
    </Card>
  )
}

const Field = ({ id, label, children }: { id: string; label: string; children: ReactNode }) => (
  <div className="grid content-start gap-2">
    <Label htmlFor={id}>{label}</Label>
    {children}
  </div>
)

/** A labelled group for settings that consist of several controls. */
const Group = ({ label, children }: { label: string; children: ReactNode }) => (
  <div role="group" aria-label={label} className="grid grid-cols-1 gap-2">
    <p className="text-sm leading-none font-medium">{label}</p>
    {children}
  </div>
)
