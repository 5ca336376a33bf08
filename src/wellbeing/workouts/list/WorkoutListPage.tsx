import { Download, Ellipsis, Plus, Share2 } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { WorkoutApi, type WorkoutPlan } from '@/services/WorkoutApi'
import { Button } from '@/ui/form/Button'
import { useBusy } from '@/ui/form/useBusy'
import { VelmorineWorkout } from '@/ui/icons/brandIcons'
import { ListStates } from '@/ui/lists/ListStates'
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from '@/ui/menus/DropdownMenu'
import { DeleteConfirmDialog } from '@/ui/overlays/DeleteConfirmDialog'
import { DesktopPageHeader } from '@/ui/page/DesktopPageHeader'
import { EmptyState } from '@/ui/page/EmptyState'
import { HEADER_ICON_BUTTON_CLASS } from '@/ui/page/HeaderIconButton'
import { MobilePageHeader } from '@/ui/page/MobilePageHeader'
import { PageContainer } from '@/ui/page/PageContainer'
import { PageLayout } from '@/ui/page/PageLayout'
import { SegmentTabs } from '@/ui/page/SegmentTabs'
import { useSwipePanelsRef } from '@/ui/page/useSwipePanels'
import { ImportWorkoutDialog } from '../sharing/ImportWorkoutDialog'
import { MySharesDialog } from '../sharing/MySharesDialog'
import { ShareWorkoutDialog } from '../sharing/ShareWorkoutDialog'
import { useAddToTodos, useWorkoutList } from './useWorkoutList'
import { WorkoutHistoryList } from './WorkoutHistoryList'
import { WorkoutPlanCard } from './WorkoutPlanCard'

const TITLE = '训练课程'
const TABS = [
  { id: 'plans', label: '课程' },
  { id: 'history', label: '训练历史' },
] as const
type Tab = (typeof TABS)[number]['id']

const leave = (): void => navigateBack(appRouter)
const create = (): void => appRouter.push('/workout/editor')
export const editCourse = (id: string): void => appRouter.push(`/workout/editor?id=${encodeURIComponent(id)}`)

export function WorkoutListPage() {
  const query = useWorkoutList()
  const [tab, setTab] = useState<Tab>('plans')
  const [open, setOpen] = useState<'shares' | 'import'>()
  const [shared, setShared] = useState<WorkoutPlan>()
  const [deleted, setDeleted] = useState<WorkoutPlan>()
  const { addingId, add } = useAddToTodos()
  const deletion = useBusy()
  const remove = async ({ id }: WorkoutPlan) => {
    if (!(await deletion.run(() => WorkoutApi.deletePlan(id), '删除失败'))) return
    toast.success('课程已移入回收站')
    setDeleted(undefined)
  }
  const swipeRef = useSwipePanelsRef({
    index: TABS.findIndex(({ id }) => id === tab),
    count: TABS.length,
    onIndexChange: (index) => setTab(TABS[index]!.id),
  })

  const actions = [
    { label: '我的分享', Icon: Share2, act: () => setOpen('shares') },
    { label: '导入课程', short: '导入', Icon: Download, act: () => setOpen('import') },
    { label: '新建课程', Icon: Plus, act: create },
  ]
  const menu = (
    <DropdownMenu>
      <DropdownMenuTrigger aria-label="更多操作" className={HEADER_ICON_BUTTON_CLASS}>
        <Ellipsis />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        {actions.map(({ label, Icon, act }) => (
          <DropdownMenuItem key={label} onSelect={act}>
            <Icon aria-hidden />
            {label}
          </DropdownMenuItem>
        ))}
      </DropdownMenuContent>
    </DropdownMenu>
  )
  const buttons = (
    <span className="flex gap-2 pr-2">
      {actions.map(({ label, short = label, Icon, act }) => (
        <Button key={label} variant="secondary" size="sm" onClick={act}>
          <Icon size={16} aria-hidden />
          {short}
        </Button>
      ))}
    </span>
  )
  const states = { failed: '训练课程加载失败', offline: '联网后打开过此页，断网也能查看' }
  return (
    <PageLayout
      fullHeight
      header={
        <>
          <MobilePageHeader sticky title={TITLE} onBack={leave} rightContent={menu} />
          <DesktopPageHeader sticky title={TITLE} titleAlign="start" onBack={leave} actions={buttons} />
        </>
      }
    >
      <PageContainer maxWidth="desktop">
        <SegmentTabs items={TABS} activeId={tab} onChange={setTab} ariaLabel="训练" />
      </PageContainer>
      <div ref={swipeRef} className="@container mx-auto flex w-full max-w-page grow flex-col">
        <PageContainer maxWidth="desktop" className="flex grow flex-col pt-3 pb-[calc(var(--safe-area-bottom)+2.5rem)]">
          {tab === 'plans' ? (
            <ListStates
              query={{ ...query, data: query.data?.plans }}
              {...states}
              empty={
                <EmptyState
                  icon={VelmorineWorkout}
                  title="还没有训练课程，创建第一套开始跟练吧"
                  action={
                    <span className="flex gap-3">
                      <Button onClick={create}>手动创建</Button>
                      <Button variant="secondary" onClick={create}>
                        AI 编排
                      </Button>
                    </span>
                  }
                />
              }
            >
              {(plans) => (
                <div className="grid grid-cols-1 gap-stack @min-[740px]:grid-cols-2">
                  {plans.map((plan) => (
                    <WorkoutPlanCard
                      key={plan.id}
                      plan={plan}
                      isAdding={plan.id === addingId}
                      onAddToTodos={() => void add(plan)}
                      onShare={() => setShared(plan)}
                      onDelete={() => setDeleted(plan)}
                    />
                  ))}
                </div>
              )}
            </ListStates>
          ) : (
            <ListStates
              query={{ ...query, data: query.data?.sessions }}
              {...states}
              empty={<EmptyState icon={VelmorineWorkout} title="还没有训练记录，完成一次训练后这里会留下足迹" />}
            >
              {(sessions) => <WorkoutHistoryList sessions={sessions} />}
            </ListStates>
          )}
        </PageContainer>
      </div>
      <ShareWorkoutDialog plan={shared} onClose={() => setShared(undefined)} />
      <MySharesDialog open={open === 'shares'} onClose={() => setOpen(undefined)} />
      <ImportWorkoutDialog
        open={open === 'import'}
        onClose={() => setOpen(undefined)}
        onImported={({ id }) => editCourse(id)}
      />
      <DeleteConfirmDialog
        open={!!deleted}
        onOpenChange={() => deletion.isBusy || setDeleted(undefined)}
        title="删除课程"
        description="删除后课程将移入回收站，30 天内可恢复；已有训练记录保留。"
        confirm="确认删除"
        isDeleting={deletion.isBusy}
        onConfirm={() => void remove(deleted!)}
      />
    </PageLayout>
  )
}
