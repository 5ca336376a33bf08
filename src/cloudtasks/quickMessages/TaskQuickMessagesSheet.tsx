import { Plus, RotateCcw } from 'lucide-react'
import { useState } from 'react'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { UsersApi, type CustomFunction } from '@/services/UsersApi'
import { Button } from '@/ui/form/Button'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { CustomQuickFunctionEditor } from './CustomQuickFunctionEditor'
import { QuickFunctionMark } from './QuickFunctionMark'

interface TaskQuickMessagesSheetProps {
  onClose: () => void
  /** Puts the text into the composer. It isn't sent, so that the user can change it. */
  onPickPrompt: (prompt: string) => void
}

/** The user's saved texts for instructions that are often needed. */
export function TaskQuickMessagesSheet({ onClose, onPickPrompt }: TaskQuickMessagesSheetProps) {
  const query = useLocalFirstQuery({
    key: ['custom-functions', 'list'],
    schema: 1,
    fetcher: UsersApi.listCustomFunctions,
  })
  const functions = query.data ?? []
  const isOnline = useOnlineStatus()
  /** The quick message in the editor: null for a new one, undefined while the editor is closed. */
  const [edited, setEdited] = useState<CustomFunction | null>()
  const refresh = () => query.refresh({ force: true })
  if (edited !== undefined)
    return (
      <CustomQuickFunctionEditor
        key={edited?.id}
        edited={edited}
        existing={functions}
        onEdit={setEdited}
        onChanged={refresh}
        onClose={() => setEdited(undefined)}
      />
    )
  return (
    <BottomSheet
      open
      onClose={onClose}
      title="快捷消息"
      ariaLabel="快捷消息"
      headerActions={
        <Button variant="ghost" size="sm" aria-label="创建自定义功能" onClick={() => setEdited(null)}>
          <Plus size={16} aria-hidden />
          自定义
        </Button>
      }
    >
      <ul className="-mx-2 grid">
        {functions.map(({ id, name, icon, prompt }) => (
          <li key={id}>
            <button
              type="button"
              aria-label={`使用快捷消息：${name}`}
              onClick={() => {
                onPickPrompt(prompt)
                onClose()
              }}
              className="flex min-h-touch w-full items-center gap-3 rounded-control px-2 py-2.5 text-left hover:bg-fill"
            >
              <QuickFunctionMark icon={icon} />
              <span className="min-w-0">
                <span className="block truncate text-sm font-semibold">{name}</span>
                <span className="line-clamp-2 text-xs text-muted-foreground">{prompt}</span>
              </span>
            </button>
          </li>
        ))}
      </ul>
      <div className="grid justify-items-center gap-3 py-6 text-sm text-muted-foreground empty:hidden">
        {query.error || (!query.data && !isOnline) ? (
          <>
            快捷消息加载失败
            <Button variant="secondary" size="sm" busy={query.isRefreshing} onClick={() => void refresh()}>
              {!query.isRefreshing && <RotateCcw size={14} aria-hidden />}
              重试
            </Button>
          </>
        ) : query.isInitialLoading ? (
          '正在加载快捷消息…'
        ) : (
          !functions.length && '还没有快捷消息'
        )}
      </div>
    </BottomSheet>
  )
}
