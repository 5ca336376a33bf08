import type { ReactNode } from 'react'
import { Link } from 'wouter'
import { usePathname } from 'wouter/use-browser-location'
import {
  findSettingsGroup,
  isSettingsCenterPath,
  normalizeSettingsPath,
  SETTINGS_EXTRA_LINKS,
  SETTINGS_NAV_GROUPS,
  type SettingsNavItem,
} from '@/core/pages/settingsPages'
import { cn } from '@/ui/cn'
import type { BrandIcon } from '@/ui/icons/createBrandIcon'
import { DesktopHeaderBackHidden } from '@/ui/page/DesktopPageHeader'
import { settingsIcon } from './settingsIcons'
import { useSettingsCenter } from './useSettingsCenter'

/**
 * On wide windows settings pages are shown beside a common navigation, otherwise like any other page. The elements
 * around `children` are the same in both cases, because remounting the page would lose unsaved text when the window is
 * resized.
 */
export function SettingsCenterShell({ children }: { children: ReactNode }) {
  const path = usePathname()
  const isShown = useSettingsCenter() && isSettingsCenterPath(path)
  return (
    <div
      {...(isShown && {
        'data-cmp': 'SettingsCenter',
        'data-theme-page': '',
        'data-settings-section': findSettingsGroup(path)?.id ?? 'footer',
      })}
      className={isShown ? 'flex h-full' : 'contents'}
    >
      {isShown && <SettingsCenterNav current={normalizeSettingsPath(path)} />}
      <div
        data-cmp={isShown ? 'SettingsCenterContent' : undefined}
        className={isShown ? 'relative min-w-0 grow overflow-x-hidden overflow-y-auto' : 'contents'}
      >
        <DesktopHeaderBackHidden value={isShown}>{children}</DesktopHeaderBackHidden>
      </div>
    </div>
  )
}

const SettingsCenterNav = ({ current }: { current: string }) => (
  <nav
    data-cmp="SettingsCenterNav"
    aria-label="设置中心"
    data-surface="chrome"
    className="flex h-full w-48 shrink-0 flex-col border-r xl:w-56"
  >
    <div className="min-h-0 grow overflow-y-auto px-3 pt-4 pb-2">
      {SETTINGS_NAV_GROUPS.map(({ id, label, items }) => (
        <section key={id} data-settings-section={id} className="mb-4">
          <h2 className="px-2.5 pb-1 text-xs text-muted-foreground">{label}</h2>
          {items
            .filter((item) => !item.desktopHidden)
            .map((item) => (
              <SettingsLink
                key={item.path}
                {...item}
                icon={settingsIcon(item.path)}
                isCurrent={item.path === current}
              />
            ))}
        </section>
      ))}
    </div>
    <div className="mx-3 border-t border-border py-2">
      {SETTINGS_EXTRA_LINKS.map((item) => (
        <SettingsLink key={item.path} {...item} icon={settingsIcon(item.path)} isCurrent={item.path === current} />
      ))}
    </div>
  </nav>
)

interface SettingsLinkProps extends SettingsNavItem {
  icon: BrandIcon
  isCurrent: boolean
}

function SettingsLink({ path, label, icon: Icon, isCurrent }: SettingsLinkProps) {
  return (
    <Link
      href={path}
      aria-current={isCurrent ? 'page' : undefined}
      data-settings-active={isCurrent || undefined}
      className={cn(
        'flex h-9 items-center gap-2.5 rounded-inner px-2.5 text-sm transition-colors hover:bg-fill',
        isCurrent && 'bg-primary-soft font-semibold text-primary hover:bg-primary-soft',
      )}
    >
      <Icon size={16} tone={isCurrent ? 'duotone' : 'mono'} aria-hidden="true" />
      <span className="truncate">{label}</span>
    </Link>
  )
}
