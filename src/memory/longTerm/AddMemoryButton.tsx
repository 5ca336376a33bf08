import { Plus } from 'lucide-react'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { editMemory } from './editedMemory'

export const AddMemoryButton = () => (
  <HeaderIconButton ariaLabel="添加记忆" title="添加记忆" onClick={() => editMemory('new')}>
    <Plus />
  </HeaderIconButton>
)
