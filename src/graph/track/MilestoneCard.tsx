import { ArrowUpRight, Calendar, Pencil, Trash2 } from 'lucide-react'
import type { CSSProperties } from 'react'
import { Link } from 'wouter'
import { useToday } from '@/core/activity/useToday'
import { formatDateKey, formatDateKeyLabel } from '@/core/text/dateTexts'
import type { Milestone } from '@/services/MilestonesApi'
import { Button } from '@/ui/form/Button'
import { Surface } from '@/ui/overlays/Surface'
import { categoryOf, sourceOf } from './milestoneTexts'
import './starTrack.css'

interface MilestoneCardProps {
  item: Milestone
  /** A milestone is being deleted, so the delete buttons of all cards are disabled. */
  isLocked: boolean
  onEdit: (item: Milestone) => void
  onDelete: (id: string) => void
}

/** On a phone a card, on wide screens a single row: date, content and source. */
export function MilestoneCard({ item, isLocked, onEdit, onDelete }: MilestoneCardProps) {
  const { label, color } = categoryOf(item.category)
  const { label: source, icon: Icon, href } = sourceOf(item)
  const date = formatDateKeyLabel(formatDateKey(item.date), useToday())
  const from = (
    <>
      <Icon size={14} aria-hidden />
      {source}
    </>
  )
  return (
    <li style={{ '--tone': color } as CSSProperties}>
      <Surface as="article" className="star-milestone">
        <p className="when">
          <span className="kind">{label}</span>
          {date && (
            <span className="inline-flex items-center gap-1 tabular-nums">
              <Calendar size={14} aria-hidden />
              {date}
            </span>
          )}
        </p>
        <div className="min-w-0 wrap-anywhere">
          <h2 className="font-semibold">{item.title}</h2>
          {item.description && (
            <p className="text-sm text-pretty whitespace-pre-line text-muted-foreground">{item.description}</p>
          )}
        </div>
        <p className="from">
          {href ? (
            <Link
              href={href}
              aria-label={`查看${source}原文`}
              className="source relative after:absolute after:-inset-3"
            >
              {from}
              <ArrowUpRight size={14} aria-hidden />
            </Link>
          ) : (
            <span className="source">{from}</span>
          )}
          {item.tags?.map((tag) => (
            <span key={tag} className="tag">
              {tag}
            </span>
          ))}
        </p>
        <span className="acts">
          <Button variant="ghost" size="icon-sm" aria-label="编辑星轨节点" onClick={() => onEdit(item)}>
            <Pencil size={16} aria-hidden />
          </Button>
          <Button
            variant="ghost"
            size="icon-sm"
            aria-label="删除星轨节点"
            disabled={isLocked}
            onClick={() => onDelete(item.id)}
          >
            <Trash2 size={16} aria-hidden />
          </Button>
        </span>
      </Surface>
    </li>
  )
}
