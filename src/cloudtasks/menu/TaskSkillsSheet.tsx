import { useState } from 'react'
import { SkillsPickerSheet } from '@/chat/skills/SkillsPickerSheet'
import type { SkillPickerItem } from '@/chat/skills/useSkillCatalogue'
import { outcomeText } from '@/core/http/UnknownOutcome'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { appRouter } from '@/core/navigation/appRouter'
import { writeLocalFirstAndNotify } from '@/localdata/queryCache/localFirst'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { RemoteJobsApi, type JobSkillsView } from '@/services/RemoteJobsApi'
import { Button } from '@/ui/form/Button'

interface TaskSkillsSheetProps {
  open: boolean
  onClose: () => void
  taskId: string
}

const itemsOf = ({ available }: JobSkillsView): SkillPickerItem[] =>
  (['user', 'official'] as const).flatMap((source) =>
    (available[source] as SkillPickerItem[]).map((skill) => ({ ...skill, source })),
  )

/** The skills that a task may use. Only one change is saved at a time. */
export function TaskSkillsSheet({ open, onClose, taskId }: TaskSkillsSheetProps) {
  const key = ['remote-job', 'skills', { taskId }] as const
  const query = useLocalFirstQuery<JobSkillsView>({
    key,
    schema: 1,
    fetcher: () => RemoteJobsApi.getSkills(taskId),
  })
  /** The unsaved choice. It is shown at once, and undone if saving fails. */
  const [wish, setWish] = useState<{ slug?: string; slugs: string[] | null }>()
  const [saveError, setSaveError] = useState('')
  const data = query.data && wish?.slugs ? { ...query.data, effective: wish.slugs, selection: wish.slugs } : query.data
  const isOnline = useOnlineStatus()
  const isLoading = !data && (query.isInitialLoading || query.isRefreshing)
  const hasFailed = !data && !isLoading && (!!query.error || !isOnline)
  const error = saveError || (hasFailed ? '任务技能加载失败，请重试' : undefined)

  /** Shows `slugs` at once, and saves `change`. Without `change`, the default skills are restored. */
  const save = async (slugs: string[] | null, slug?: string, change?: (chosen: string[]) => string[]) => {
    if (!data || wish) return
    setWish({ slug, slugs })
    setSaveError('')
    try {
      // Another device may have changed the skills meanwhile, so the change is applied to the current list.
      const wished = change ? change((await RemoteJobsApi.getSkills(taskId)).effective) : null
      await writeLocalFirstAndNotify(key, await RemoteJobsApi.updateSkills(taskId, wished))
    } catch (failure) {
      appLogger.warn('[RemoteJobSkills] 技能选择保存失败', { jobId: taskId, slugs, error: failureText(failure) })
      setSaveError(outcomeText(failure, '保存失败，请重试'))
      // The change may have been saved although the response was lost, so the skills are loaded again.
      void query.refresh({ force: true })
    }
    setWish(undefined)
  }
  const toggle = ({ slug }: SkillPickerItem) => {
    const { effective = [] } = data ?? {}
    const isChosen = effective.includes(slug)
    const change = (chosen: string[]) => [...chosen.filter((each) => each !== slug), ...(isChosen ? [] : [slug])]
    void save(change(effective), slug, change)
  }
  return (
    <SkillsPickerSheet
      open={open}
      onClose={onClose}
      title="任务技能"
      items={data ? itemsOf(data) : []}
      selectedSlugs={data?.effective ?? []}
      onToggle={toggle}
      loading={isLoading}
      error={error}
      onRetry={() => void query.refresh({ force: true })}
      busySlug={wish?.slug}
      disabled={!data?.editable}
      onReset={data?.selection ? () => void save(null) : undefined}
      resetting={wish?.slugs === null}
      footer={
        <div className="grid min-w-0 flex-1 gap-1">
          {error && (
            <p role="alert" className="text-xs text-destructive">
              {error}
            </p>
          )}
          <div className="flex items-center justify-between gap-3">
            <p className="text-xs text-muted-foreground">
              {data?.appliesTo === 'current_claim'
                ? '任务领取时会按这里的技能执行'
                : '改动从下一轮开始生效，当前/已结束的这一轮不受影响'}
            </p>
            <Button variant="link" size="sm" onClick={() => appRouter.push('/p/skill-packs')}>
              管理我的技能
            </Button>
          </div>
        </div>
      }
    />
  )
}
