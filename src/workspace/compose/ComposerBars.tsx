import { Plus } from 'lucide-react'
import { Button } from '@/ui/form/Button'
import { Surface } from '@/ui/overlays/Surface'

/** Tells the user that the page is an unsaved draft, and reopens the component library. */
export const ComposerBanner = ({ pageLabel = '页面', onAdd }: { pageLabel?: string; onAdd: () => void }) => (
  <Surface className="flex items-center gap-3 rounded-card py-2.5 pr-2.5 pl-4">
    <p className="min-w-0 grow text-sm text-balance wrap-anywhere break-keep">
      正在拼装「{pageLabel}」，保存后才会生效
    </p>
    <Button variant="outline" size="sm" onClick={onAdd}>
      <Plus size={16} aria-hidden />
      添加组件
    </Button>
  </Surface>
)

interface ComposerFooterProps {
  busy: boolean
  canWork: boolean
  onCancel: () => void
  onSave: () => void
}

export const ComposerFooter = ({ busy, canWork, onCancel, onSave }: ComposerFooterProps) => (
  <div
    data-keep-clear="edge"
    className="sticky bottom-(--mobile-tabbar-height) z-sticky -mx-gutter mt-auto flex gap-2 border-t border-border bg-background px-gutter py-3 tablet:justify-end"
  >
    <Button variant="outline" disabled={busy} onClick={onCancel}>
      取消
    </Button>
    <Button className="grow tablet:grow-0" disabled={!canWork} busy={busy} onClick={onSave}>
      {busy ? '保存中…' : '保存并生效'}
    </Button>
  </div>
)
