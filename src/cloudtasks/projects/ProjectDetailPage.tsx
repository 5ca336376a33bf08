import { Ellipsis, FilePenLine, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import { useSearchParams } from 'wouter'
import { isNotFound } from '@/core/http/ApiError'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import type { Project } from '@/services/ProjectsApi'
import { useBusy } from '@/ui/form/useBusy'
import { VelmorineProject } from '@/ui/icons/brandIcons'
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from '@/ui/menus/DropdownMenu'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { CachedContentNotice } from '@/ui/overlays/offlineNotices'
import { useSheetPresentation } from '@/ui/overlays/sheetPresentation'
import { HEADER_ICON_BUTTON_CLASS, HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { PageContainer } from '@/ui/page/PageContainer'
import { PageHeader } from '@/ui/page/PageHeader'
import { PageLayout } from '@/ui/page/PageLayout'
import { RecordStates } from '@/ui/page/RecordStates'
import { Skeleton } from '@/ui/page/Skeleton'
import { ActionSheetOption } from '../rows/ActionSheetOption'
import { ProjectConversationsSection } from './list/ProjectConversationsSection'
import { ProjectDeleteSheet } from './manage/ProjectDeleteSheet'
import { deleteProject } from './manage/projectDeletion'
import { ProjectFormSheet } from './manage/ProjectFormSheet'
import { ProjectInfo } from './ProjectInfo'
import { PROJECTS_HREF } from './projectLinks'
import { useProject } from './useProjects'

const TITLE = '项目详情'
const goBack = () => navigateBack(appRouter, { fallback: PROJECTS_HREF })

/** The page of a project: its description above its conversations. */
export function ProjectDetailPage() {
  const [query] = useSearchParams()
  const id = query.get('id') ?? ''
  return <Page key={id} id={id} />
}

function Page({ id }: { id: string }) {
  const query = useProject(id)
  const isOnline = useOnlineStatus()
  const [sheet, setSheet] = useState<'edit' | 'delete'>()
  const { isBusy, run } = useBusy()
  // If the project was deleted on another device, its cached copy must not be shown.
  const isGone = isNotFound(query.error)
  const project = isGone ? undefined : query.data
  const close = () => setSheet(undefined)

  const open = (wanted: 'edit' | 'delete') => {
    if (isOnline) setSheet(wanted)
    else toast.error(wanted === 'edit' ? '编辑项目需要联网' : '删除项目需要联网')
  }
  const remove = async (toDelete: Project) => {
    if (!isOnline) {
      toast.error('删除项目需要联网')
      return
    }
    const isDeleted = await run(() => deleteProject(toDelete), '删除失败，请稍后重试')
    // `replace`: the back button must not lead to a deleted project.
    if (isDeleted) appRouter.replace(PROJECTS_HREF)
  }
  const menu = project && <MoreActions onEdit={() => open('edit')} onDelete={() => open('delete')} />
  return (
    <PageLayout
      fullHeight
      contentClassName="overflow-hidden"
      header={<PageHeader title={TITLE} onBack={goBack} actions={menu} />}
    >
      <div className="max-h-[55dvh] shrink-0 overflow-y-auto overscroll-contain border-b border-border">
        <PageContainer maxWidth="desktop" className="grid grid-cols-[minmax(0,1fr)] gap-3 py-4">
          <RecordStates
            query={{ ...query, data: project }}
            loading={<Loading />}
            failed="项目加载失败，请稍后重试"
            offline={{ description: '联网后打开过此项目，断网也能查看上次的项目信息' }}
            icon={VelmorineProject}
            gone="项目不存在或已被删除"
            exit={{ label: '返回', onPress: goBack }}
            retryLabel="重试"
          >
            {(shown) => (
              <>
                {!isOnline && <CachedContentNotice />}
                <ProjectInfo project={shown} />
              </>
            )}
          </RecordStates>
        </PageContainer>
      </div>
      {/* The conversations don't wait for the project, and are shown even if the project can't be loaded. */}
      {id && !isGone && (
        <ProjectConversationsSection projectId={id} onChange={() => void query.refresh({ force: true })} />
      )}
      <ProjectFormSheet
        // If the project was deleted elsewhere meanwhile, the form has to close: without `project` it would create a
        // new one.
        open={sheet === 'edit' && project !== undefined}
        onClose={close}
        project={project}
      />
      <ProjectDeleteSheet
        project={sheet === 'delete' ? project : undefined}
        isDeleting={isBusy}
        onClose={close}
        onConfirm={(toDelete) => void remove(toDelete)}
      />
    </PageLayout>
  )
}

const Loading = () => (
  <div role="status" aria-label="正在加载项目" className="grid gap-3">
    <Skeleton className="h-6 w-2/5" />
    <Skeleton className="h-4 w-3/5" />
    <Skeleton className="h-4 w-4/5" />
  </div>
)

function MoreActions({ onEdit, onDelete }: { onEdit: () => void; onDelete: () => void }) {
  const [isOpen, setIsOpen] = useState(false)
  const isFromBelow = useSheetPresentation() === 'bottom'
  const choose = (act: () => void) => () => {
    setIsOpen(false)
    act()
  }
  if (!isFromBelow)
    return (
      <DropdownMenu>
        <DropdownMenuTrigger aria-label="更多操作" title="更多操作" className={HEADER_ICON_BUTTON_CLASS}>
          <Ellipsis />
        </DropdownMenuTrigger>
        <DropdownMenuContent align="end">
          <DropdownMenuItem onSelect={onEdit}>
            <FilePenLine aria-hidden />
            编辑项目
          </DropdownMenuItem>
          <DropdownMenuItem variant="destructive" onSelect={onDelete}>
            <Trash2 aria-hidden />
            删除项目
          </DropdownMenuItem>
        </DropdownMenuContent>
      </DropdownMenu>
    )
  return (
    <>
      <HeaderIconButton ariaLabel="更多操作" title="更多操作" onClick={() => setIsOpen(true)}>
        <Ellipsis />
      </HeaderIconButton>
      <BottomSheet open={isOpen} onClose={() => setIsOpen(false)} title="项目操作">
        <div className="-mx-2 grid">
          <ActionSheetOption icon={FilePenLine} label="编辑项目" onClick={choose(onEdit)} />
          <ActionSheetOption icon={Trash2} label="删除项目" destructive onClick={choose(onDelete)} />
        </div>
      </BottomSheet>
    </>
  )
}
