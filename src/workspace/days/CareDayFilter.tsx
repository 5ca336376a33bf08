import { Search, X } from 'lucide-react'
import { useState, type FormEvent } from 'react'
import { formatDateKeyLabel, formatDayHeading } from '@/core/text/dateTexts'
import { Button } from '@/ui/form/Button'
import { Input } from '@/ui/form/Input'
import { SegmentedControl } from '@/ui/page/SegmentedControl'
import { DayChip } from './DayChip'
import type { DayQuery } from './useDayQuery'

const RANGES = [
  { value: 'day', label: '单日' },
  { value: 'week', label: '近七天' },
] as const

/** Chooses a day or the week up to it, and filters by the baby's name. */
export function CareDayFilter({ shown }: { shown: DayQuery }) {
  const { day, today, weekly, baby } = shown
  const [name, setName] = useState('')
  const isToday = day === today
  const submit = (event: FormEvent) => {
    event.preventDefault()
    shown.setBaby(name.trim())
  }
  return (
    <section aria-label="照护筛选" className="grid grid-cols-1 gap-3">
      <header className="flex items-center gap-2">
        <div className="min-w-0 grow">
          <h2 className="truncate text-lg font-semibold">
            {weekly ? '近七天照护' : isToday ? '今日照护' : '照护回顾'}
          </h2>
          <p className="truncate text-xs text-muted-foreground">
            {weekly
              ? `近 7 天 · 截至 ${isToday ? '今天' : formatDateKeyLabel(day, today)}`
              : formatDayHeading(day, today)}
          </p>
        </div>
        {!isToday && (
          <Button variant="ghost" size="sm" onClick={() => shown.setDay(today)}>
            今天
          </Button>
        )}
        <DayChip day={day} onChange={shown.setDay} />
      </header>
      <div className="flex flex-wrap gap-2">
        <SegmentedControl
          ariaLabel="回顾区间"
          className="min-w-40 grow tablet:grow-0"
          options={RANGES}
          value={weekly ? 'week' : 'day'}
          onChange={(range) => shown.setWeekly(range === 'week')}
        />
        <form onSubmit={submit} className="flex min-w-60 grow gap-2">
          <Input
            aria-label="日览宝宝昵称"
            maxLength={60}
            placeholder={baby ? `正在看：${baby}` : '宝宝昵称（选填）'}
            value={name}
            onChange={({ target }) => setName(target.value)}
          />
          {baby && (
            <Button
              variant="ghost"
              size="icon"
              aria-label="清除宝宝筛选"
              onClick={() => {
                setName('')
                shown.setBaby('')
              }}
            >
              <X size={18} aria-hidden />
            </Button>
          )}
          <Button type="submit" variant="secondary">
            <Search size={16} aria-hidden />
            筛选
          </Button>
        </form>
      </div>
    </section>
  )
}
