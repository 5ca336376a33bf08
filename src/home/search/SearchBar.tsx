import { Search, X } from 'lucide-react'
import type { FormEvent, Ref } from 'react'
import { Input } from '@/ui/form/Input'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'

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
    <form role="search" className="relative min-w-0 flex-1" onSubmit={submit}>
      <Search size={16} className="absolute top-1/2 left-3 -translate-y-1/2 text-muted-foreground" aria-hidden />
      <Input
        ref={inputRef}
        enterKeyHint="search"
        autoComplete="off"
        placeholder={label}
        aria-label={label}
        value={value}
        onChange={({ target }) => onChange(target.value)}
        className="px-9"
      />
      {value && (
        <HeaderIconButton
          ariaLabel="清空搜索"
          onClick={onClear}
          className="absolute top-1/2 right-1 -translate-y-1/2 text-muted-foreground"
        >
          <X className="size-4!" />
        </HeaderIconButton>
      )}
    </form>
  )
}
