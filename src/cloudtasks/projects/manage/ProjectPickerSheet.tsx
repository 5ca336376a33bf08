import { Check, Folder } from 'lucide-react'
import { useState } from 'react'
import type { Project } from '@/services/ProjectsApi'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { SearchField } from '@/ui/page/SearchField'

interface ProjectPickerSheetProps {
  projects: readonly Project[]
  selectedId: string
  onSelect: (id: string) => void
  onClose: () => void
}

const PAGE_SIZE = 25

/** Lets the user choose a project. The sheet is open while this component is rendered. */
export function ProjectPickerSheet({ projects, selectedId, onSelect, onClose }: ProjectPickerSheetProps) {
  const [query, setQuery] = useState('')
  const [page, setPage] = useState(0)
  const word = query.trim().toLocaleLowerCase()
  const found = projects.filter(({ name }) => name.toLocaleLowerCase().includes(word))
  const sorted = [...found.filter(({ id }) => id === selectedId), ...found.filter(({ id }) => id !== selectedId)]
  const lastPage = Math.max(Math.ceil(sorted.length / PAGE_SIZE) - 1, 0)
  const shownPage = Math.min(page, lastPage)
  return (
    <BottomSheet open onClose={onClose} title="选择项目" ariaLabel="选择项目">
      {projects.length > PAGE_SIZE && (
        <SearchField
          aria-label="搜索项目"
          placeholder="搜索项目"
          value={query}
          onChange={(text) => {
            setQuery(text)
            setPage(0)
          }}
          className="mb-2"
        />
      )}
      {!sorted.length && <p className="py-8 text-center text-sm text-muted-foreground">没有匹配的项目</p>}
      <div className="-mx-2 grid grid-cols-[minmax(0,1fr)]">
        {sorted.slice(shownPage * PAGE_SIZE, (shownPage + 1) * PAGE_SIZE).map(({ id, name }) => (
          <button
            key={id}
            type="button"
            aria-pressed={id === selectedId}
            onClick={() => onSelect(id)}
            className={cn(
              'flex min-h-row items-center gap-3 rounded-control px-2 text-left hover:bg-fill',
              id === selectedId && 'bg-primary-soft',
            )}
          >
            <Folder size={20} strokeWidth={1.5} aria-hidden className="shrink-0" />
            <span className="min-w-0 flex-1 truncate">{name}</span>
            {id === selectedId && <Check size={18} aria-hidden className="shrink-0 text-primary" />}
          </button>
        ))}
      </div>
      {lastPage > 0 && (
        <div className="flex justify-between pt-2">
          <Button variant="ghost" size="sm" disabled={!shownPage} onClick={() => setPage(shownPage - 1)}>
            上一页
          </Button>
          <Button variant="ghost" size="sm" disabled={shownPage === lastPage} onClick={() => setPage(shownPage + 1)}>
            下一页
          </Button>
        </div>
      )}
    </BottomSheet>
  )
}
