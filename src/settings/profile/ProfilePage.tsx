import { ChevronRight, ClipboardPaste } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useAuth } from '@/auth/useAuth'
import { setClipboardPasteEnabled, useClipboardPasteEnabled } from '@/core/device/clipboardPaste'
import { countDebugConsoleTap, initDebugConsole } from '@/core/device/debugConsole'
import { useAppVersion } from '@/core/http/appVersion'
import { appRouter } from '@/core/navigation/appRouter'
import { getPluginIcon } from '@/plugins/core/getPluginIcon'
import { usePluginNav } from '@/plugins/core/usePluginNav'
import { Switch } from '@/ui/form/Switch'
import { CalendarHeatmap } from '@/ui/heatmap/CalendarHeatmap'
import { VelmorineProfile } from '@/ui/icons/brandIcons'
import { Card } from '@/ui/page/Card'
import { ContentUnavailable } from '@/ui/page/ContentUnavailable'
import { ListGroup, ListRow } from '@/ui/page/ListGroup'
import { SettingsFrame } from '../SettingsFrame'
import { AppVersionBlock } from './AppVersionBlock'
import { ProfileMenuGroup } from './ProfileMenuGroup'
import { PROFILE_MENU_ITEMS, PROFILE_MORE_ITEMS, PROFILE_PAGE_ITEMS, type ProfileMenuItem } from './profileMenuItems'
import { useProfileHeatmap } from './useProfileHeatmap'

/** "我的": the user's profile and activity, and on phones the links to all settings. */
export function ProfilePage() {
  const [isDebugging, setIsDebugging] = useState(false)
  const version = useAppVersion()
  useEffect(() => {
    let isShown = true
    void initDebugConsole().then((isOn) => isShown && setIsDebugging(isOn))
    return () => {
      isShown = false
    }
  }, [])
  return (
    <SettingsFrame title="个人中心">
      <ProfileCard />
      <ProfileStatsCard />
      <ProfileMenuGroup items={PROFILE_MENU_ITEMS} />
      <ProfileMenuGroup
        heading="更多功能"
        items={[...PROFILE_MORE_ITEMS, ...usePluginItems(), ...PROFILE_PAGE_ITEMS]}
      />
      <ListGroup heading="聊天与输入">
        <ListRow
          icon={<ClipboardPaste aria-hidden />}
          title="剪贴板快捷粘贴"
          description="回到 App 时提示粘贴刚复制的文字"
          control={<ClipboardSwitch />}
        />
      </ListGroup>
      <AppVersionBlock
        appVersion={version}
        debugConsoleEnabled={isDebugging}
        onVersionClick={() => setIsDebugging(countDebugConsoleTap())}
      />
    </SettingsFrame>
  )
}

const usePluginItems = (): ProfileMenuItem[] =>
  usePluginNav('more').flatMap(({ label, description = '插件功能', path, icon }) => {
    const drawing = getPluginIcon(icon)
    return drawing ? { label, description, path, icon: drawing } : []
  })

const joinMonth = (date?: string): string =>
  date ? new Date(date).toLocaleDateString('zh-CN', { year: 'numeric', month: 'long' }) : '2024年1月'

function ProfileCard() {
  const { user } = useAuth()
  return (
    <Card onClick={() => appRouter.push('/profile/info')} className="flex items-center gap-4">
      {user?.avatar ? (
        <img src={user.avatar} alt="" className="size-14 rounded-full object-cover" />
      ) : (
        <span className="grid size-14 place-items-center rounded-full bg-(--theme-icon-tile)">
          <VelmorineProfile size={30} aria-hidden="true" />
        </span>
      )}
      <span className="min-w-0 grow">
        <span className="block truncate text-lg font-semibold">{user?.username || '岚汐旅者'}</span>
        <span className="text-xs text-muted-foreground">加入于 {joinMonth(user?.joinedDate)}</span>
      </span>
      <ChevronRight className="size-4 text-muted-foreground" aria-hidden />
    </Card>
  )
}

function ProfileStatsCard() {
  const { activity, isLoading, refresh } = useProfileHeatmap()
  const { days, count, chars } = activity?.stats ?? {}
  const figures = [
    [days, '记录天数'],
    [count, '随记数'],
    [chars?.toLocaleString(), '文字数'],
  ]
  return (
    <Card>
      <dl className="mb-4 grid grid-cols-3 divide-x divide-border text-center md:hidden">
        {figures.map(([figure, name]) => (
          <div key={name} className="flex flex-col-reverse">
            <dt className="text-xs text-muted-foreground">{name}</dt>
            <dd className="text-lg font-semibold tabular-nums">{figure ?? '—'}</dd>
          </div>
        ))}
      </dl>
      {activity || isLoading ? (
        <CalendarHeatmap
          fill
          legend
          loading={!activity}
          data={activity?.heatmap ?? {}}
          onDateClick={(day) => appRouter.push(`/search?date=${day}`)}
        />
      ) : (
        <ContentUnavailable failed="记录加载失败" onRetry={() => void refresh({ force: true })} />
      )}
    </Card>
  )
}

function ClipboardSwitch() {
  const isOn = useClipboardPasteEnabled()
  return <Switch aria-label="剪贴板快捷粘贴" checked={isOn} onCheckedChange={setClipboardPasteEnabled} />
}
