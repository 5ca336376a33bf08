import { EyeOff } from 'lucide-react'
import { ChatCard } from '@/chat/cards/ChatCard'
import { twoDigits } from '@/core/text/twoDigits'
import type { Specimen } from './specimens/Specimen'
import { WebPageSpecimen } from './WebPageSpecimen'

/** A sample card, drawn by the same component as in the chat. It can't be operated. */
export function CardSpecimen({ specimen, position }: { specimen: Specimen; position: number }) {
  const { name, description, tags, card } = specimen
  return (
    <article className="flex min-w-0 flex-col gap-3">
      <header className="flex items-start gap-3">
        <span className="pt-0.5 text-xs text-muted-foreground tabular-nums">{twoDigits(position)}</span>
        <div className="flex min-w-0 flex-1 flex-col gap-1.5">
          <div className="flex items-baseline gap-3">
            <h3 className="min-w-0 grow truncate font-semibold">{name}</h3>
            <span className="flex shrink-0 items-center gap-1 text-2xs text-muted-foreground">
              <EyeOff size={12} aria-hidden />
              只读示例
            </span>
          </div>
          <p className="text-sm text-muted-foreground">{description}</p>
          <ul className="flex flex-wrap gap-1.5 text-2xs text-muted-foreground">
            {tags.map((tag) => (
              <li key={tag} className="rounded-full bg-fill px-2 py-px">
                {tag}
              </li>
            ))}
          </ul>
        </div>
      </header>
      <div inert aria-hidden className="pointer-events-none min-w-0 select-none">
        {card.type === 'webpage' ? <WebPageSpecimen title={String(card.title)} /> : <ChatCard card={card} inChat />}
      </div>
    </article>
  )
}
