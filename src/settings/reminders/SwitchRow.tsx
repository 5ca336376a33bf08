import { Switch } from '@/ui/form/Switch'
import { ListRow } from '@/ui/page/ListGroup'

interface SwitchRowProps {
  title: string
  description: string
  isOn: boolean
  onChange: (isOn: boolean) => void
}

export const SwitchRow = ({ title, description, isOn, onChange }: SwitchRowProps) => (
  <ListRow
    title={title}
    description={description}
    control={<Switch aria-label={title} checked={isOn} onCheckedChange={onChange} />}
  />
)
