import { ArrowDown, ArrowUp, Plus, Trash2 } from 'lucide-react'
import { useState } from 'react'
import type { WorkspacePage } from '@/services/workspaceRecords'
import { Button } from '@/ui/form/Button'
import { Input } from '@/ui/form/Input'
import { MAX_PAGE_LABEL_LENGTH, MAX_PAGES } from '../spec/composeSpec'
import type { WorkspaceComposer } from './useWorkspaceComposer'

const BLOCK_TYPE_NAMES: Partial<Record<string, string>> = {
  list: '列表',
  board: '看板',
  funnel: '漏斗',
  stats: '统计',
  form: '录入',
  counter: '计数',
  timer: '计时',
  chart: '趋势',
  ui: 'UI',
}

interface ComposerPageTabProps {
  page?: WorkspacePage
  pagesCount: number
  composer: Pick<WorkspaceComposer, 'remove' | 'move' | 'createPage'>
}

/** The blocks of the current page, which can be moved and removed, and a form that adds a page. */
export function ComposerPageTab({ page, pagesCount, composer }: ComposerPageTabProps) {
  const [name, setName] = useState('')
  const blocks = page?.blocks ?? []
  return (
    <>
      {blocks.length ? (
        <ul className="rounded-card bg-fill">
          {blocks.map(({ id, title, type }, at) => (
            <li
              key={id}
              className="flex min-h-row items-center gap-1 border-border py-1.5 pr-1.5 pl-3 not-first:border-t"
            >
              <span className="min-w-0 grow">
                <span className="block truncate text-sm">{title}</span>
                <span className="block text-xs text-muted-foreground">{BLOCK_TYPE_NAMES[type] ?? type}</span>
              </span>
              <Button
                variant="ghost"
                size="icon-sm"
                aria-label={`上移${title}`}
                disabled={at === 0}
                onClick={() => composer.move(id, -1)}
              >
                <ArrowUp size={18} aria-hidden />
              </Button>
              <Button
                variant="ghost"
                size="icon-sm"
                aria-label={`下移${title}`}
                disabled={at === blocks.length - 1}
                onClick={() => composer.move(id, 1)}
              >
                <ArrowDown size={18} aria-hidden />
              </Button>
              <Button variant="ghost" size="icon-sm" aria-label={`删除${title}`} onClick={() => composer.remove(id)}>
                <Trash2 size={18} aria-hidden />
              </Button>
            </li>
          ))}
        </ul>
      ) : (
        <p className="py-8 text-center text-sm text-balance wrap-anywhere break-keep text-muted-foreground">
          这一页还是空的，去「数据组件」里挑一个组件吧。
        </p>
      )}
      <form
        className="flex gap-2"
        onSubmit={(event) => {
          event.preventDefault()
          composer.createPage(name)
          setName('')
        }}
      >
        <Input
          aria-label="新页面名称"
          placeholder="新页面名称"
          maxLength={MAX_PAGE_LABEL_LENGTH}
          value={name}
          onChange={({ target }) => setName(target.value)}
        />
        <Button type="submit" variant="outline" disabled={!name.trim() || pagesCount >= MAX_PAGES}>
          <Plus size={16} aria-hidden />
          新建
        </Button>
      </form>
      <p className="text-xs text-muted-foreground">一级页签按顺序左右滑动；保存后才会替换线上工作台。</p>
    </>
  )
}
