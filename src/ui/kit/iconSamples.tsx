/*
 * Shows the brand icons in a grid, each in two sizes above its name.
 */
import * as brandIcons from '@/ui/icons/brandIcons'
import { Sample } from './Sample'

/**
 * Whatever the icon module exports is drawn here, so each export has to be an icon with a unique
 * `displayName`, the source of key and caption.
 */
export const IconSamples = () => (
  <Sample name="图标" className="grid grid-cols-[repeat(auto-fill,minmax(5.5rem,1fr))] gap-x-2 gap-y-5">
    {Object.values(brandIcons).map((Icon) => (
      <figure key={Icon.displayName} className="grid min-w-0 justify-items-center gap-1.5">
        <span className="flex items-center gap-2">
          <Icon size={32} strokeWidth={1.2} />
          <Icon size={20} tone="mono" className="text-muted-foreground" />
        </span>
        <figcaption className="w-full truncate text-center text-2xs text-muted-foreground">
          {Icon.displayName.replace('Velmorine', '')}
        </figcaption>
      </figure>
    ))}
  </Sample>
)
