import { useImperativeHandle, useState, type ComponentType, type Ref } from 'react'
import { useComposerDockPadding } from '@/chat/screen/dock/ComposerDockContext'
import type { ActionPaneHandle } from '@/records/planning/actionHub/actionPanes'
import type { Habit } from '@/services/HabitsApi'
import { useSegmentLocation } from '@/shell/navigation/segmentUrl'
import { PageContainer } from '@/ui/page/PageContainer'
import { PluginOffNote } from '../../core/PluginOffNote'
import { usePluginOn } from '../../core/usePluginOn'
import { HabitBoard } from './HabitBoard'

type PaneProps = { ref?: Ref<ActionPaneHandle> }

/** The habits tab of the action page. */
export const HabitsPane: ComponentType<PaneProps> = ({ ref }) => {
  const padding = useComposerDockPadding('7rem')
  return (
    <PageContainer maxWidth="desktop" style={padding}>
      {usePluginOn('habits') ? <Habits ref={ref} /> : <PluginOffNote name="习惯打卡" />}
    </PageContainer>
  )
}

function Habits({ ref }: PaneProps) {
  const [edited, setEdited] = useState<Habit | 'new'>()
  const { search } = useSegmentLocation()
  useImperativeHandle(ref, () => ({ create: () => setEdited('new') }))
  return <HabitBoard edited={edited} onEdit={setEdited} wantedId={new URLSearchParams(search).get('habitId')} />
}
