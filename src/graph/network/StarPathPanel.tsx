/*
 * Lets the user choose the end star of a path and reports how the lookup went. While no target is
 * set, the search text feeds `useStarSearch`, and a click on a result hands that star to
 * `findPath`. From then on, `route` decides what is shown, until `clear` brings the search field
 * back. The panel's own state is just the search text; the path belongs to the caller that passes
 * `query`.
 */
import { X } from 'lucide-react'
import { useState } from 'react'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import type { GraphNode } from '@/services/GraphApi'
import { Button } from '@/ui/form/Button'
import { ListGroup, ListRow } from '@/ui/page/ListGroup'
import { SearchField } from '@/ui/page/SearchField'
import { NAMELESS_STAR } from '../stars/starLabels'
import { useStarSearch } from '../stars/useStarSearch'
import type { useStarPathQuery } from './useStarPathQuery'

interface StarPathPanelProps {
  centre: GraphNode | undefined
  query: ReturnType<typeof useStarPathQuery>
  /** Number of stars on the path that the map doesn't show. */
  outsideCount: number
}

/** Finds a path from the star in the centre to one that the user searches for. */
export function StarPathPanel({ centre, query, outsideCount }: StarPathPanelProps) {
  const isOnline = useOnlineStatus()
  const [search, setSearch] = useState('')
  const { stars, notice } = useStarSearch(search, 8)
  const { route, findPath, clear } = query
  const { target, path, message, isLoading } = route
  // Loading comes first, then a message, then the step count. With 3 steps and an `outsideCount`
  // of 0 the text is `共 3 步`. With a count of 2 the hint about stars outside the view is added,
  // but not the number itself.
  const note = isLoading
    ? '正在查询路径…'
    : (message ?? (path && `共 ${path.steps} 步${outsideCount ? '，部分路径经过当前视图之外的岚汐，未高亮' : ''}`))
  return (
    <div className="pb-3 text-sm">
      <div className="flex min-h-control flex-wrap items-center gap-x-2 gap-y-1">
        <span className="text-xs text-muted-foreground">起点</span>
        <b className="max-w-40 truncate">{centre?.name || '当前岚汐'}</b>
        <span aria-hidden className="text-muted-foreground">
          →
        </span>
        {target ? (
          <span className="inline-flex h-9 max-w-48 items-center rounded-full bg-fill pl-3.5">
            <span className="truncate">{target.name || NAMELESS_STAR}</span>
            <Button variant="ghost" size="icon-sm" aria-label="清除终点" className="rounded-full" onClick={clear}>
              <X size={14} aria-hidden />
            </Button>
          </span>
        ) : (
          <SearchField
            aria-label="搜索终点岚汐"
            placeholder={isOnline ? '搜索终点岚汐' : '离线状态下无法搜索'}
            disabled={!isOnline}
            value={search}
            onChange={setSearch}
            className="min-w-44 grow md:max-w-80"
          />
        )}
        {note && (
          <p role="status" className="text-xs text-muted-foreground tabular-nums max-md:ml-auto">
            {note}
          </p>
        )}
      </div>
      {!isOnline && <p className="pt-1.5 text-xs text-muted-foreground">路径查询需要联网，已缓存的关系仍可查看</p>}
      {!target && isOnline && notice && (
        <p role="status" className="pt-1.5 text-xs text-muted-foreground">
          {notice}
        </p>
      )}
      {!target && stars.length > 0 && (
        <ListGroup className="mt-2 max-h-60 overflow-y-auto rounded-card">
          {stars.map((star) => (
            <ListRow
              key={star.id}
              title={star.name || NAMELESS_STAR}
              onClick={() => {
                // The search field is unmounted while a target is set, but its text lives here.
                // Without this reset, the old text and results would be back after `clear`.
                setSearch('')
                // The promise can be dropped, because a failed request ends up in `route.message`
                // instead of rejecting.
                void findPath(star)
              }}
            />
          ))}
        </ListGroup>
      )}
    </div>
  )
}
