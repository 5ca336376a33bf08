import { Button } from '@/ui/form/Button'

interface InboxStatusProps {
  /** The row's items; nothing before the first answer. */
  items: readonly unknown[] | undefined
  /** As `useLocalFirstQuery` answers. */
  query: { isInitialLoading: boolean; error: unknown; refresh: (options: { force: boolean }) => unknown }
  empty: string
}

/** Says in one line why a row among the tasks lists nothing, or not the latest. */
export function InboxStatus({ items, query, empty }: InboxStatusProps) {
  const { isInitialLoading, error, refresh } = query
  if (items?.length && !error) return null
  return (
    <p role="status" className="flex items-center gap-2 py-2 text-sm text-muted-foreground">
      {error ? '加载失败' : isInitialLoading ? '加载中…' : items ? empty : '暂无可用数据'}
      {!!error && (
        <Button variant="secondary" size="sm" onClick={() => void refresh({ force: true })}>
          重试
        </Button>
      )}
    </p>
  )
}
