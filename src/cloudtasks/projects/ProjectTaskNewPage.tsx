import { ChevronDown } from 'lucide-react'
import { useState } from 'react'
import { useSearchParams } from 'wouter'
import { usePageActivity } from '@/core/activity/PageActivity'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { messageOf } from '@/core/text/messageOf'
import type { Project } from '@/services/ProjectsApi'
import { Button } from '@/ui/form/Button'
import { Field } from '@/ui/form/Field'
import { Input } from '@/ui/form/Input'
import { Textarea } from '@/ui/form/Textarea'
import { NeedsNetworkNotice } from '@/ui/overlays/offlineNotices'
import { useFocusAfterSaving } from '@/ui/overlays/useFocusAfterSaving'
import { PageContainer } from '@/ui/page/PageContainer'
import { PageHeader } from '@/ui/page/PageHeader'
import { PageLayout } from '@/ui/page/PageLayout'
import { Spinner } from '@/ui/page/Spinner'
import { ProjectPickerSheet } from './manage/ProjectPickerSheet'
import { PROJECTS_HREF } from './projectLinks'
import { pickDefaultProject } from './projectTexts'
import { useNewProjectTask } from './useNewProjectTask'
import { useProjects } from './useProjects'

const TITLE = '新建任务'
const MAX_PROMPT_LENGTH = 4000
const MAX_TITLE_LENGTH = 60
const goBack = () => navigateBack(appRouter, { fallback: PROJECTS_HREF })

/** The page on which the user starts a conversation in a project. */
export function ProjectTaskNewPage() {
  const [query] = useSearchParams()
  const { online, canWork } = usePageActivity()
  const { projects, isInitialLoading, isRefreshing, isStale, error, refresh } = useProjects({ enabled: canWork })
  // This hook is called here and not in the form, because the form isn't rendered while offline. The chosen project
  // would be lost then.
  const task = useNewProjectTask()
  const wantedId = task.projectId ?? query.get('projectId')
  const project = projects.find(({ id }) => id === wantedId) ?? pickDefaultProject(projects)
  const isLoading = isInitialLoading || isRefreshing
  return (
    <PageLayout header={<PageHeader title={TITLE} onBack={goBack} />}>
      {!online ? (
        <NeedsNetworkNotice feature={TITLE} description="联网后可以继续编辑和提交任务。" className="my-auto" />
      ) : project ? (
        <PageContainer maxWidth="desktop" className="py-4">
          <TaskForm
            project={project}
            isOtherProject={!isStale && !!wantedId && project.id !== wantedId}
            projects={projects}
            task={task}
          />
        </PageContainer>
      ) : isLoading ? (
        <p role="status" className="my-auto flex items-center justify-center gap-2 py-10 text-muted-foreground">
          <Spinner />
          加载中...
        </p>
      ) : (
        <div className="my-auto grid justify-items-center gap-3 py-10 text-center">
          <p role={error ? 'alert' : undefined}>
            {error
              ? messageOf(error, '项目列表加载失败，请稍后重试')
              : task.request
                ? '项目已不存在。你写的内容还在，先建一个项目，再回来创建任务。'
                : '先建一个项目，再创建任务。'}
          </p>
          <Button
            variant="outline"
            onClick={() => (error ? void refresh({ force: true }) : appRouter.replace(PROJECTS_HREF))}
          >
            {error ? '重试' : '返回项目'}
          </Button>
        </div>
      )}
    </PageLayout>
  )
}

interface TaskFormProps {
  project: Project
  /** The project that the user had chosen was deleted on another device, and `project` has taken its place. */
  isOtherProject: boolean
  projects: readonly Project[]
  task: ReturnType<typeof useNewProjectTask>
}

function TaskForm({ project, isOtherProject, projects, task }: TaskFormProps) {
  const { request, title, error, isCreating } = task
  useFocusAfterSaving(isCreating)
  const [isPicking, setIsPicking] = useState(false)
  const hasRequest = request.trim() !== ''
  return (
    <form
      className="grid grid-cols-[minmax(0,1fr)] gap-4"
      onSubmit={(event) => {
        event.preventDefault()
        if (hasRequest) void task.create(project)
      }}
    >
      <Field label="项目" isGroup>
        <Button
          variant="outline"
          aria-label={`选择项目：${project.name}`}
          aria-haspopup="dialog"
          aria-expanded={isPicking}
          disabled={isCreating}
          onClick={() => setIsPicking(true)}
          className="w-full justify-between font-normal"
        >
          <span className="min-w-0 truncate">{project.name}</span>
          <ChevronDown size={16} aria-hidden className="shrink-0" />
        </Button>
        {isOtherProject && (
          <p role="status" className="pt-1.5 text-xs text-muted-foreground">
            你选的项目已不存在，任务会建在「{project.name}」里
          </p>
        )}
      </Field>
      {isPicking && (
        <ProjectPickerSheet
          projects={projects}
          selectedId={project.id}
          onClose={() => setIsPicking(false)}
          onSelect={(id) => {
            task.chooseProject(id)
            setIsPicking(false)
          }}
        />
      )}
      <Field label="任务需求">
        <Textarea
          rows={5}
          maxLength={MAX_PROMPT_LENGTH}
          placeholder="描述要在这个项目里完成的事"
          disabled={isCreating}
          value={request}
          onChange={({ target }) => task.change({ request: target.value })}
          className="max-h-[50dvh]"
        />
      </Field>
      <Field label="标题（可选）">
        <Input
          maxLength={MAX_TITLE_LENGTH}
          disabled={isCreating}
          value={title}
          onChange={({ target }) => task.change({ title: target.value })}
        />
      </Field>
      {error && (
        <p role="alert" className="text-sm text-destructive">
          {error}
        </p>
      )}
      <Button type="submit" size="lg" disabled={!hasRequest} busy={isCreating}>
        {isCreating ? '正在创建…' : '创建任务'}
      </Button>
    </form>
  )
}
