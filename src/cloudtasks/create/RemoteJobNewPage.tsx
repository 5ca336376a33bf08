import { Shield } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import { useSearchParams } from 'wouter'
import { ChatView } from '@/chat/screen/ChatView'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { TaskPermissionsSheet } from '@/settings/permissions/TaskPermissionsSheet'
import { Button } from '@/ui/form/Button'
import { NeedsNetworkNotice } from '@/ui/overlays/offlineNotices'
import { DesktopPageHeader } from '@/ui/page/DesktopPageHeader'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { MobilePageHeader } from '@/ui/page/MobilePageHeader'
import { PageLayout } from '@/ui/page/PageLayout'
import { Spinner } from '@/ui/page/Spinner'
import { useProjects } from '../projects/useProjects'
import { PendingMessages } from '../queue/PendingMessages'
import { TASKS_PATH } from '../taskHref'
import { mgTemplateOf, type MgSkillConfig } from './mgAnimation'
import { MgTemplateSheet } from './MgTemplateSheet'
import { NewTaskEmptyState } from './NewTaskEmptyState'
import { taskChoices } from './taskChoices'
import { NEW_TASK_DRAFT, useNewTask } from './useNewTask'
import { useTaskPermissions } from './useTaskPermissions'

const TITLE = '交给 AI'
const goBack = () => navigateBack(appRouter, { fallback: TASKS_PATH })

/** The page on which the user describes a new cloud task. */
export function RemoteJobNewPage() {
  const isOnline = useOnlineStatus()
  const [query] = useSearchParams()
  const projectId = query.get('projectId') || undefined
  const { projects } = useProjects({ enabled: projectId !== undefined })
  const permissions = useTaskPermissions()
  const { skill } = taskChoices.useEntered()
  const setSkill = (next?: MgSkillConfig) => taskChoices.change((choices) => ({ ...choices, skill: next }))
  const [sheet, setSheet] = useState<'permissions' | 'skill'>()
  const close = () => setSheet(undefined)
  const { conversation, isCreating, unsent } = useNewTask(async () => ({
    projectId,
    skill,
    permissions: await permissions.toSend(),
  }))
  const openPermissions = () => {
    setSheet('permissions')
    if (!permissions.isKnown) permissions.readAgain()
  }
  return (
    <PageLayout
      fullHeight
      contentClassName="overflow-hidden"
      header={
        <>
          <MobilePageHeader
            sticky
            title={TITLE}
            onBack={goBack}
            rightContent={
              <HeaderIconButton ariaLabel="任务权限" onClick={openPermissions}>
                <Shield />
              </HeaderIconButton>
            }
          />
          <DesktopPageHeader
            sticky
            title={TITLE}
            titleAlign="start"
            onBack={goBack}
            actions={
              <Button variant="secondary" size="sm" className="mr-2" onClick={openPermissions}>
                <Shield size={16} aria-hidden />
                权限
              </Button>
            }
          />
        </>
      }
    >
      <ChatView
        conversation={conversation}
        draftKey={NEW_TASK_DRAFT}
        showHeader={false}
        showCall={false}
        messageAreaClassName="pt-3"
        placeholder="描述你的任务需求…"
        inputTopSlot={
          <div className="mb-2 empty:hidden">
            <PendingMessages turns={unsent} hint="可立即发送" />
          </div>
        }
        skills={{
          selected: skill ? [{ slug: 'mg-animation', name: `MG动画 · ${mgTemplateOf(skill.templateId).name}` }] : [],
          open: () => setSheet('skill'),
          remove: () => setSkill(),
        }}
        // The offline notice is shown inside the chat view and doesn't replace it, so that the composer keeps the
        // user's text and attachments.
        emptySlot={({ setInput }) =>
          isOnline ? (
            <NewTaskEmptyState
              setInput={setInput}
              permissions={permissions.isKnown ? permissions.value : undefined}
              onOpenPermissions={openPermissions}
              project={projectId ? { name: projects.find(({ id }) => id === projectId)?.name } : undefined}
            />
          ) : (
            <NeedsNetworkNotice
              feature="创建 AI 任务"
              description="交给 AI 执行需要联网。已缓存的任务记录仍可在 AI 任务列表查看。"
              className="my-auto"
            />
          )
        }
      />
      {isCreating && (
        <div
          role="status"
          className="fixed inset-0 z-overlay grid place-content-center justify-items-center gap-3 bg-scrim"
        >
          <Spinner className="size-6" />
          正在创建任务…
        </div>
      )}
      <TaskPermissionsSheet
        open={sheet === 'permissions'}
        onClose={close}
        isLoading={!permissions.isKnown}
        onRetry={permissions.hasFailed ? permissions.readAgain : undefined}
        value={permissions.value}
        defaults={permissions.defaults}
        onChange={permissions.change}
        onReset={permissions.reset}
        onSave={() => {
          close()
          toast.success(permissions.isOwn ? '本次任务将使用单独权限' : '本次任务将沿用全局默认权限')
        }}
        subtitle="这是本次新任务的权限；不修改则沿用管家设置里的默认授权与隐私范围。"
      />
      <MgTemplateSheet
        open={sheet === 'skill'}
        onClose={close}
        initial={skill}
        onConfirm={(config) => {
          setSkill(config)
          close()
        }}
      />
    </PageLayout>
  )
}
