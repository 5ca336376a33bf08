import { useEffect, useEffectEvent, useState } from 'react'
import { Button } from '@/ui/form/Button'
import { SearchField } from '@/ui/page/SearchField'

const PAUSE_MS = 300

interface TaskSearchBarProps {
  /** The search word when the bar opens. */
  keyword: string
  /** Called shortly after the last keystroke, or at once by Enter. */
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
      <SearchField
        autoFocus
        placeholder="搜索任务标题或需求"
        aria-label="搜索云任务"
        value={text}
        onChange={setText}
        onClear={() => setText('')}
        className="grow"
      />
      <Button variant="ghost" onClick={onClose}>
        取消
      </Button>
    </form>
  )
}
