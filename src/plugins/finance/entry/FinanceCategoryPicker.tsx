import type { FinanceCategory } from '@/services/financeApi'
import { cn } from '@/ui/cn'
import { FinanceCategoryIcon } from '../FinanceCategoryIcon'

interface FinanceCategoryPickerProps {
  categories: readonly FinanceCategory[]
  /** The name of the selected category. */
  category: string
  onSelect: (name: string) => void
}

export const FinanceCategoryPicker = ({ categories, category, onSelect }: FinanceCategoryPickerProps) => (
  <fieldset>
    <legend className="pb-1.5 text-sm">分类</legend>
    <div className="grid grid-cols-3 gap-2 lg:grid-cols-4">
      {categories.map(({ name, icon }) => (
        <button
          key={name}
          type="button"
          title={name}
          aria-pressed={name === category}
          onClick={() => onSelect(name)}
          className={cn(
            'grid min-h-16 min-w-0 content-center justify-items-center gap-1.5 rounded-control border border-transparent px-2 text-xs transition-colors',
            name === category ? 'border-primary-line bg-primary-soft' : 'bg-fill hover:bg-fill-hover',
          )}
        >
          <FinanceCategoryIcon name={name} icon={icon} size={20} />
          <span className="max-w-full truncate">{name}</span>
        </button>
      ))}
    </div>
  </fieldset>
)
