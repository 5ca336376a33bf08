import { cn } from '@/ui/cn'
import type { useAssetMention } from './useAssetMention'

export function AssetMentionMenu({ items, activeIndex, setActive, choose }: ReturnType<typeof useAssetMention>) {
  return (
    <div
      role="listbox"
      aria-label="添加"
      data-surface="overlay"
      className="absolute inset-x-0 bottom-full mb-2 rounded-card p-1.5"
    >
      <p className="px-2.5 py-1.5 text-xs text-muted-foreground">添加</p>
      {items.map((item, index) => (
        <button
          key={item.id}
          type="button"
          role="option"
          aria-selected={index === activeIndex}
          onPointerDown={(event) => event.preventDefault()}
          onPointerEnter={() => setActive(index)}
          onClick={() => choose(item)}
          className={cn(
            'flex min-h-touch w-full items-center gap-2.5 rounded-inner px-2.5 py-1.5 text-left',
            index === activeIndex && 'bg-fill',
          )}
        >
          <item.icon size={20} aria-hidden className="shrink-0 text-muted-foreground" />
          <span className="min-w-0">
            <span className="block text-sm">{item.label}</span>
            <span className="block text-xs text-muted-foreground">{item.description}</span>
          </span>
        </button>
      ))}
      {!items.length && <p className="px-2.5 py-2 text-sm text-muted-foreground">没有匹配的资产</p>}
    </div>
  )
}
