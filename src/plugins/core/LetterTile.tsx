import { useState } from 'react'
import { cn } from '@/ui/cn'

interface LetterTileProps {
  name: string
  otherwise: string
  /** The URL of a logo. It covers the letter once it has loaded. */
  picture?: string
  isLarge?: boolean
}

/** Shows a logo, or the first letter of the name if there is no logo. */
export function LetterTile({ name, otherwise, picture, isLarge = false }: LetterTileProps) {
  const [hasFailed, setHasFailed] = useState(false)
  return (
    <span
      aria-hidden
      className={cn(
        'relative grid shrink-0 place-items-center overflow-hidden bg-(--theme-icon-tile) font-semibold',
        isLarge ? 'size-11 rounded-control' : 'size-8.5 rounded-inner',
      )}
    >
      {Array.from(name.trim())[0] ?? otherwise}
      {picture && !hasFailed && (
        <img
          src={picture}
          alt=""
          className="absolute inset-0 size-full object-cover"
          onError={() => setHasFailed(true)}
        />
      )}
    </span>
  )
}
