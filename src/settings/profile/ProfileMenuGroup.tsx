import { isSettingsCenterPath } from '@/core/pages/settingsPages'
import { ListGroup, ListRow } from '@/ui/page/ListGroup'
import { settingsIcon } from '../center/settingsIcons'
import { useSettingsCenter } from '../center/useSettingsCenter'
import type { ProfileMenuItem } from './profileMenuItems'

/** A group of menu entries. If the settings navigation is visible, entries that it contains are left out. */
export function ProfileMenuGroup({ heading, items }: { heading?: string; items: readonly ProfileMenuItem[] }) {
  const isInCenter = useSettingsCenter()
  const shown = isInCenter ? items.filter(({ path }) => !isSettingsCenterPath(path)) : items
  if (!shown.length) return null
  return (
    <ListGroup heading={heading}>
      {shown.map(({ label, description, path, icon: Icon = settingsIcon(path) }) => {
        return (
          <ListRow key={path} icon={<Icon aria-hidden="true" />} title={label} description={description} href={path} />
        )
      })}
    </ListGroup>
  )
}
