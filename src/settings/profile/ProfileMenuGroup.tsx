import { isSettingsCenterPath } from '@/core/pages/settingsPages'
import { ListGroup, ListRow } from '@/ui/page/ListGroup'
import { settingsIcon } from '../center/settingsIcons'
import type { ProfileMenuItem } from './profileMenuItems'

/** On wide windows the settings stand in their own navigation. */
export function ProfileMenuGroup({ heading, items }: { heading?: string; items: readonly ProfileMenuItem[] }) {
  return (
    <ListGroup heading={heading}>
      {items.map(({ label, description, path, icon: Icon = settingsIcon(path) }) => {
        return (
          <ListRow
            key={path}
            icon={<Icon aria-hidden="true" />}
            title={label}
            description={description}
            href={path}
            className={isSettingsCenterPath(path) ? 'min-[1200px]:hidden' : undefined}
          />
        )
      })}
    </ListGroup>
  )
}
