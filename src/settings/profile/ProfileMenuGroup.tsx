import { isSettingsCenterPath } from '@/core/pages/settingsPages'
import { ListGroup, ListRow } from '@/ui/page/ListGroup'
import { settingsIcon } from '../center/settingsIcons'
import { useSettingsCenter } from '../center/useSettingsCenter'
import type { ProfileMenuItem } from './profileMenuItems'

/** Where the settings center stands around the page, its navigation leads to the settings. */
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
