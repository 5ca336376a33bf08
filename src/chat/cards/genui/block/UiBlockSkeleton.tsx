import { Surface } from '@/ui/overlays/Surface'

/** Shown in place of a generated block until its first part has arrived. */
export const UiBlockSkeleton = () => (
  <Surface aria-hidden className="flex flex-col gap-2.5 rounded-card p-3">
    {['w-24', 'w-full', 'w-2/3'].map((width) => (
      <span key={width} className={`h-3.5 animate-breathe rounded-inner bg-fill ${width}`} />
    ))}
  </Surface>
)
