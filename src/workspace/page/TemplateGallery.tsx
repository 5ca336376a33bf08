import { ArrowUpRight, Blocks, LayoutDashboard } from 'lucide-react'
import type { WorkspaceTemplate } from '@/services/workspaceRecords'
import { Button } from '@/ui/form/Button'

interface TemplateGalleryProps {
  templates: readonly WorkspaceTemplate[]
  busy: boolean
  onTry: (template: WorkspaceTemplate) => void
  /** Asks the assistant to build a workspace, starting from an example request. */
  onBlank: () => void
  /** Opens the component library to build a workspace by hand. */
  onBuild: () => void
}

const DISPLAY_NAMES: Partial<Record<string, string>> = {
  study: '考研手账',
  teacher: '教师备课',
  product: '产品迭代',
  developer: '开发日志',
  opc: '一人公司',
  baby: '宝宝照护',
}

/** Page names that most templates have. They are left out of a template's short description. */
const COMMON_LABELS = ['今日', '总览', '概览']

/** Templates that the user can try, and two other ways to create a workspace. */
export function TemplateGallery({ templates, busy, onTry, onBlank, onBuild }: TemplateGalleryProps) {
  return (
    <section aria-label="工作台模板">
      <header className="grid grid-cols-[minmax(0,1fr)_auto] items-center gap-x-3 gap-y-1 pb-5">
        <h2 className="text-lg font-semibold">选一个工作台</h2>
        <Button variant="outline" size="sm" className="font-normal" disabled={busy} onClick={onBlank}>
          改写读书示例
        </Button>
        <p className="col-span-2 text-sm text-muted-foreground">点开就能用示例试记，喜欢再留下。</p>
      </header>
      <div className="grid grid-cols-2 gap-x-3 gap-y-5 tablet:grid-cols-3 tablet:gap-x-4 tablet:gap-y-6">
        {templates.map((template) => (
          <TemplateCard key={template.id} template={template} disabled={busy} onTry={onTry} />
        ))}
      </div>
      <p className="flex justify-end pt-4">
        <Button
          variant="ghost"
          size="sm"
          className="font-normal text-muted-foreground"
          disabled={busy}
          onClick={onBuild}
        >
          <Blocks size={16} aria-hidden />
          用组件拼装
        </Button>
      </p>
    </section>
  )
}

interface TemplateCardProps {
  template: WorkspaceTemplate
  disabled: boolean
  onTry: (template: WorkspaceTemplate) => void
}

function TemplateCard({ template, disabled, onTry }: TemplateCardProps) {
  const { id, spec, description } = template
  const known = DISPLAY_NAMES[id]
  const name = known ?? spec.title
  const labels = spec.pages.map(({ label }) => label).filter((label) => !COMMON_LABELS.includes(label))
  return (
    <button
      type="button"
      aria-label={known ? `试玩${spec.title}：${known}` : `试玩${name}`}
      disabled={disabled}
      onClick={() => onTry(template)}
      className="ui-pressable grid content-start gap-0.5 rounded-card text-left disabled:cursor-not-allowed"
    >
      <span className="mb-2 grid aspect-3/2 place-items-center overflow-hidden rounded-card bg-fill">
        {known ? (
          <img
            src={`/workspace-covers/${id}.webp`}
            alt=""
            width={600}
            height={400}
            className="size-full object-cover"
          />
        ) : (
          <LayoutDashboard size={48} strokeWidth={1} aria-hidden className="text-muted-foreground" />
        )}
      </span>
      <span className="flex items-center justify-between gap-2 px-1">
        <span className="truncate text-sm font-semibold">{name}</span>
        <ArrowUpRight size={16} aria-hidden className="shrink-0 text-muted-foreground" />
      </span>
      <span className="truncate px-1 text-xs text-muted-foreground">
        {labels.slice(0, 3).join(' · ') || description}
      </span>
    </button>
  )
}
