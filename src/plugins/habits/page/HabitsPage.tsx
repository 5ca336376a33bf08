import { Plus } from 'lucide-react'
import { useState } from 'react'
import type { Habit } from '@/services/HabitsApi'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { PluginFrame } from '../../core/PluginFrame'
import { HabitBoard } from './HabitBoard'

/** "习惯打卡" as a separate page. */
export function HabitsPage() {
  const [edited, setEdited] = useState<Habit | 'new'>()
  return (
    <PluginFrame
      title="习惯打卡"
      fallback="/goals"
      actions={
        <HeaderIconButton ariaLabel="新建习惯" onClick={() => setEdited('new')}>
          <Plus />
        </HeaderIconButton>
      }
    >
      <div>
        <HabitBoard edited={edited} onEdit={setEdited} />
      </div>
    </PluginFrame>
  )
}
