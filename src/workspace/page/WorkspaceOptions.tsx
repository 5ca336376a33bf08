import { Ellipsis, Sparkles } from 'lucide-react'
import { Button } from '@/ui/form/Button'
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from '@/ui/menus/DropdownMenu'
import { HEADER_ICON_BUTTON_CLASS, HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { HeaderSearchButton } from '@/ui/page/HeaderSearchButton'

interface WorkspaceOptionsProps {
  /** Shows the full menu. False in a template or preview, and as long as the user has no workspace. */
  tools: boolean
  /** Whether there is a workspace that the assistant can change. */
  edit: boolean
  busy: boolean
  apply?: { label: string; disabled: boolean; onClick: () => void }
  onGallery: () => void
  onBuilder: () => void
  onHistory: () => void
  onEdit: () => void
  onSearch?: () => void
  searchLabel: string
}

/** The actions at the right of the workspace's header. */
export function WorkspaceOptions(props: WorkspaceOptionsProps) {
  const { tools, edit, busy, apply, onEdit, onSearch } = props
  return (
    <>
      {tools ? (
        <DropdownMenu>
          <DropdownMenuTrigger aria-label="工作台选项" className={HEADER_ICON_BUTTON_CLASS}>
            <Ellipsis />
          </DropdownMenuTrigger>
          <DropdownMenuContent align="end">
            <DropdownMenuItem onSelect={props.onBuilder}>组件库</DropdownMenuItem>
            <DropdownMenuItem onSelect={props.onGallery}>选择模板</DropdownMenuItem>
            <DropdownMenuItem onSelect={props.onHistory}>版本历史</DropdownMenuItem>
            {edit && (
              <DropdownMenuItem disabled={busy} onSelect={onEdit}>
                和 AI 修改
              </DropdownMenuItem>
            )}
          </DropdownMenuContent>
        </DropdownMenu>
      ) : (
        edit && (
          <HeaderIconButton ariaLabel="和 AI 修改" title="和 AI 修改" busy={busy} onClick={onEdit}>
            <Sparkles />
          </HeaderIconButton>
        )
      )}
      {onSearch && <HeaderSearchButton ariaLabel={props.searchLabel} onClick={onSearch} />}
      {apply && (
        <Button
          size="sm"
          className="mr-[calc(var(--gutter)-.375rem)] ml-1 tablet:mr-2"
          disabled={apply.disabled}
          onClick={apply.onClick}
        >
          {apply.label}
        </Button>
      )}
    </>
  )
}
