import { useImperativeHandle, useState, type ComponentType, type Ref } from 'react'
import { useComposerDockPadding } from '@/chat/screen/dock/ComposerDockContext'
import type { ActionPaneHandle } from '@/records/planning/actionHub/actionPanes'
import type { Habit } from '@/services/HabitsApi'
import { useSegmentLocation } from '@/shell/navigation/segmentUrl'
import { PageContainer } from '@/ui/page/PageContainer'
import { HabitBoard } from './HabitBoard'

/** The habits among the segments of the action page. */
export const HabitsPane: ComponentType<{ ref?: Ref<ActionPaneHandle> }> = ({ ref }) => {
  const [edited, setEdited] = useState<Habit | 'new'>()
  const { search } = useSegmentLocation()
  useImperativeHandle(ref, () => ({ create: () => setEdited('new') }))
  return (
    <PageContainer maxWidth="desktop" style={useComposerDockPadding('7rem')}>
      <HabitBoard edited={edited} onEdit={setEdited} wantedId={new URLSearchParams(search).get('habitId')} />
    </PageContainer>
  )
}
