import { Plus } from 'lucide-react'
import { appRouter } from '@/core/navigation/appRouter'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'

export const AddBillButton = () => (
  <HeaderIconButton ariaLabel="记一笔" title="记一笔" onClick={() => appRouter.push('/p/finance/create?from=memory')}>
    <Plus />
  </HeaderIconButton>
)
