import {
  AudioLines,
  Calendar,
  Dumbbell,
  File,
  Image,
  MapPin,
  PanelsTopLeft,
  RotateCcw,
  Target,
  Trash2,
  Video,
  type LucideIcon,
} from 'lucide-react'
import type { ReactNode } from 'react'
import { formatDateKey, formatFullDateLabel } from '@/core/text/dateTexts'
import { formatFileSize } from '@/core/text/formatFileSize'
import { htmlToPlainText } from '@/core/text/plainText'
import { markdownToPlainText } from '@/markdown/markdownToPlainText'
import { diaryDay } from '@/records/diary/cards/diaryDay'
import { Button } from '@/ui/form/Button'
import { TagChip } from '@/ui/form/TagChip'
import { Card } from '@/ui/page/Card'
import type { TrashItem } from './trashSources'
import { daysUntilExpiry, trashItemLabel } from './trashTexts'

const FILE_ICONS: Partial<Record<string, LucideIcon>> = { image: Image, video: Video, audio: AudioLines }
const ICONS = { diary: Calendar, goal: Target, webpage: PanelsTopLeft, workout: Dumbbell }

const createdAt = (item: TrashItem): string | undefined => {
  if (item.type === 'diary') return diaryDay(item.date)
  return item.type === 'goal' ? item.createdDate : item.createdAt
}

const dayText = (date = ''): string => formatFullDateLabel(formatDateKey(date))

interface TrashItemCardProps {
  item: TrashItem
  onRestore: () => void
  onDelete: () => void
}

export function TrashItemCard({ item, onRestore, onDelete }: TrashItemCardProps) {
  const Icon = item.type === 'drive' ? (FILE_ICONS[item.category] ?? File) : ICONS[item.type]
  const days = daysUntilExpiry(item.deletedAt)
  return (
    <Card>
      <div className="flex items-center gap-2 text-xs text-muted-foreground">
        <Icon className="size-4 shrink-0" aria-label={trashItemLabel(item)} />
        <span className="grow">原创建于 {dayText(createdAt(item))}</span>
        {days ? <span>{days} 天后过期</span> : <span className="font-semibold text-destructive">即将过期</span>}
      </div>
      <div className="mt-2.5 gap-4 tablet:flex tablet:items-end">
        <div className="min-w-0 grow">
          <Content item={item} />
        </div>
        <div className="mt-3.5 grid shrink-0 grid-cols-2 gap-2 tablet:mt-0 tablet:w-58">
          <Button variant="secondary" size="sm" onClick={onRestore}>
            <RotateCcw className="size-4" aria-hidden />
            恢复
          </Button>
          <Button variant="destructive" size="sm" onClick={onDelete}>
            <Trash2 className="size-4" aria-hidden />
            永久删除
          </Button>
        </div>
      </div>
    </Card>
  )
}

function Content({ item }: { item: TrashItem }) {
  if (item.type === 'diary') return <DiaryContent {...item} />
  if (item.type === 'drive')
    return <Named name={item.filename}>{`${trashItemLabel(item)} · ${formatFileSize(item.size)}`}</Named>
  if (item.type === 'workout')
    return <Named name={item.title}>{[item.category, `${item.stepCount} 个动作`].filter(Boolean).join(' · ')}</Named>
  if (item.type === 'webpage') return <Named name={item.title}>{markdownToPlainText(item.description ?? '')}</Named>
  return <Named name={item.title}>{item.description}</Named>
}

const Named = ({ name, children }: { name?: string; children?: ReactNode }) => (
  <>
    <h2 className="truncate text-base">{name}</h2>
    {children && <p className="mt-0.5 line-clamp-2 text-xs text-muted-foreground">{children}</p>}
  </>
)

function DiaryContent({ content, location, tags }: Extract<TrashItem, { type: 'diary' }>) {
  const named = tags?.slice(0, 3) ?? []
  return (
    <>
      <p className="line-clamp-4 max-w-[34rem] font-serif text-base leading-reading wrap-anywhere whitespace-pre-line">
        {htmlToPlainText(markdownToPlainText(content), 200)}
      </p>
      {(location || !!named.length) && (
        <p className="mt-1.5 flex flex-wrap items-center gap-2 text-xs text-muted-foreground">
          {location && (
            <span className="inline-flex items-center gap-1.5">
              <MapPin className="size-3.5" aria-hidden />
              {location}
            </span>
          )}
          {named.map((name) => (
            <TagChip key={name} size="xs" name={name} />
          ))}
        </p>
      )}
    </>
  )
}
