import { Spinner } from '@/ui/page/Spinner'

/** Floats over a conversation while older messages are being loaded. */
export const LoadingMoreChip = () => (
  <p data-surface="raised" className="flex items-center gap-2 rounded-full px-3 py-1 text-xs">
    <Spinner />
    加载更多...
  </p>
)
