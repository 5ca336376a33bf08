import { Shield } from 'lucide-react'
import { summarizeJobPermissions, type JobPermissions } from '@/settings/permissions/jobPermissions'
import { cn } from '@/ui/cn'
import { TOUCH_AREA } from '@/ui/form/touchArea'
import { VelmorineProject } from '@/ui/icons/brandIcons'
import { ListGroup, ListRow } from '@/ui/page/ListGroup'

const EXAMPLES = [
  '帮我写一份 3000 字的行业分析长文，带小标题和数据引用',
  '用单文件 HTML 做一个产品落地页，手机端也要好看',
  '整理我网盘里的表格数据，输出一份分析报告',
]

interface NewTaskEmptyStateProps {
  setInput: (text: string) => void
  /** `undefined` until the user's defaults are loaded. */
  permissions: JobPermissions | undefined
  onOpenPermissions: () => void
  /** The project in which the task will run. `name` is missing while it is loading. */
  project?: { name?: string }
}

/** Shown on the page of a new task: example requests and the task's settings. */
export const NewTaskEmptyState = ({ setInput, permissions, onOpenPermissions, project }: NewTaskEmptyStateProps) => (
  <div className="grid gap-5 pb-2 md:my-auto">
    <header>
      <h2 className="text-2xl font-semibold">需要我为你做什么？</h2>
      <p className="mt-1.5 text-sm text-balance wrap-anywhere break-keep text-muted-foreground">
        可以写长文档、做网页、整理数据；也可以直接发图片、文件或网盘素材给我参考。
      </p>
    </header>
    <div className="flex flex-wrap gap-2">
      {EXAMPLES.map((example) => (
        <button
          key={example}
          type="button"
          data-testid="example-task-chip"
          onClick={() => setInput(example)}
          className={cn(
            'ui-control min-h-control-sm rounded-[1.375rem] bg-fill px-3.5 py-1.5 text-left text-sm wrap-anywhere break-keep hover:bg-fill-hover',
            TOUCH_AREA,
          )}
        >
          {example}
        </button>
      ))}
    </div>
    <ListGroup>
      {project && (
        <ListRow
          icon={<VelmorineProject />}
          title="项目任务"
          description={`${project.name ?? '加载中…'} · 在云电脑环境执行`}
        />
      )}
      <ListRow
        icon={<Shield strokeWidth={1.75} />}
        title="任务权限"
        description={permissions ? summarizeJobPermissions(permissions) : '沿用你的默认权限'}
        onClick={onOpenPermissions}
      />
    </ListGroup>
  </div>
)
