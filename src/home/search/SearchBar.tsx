import type { FormEvent, Ref } from 'react'
import { SearchField } from '@/ui/page/SearchField'

interface SearchBarProps {
  scopeLabel: string
  value: string
  inputRef: Ref<HTMLInputElement>
  onChange: (text: string) => void
  onSubmit: () => void
  onClear: () => void
}

export function SearchBar({ scopeLabel, value, inputRef, onChange, onSubmit, onClear }: SearchBarProps) {
  const label = `搜索${scopeLabel === '全部' ? '全部内容' : scopeLabel}`
  const submit = (event: FormEvent) => {
    event.preventDefault()
    onSubmit()
  }
  return (
    <form role="search" className="min-w-0 flex-1" onSubmit={submit}>
      <SearchField
        ref={inputRef}
        placeholder={label}
        aria-label={label}
        value={value}
        onChange={onChange}
        onClear={onClear}
      />
    </form>
  )
}
