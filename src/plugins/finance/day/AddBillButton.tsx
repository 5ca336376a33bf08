/*
 * A header button that opens the form for a new bill, shown only while the finance plug-in is on
 * and its skill isn't known to be locked.
 */
import { Plus } from 'lucide-react'
import { appRouter } from '@/core/navigation/appRouter'
import { useSkills } from '@/growth/skills/useSkills'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { usePluginOn } from '../../core/usePluginOn'

export function AddBillButton() {
  const { isLocked, loaded, failed } = useSkills()
  const isOn = usePluginOn('finance')
  // While the skills are loading the button stays hidden. If loading them failed, the lock is
  // ignored and the button is shown.
  if (!isOn || (!failed && (!loaded || isLocked('finance')))) return null
  return (
    <HeaderIconButton ariaLabel="记一笔" title="记一笔" onClick={() => appRouter.push('/p/finance/create?from=memory')}>
      <Plus />
    </HeaderIconButton>
  )
}
