import { Button } from '@/ui/form/Button'

interface InboxStatusProps {
  /** The items of the section; `undefined` until they are loaded. */
  items: readonly unknown[] | undefined
  /** The result of `useLocalFirstQuery`. */
  query: { isInitialLoading: boolean; error: unknown; refresh: (options: { force: boolean }) => unknown }
  empty: string
}

/** Says in one line why a section of the task list is empty or outdated. */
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
