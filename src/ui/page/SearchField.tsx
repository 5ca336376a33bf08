import { Search, X } from 'lucide-react'
import { useRef, type ComponentProps } from 'react'
import { cn } from '@/ui/cn'
import { Input } from '@/ui/form/Input'
import { HeaderIconButton } from './HeaderIconButton'

interface SearchFieldProps extends Omit<ComponentProps<typeof Input>, 'type' | 'value' | 'onChange'> {
  'aria-label': string
  value: string
  onChange: (text: string) => void
  /** Adds a clear button while the field has text. Without it, the field has the browser's own clear button. */
  onClear?: () => void
}

/** A search field. `className` is for the box around it. */
export function SearchField({ value, onChange, onClear, className, ...rest }: SearchFieldProps) {
  const box = useRef<HTMLSpanElement>(null)
  return (
    <span ref={box} className={cn('relative block min-w-0', className)}>
      <Search
        size={16}
        aria-hidden
        className="pointer-events-none absolute top-1/2 left-3 -translate-y-1/2 text-muted-foreground"
      />
      <Input
        type={onClear ? 'text' : 'search'}
        enterKeyHint="search"
        autoComplete="off"
        value={value}
        onChange={({ target }) => onChange(target.value)}
        className={onClear ? 'px-9' : 'pl-9'}
        {...rest}
      />
      {onClear && value && (
        <HeaderIconButton
          ariaLabel="清空搜索"
          onClick={() => {
            onClear()
            // The clear button disappears. The focus moves to the field, because the user usually types the next search
            // now.
            box.current?.querySelector('input')?.focus()
          }}
          className="absolute top-1/2 right-1 -translate-y-1/2 text-muted-foreground"
        >
          <X className="size-4!" />
        </HeaderIconButton>
      )}
    </span>
  )
}
