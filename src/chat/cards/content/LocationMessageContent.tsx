/*
 * Draws a location as a card with name and address, wrapped in a link that carries the coordinates
 * and the name to a map page.
 */
import { ExternalLink, MapPin } from 'lucide-react'
import { cn } from '@/ui/cn'
import { Surface } from '@/ui/overlays/Surface'
import { MESSAGE_CARD_CLASS, MESSAGE_CARD_CLICKABLE_CLASS } from '../MessageCardShell'
import { IconTile } from './IconTile'
import type { MessageContentProps } from './MessageContent'

/**
 * The environment variable replaces the default address. The query is appended after a "?", so the
 * value must not contain one already.
 */
const MAP_MARKER_URL: string = import.meta.env.VITE_MAP_MARKER_URL ?? 'https://uri.amap.com/marker'

/** A message with a location, which opens on a map in a new window. */
export function LocationMessageContent({ message, isUser }: MessageContentProps) {
  const { locationName, address, latitude = 0, longitude = 0 } = message
  // `||` also skips empty strings. If the address ends up as the name, the second line is left
  // out.
  const name = locationName || address || '位置'
  // The longitude comes first. `URLSearchParams` also escapes the values, so 116.4 and 39.9 become
  // `position=116.4%2C39.9`.
  const query = new URLSearchParams({ position: `${longitude},${latitude}`, name })
  return (
    <a
      href={`${MAP_MARKER_URL}?${query.toString()}`}
      target="_blank"
      rel="noopener noreferrer"
      className="w-72 max-w-full"
    >
      <Surface
        className={cn(
          MESSAGE_CARD_CLASS,
          MESSAGE_CARD_CLICKABLE_CLASS,
          'flex items-center gap-3',
          isUser && 'border-transparent bg-(--bubble-user) text-(--bubble-user-foreground)',
        )}
      >
        <IconTile icon={MapPin} className="bg-fill text-primary" />
        <span className="min-w-0 flex-1">
          <span className="block truncate">{name}</span>
          {address && address !== name && (
            <span className="block truncate text-xs text-muted-foreground">{address}</span>
          )}
        </span>
        <ExternalLink size={16} aria-hidden className="shrink-0 text-muted-foreground" />
      </Surface>
    </a>
  )
}
