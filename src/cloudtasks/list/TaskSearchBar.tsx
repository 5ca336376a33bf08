import { Search, X } from 'lucide-react'
import { useEffect, useEffectEvent, useState } from 'react'
import { Button } from '@/ui/form/Button'
import { Input } from '@/ui/form/Input'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'

const PAUSE_MS = 300

interface TaskSearchBarProps {
  /** In force when the bar opens. */
  keyword: string
  /** Counts a moment after the last key, or at once by Enter. */
  onSearch: (keyword: string) => void
  onClose: () => void
}

export function TaskSearchBar({ keyword, onSearch, onClose }: TaskSearchBarProps) {
  const [text, setText] = useState(keyword)
  const word = text.trim()
  const search = useEffectEvent(() => {
    if (word !== keyword) onSearch(word)
  })
  useEffect(() => {
    const timer = setTimeout(() => search(), word ? PAUSE_MS : 0)
    return () => clearTimeout(timer)
  }, [word])
  return (
    <form
      role="search"
      className="flex items-center gap-1"
      onSubmit={(event) => {
        event.preventDefault()
        if (word !== keyword) onSearch(word)
      }}
    >
      <div className="relative min-w-0 grow">
        <Search size={16} className="absolute top-1/2 left-3 -translate-y-1/2 text-muted-foreground" aria-hidden />
        <Input
          autoFocus
          enterKeyHint="search"
          autoComplete="off"
          placeholder="搜索任务标题或需求"
          aria-label="搜索云任务"
          value={text}
          onChange={({ target }) => setText(target.value)}
          className="px-9"
        />
        {text && (
          <HeaderIconButton
            ariaLabel="清空搜索"
            onClick={() => setText('')}
            className="absolute top-1/2 right-1 -translate-y-1/2 text-muted-foreground"
          >
            <X className="size-4!" />
          </HeaderIconButton>
        )}
      </div>
      <Button variant="ghost" onClick={onClose}>
        取消
      </Button>
    </form>
  )
}
