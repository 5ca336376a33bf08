/*
 * Lists the plug-ins that can be switched, and saves each change through `usePluginStore`. The
 * page fetches the plug-in state when it mounts, and chooses between list, error and spinner. Each
 * row reads its own plug-in's visibility from the store, and covers it with a temporary value
 * while a change is being saved.
 */
import { startTransition, useEffect, useOptimistic } from 'react'
import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { messageOf } from '@/core/text/messageOf'
import { SettingsFrame } from '@/settings/SettingsFrame'
import { Switch } from '@/ui/form/Switch'
import { ContentUnavailable } from '@/ui/page/ContentUnavailable'
import { ListGroup, ListRow } from '@/ui/page/ListGroup'
import { Spinner } from '@/ui/page/Spinner'
import { PluginIcon } from '../core/PluginIcon'
import { pluginManifests, type PluginManifest } from '../core/pluginManifests'
import { usePluginStore } from '../core/usePluginStore'

/** "插件管理": switches the app's plug-ins on and off. */
export function PluginSwitchesPage() {
  const { globallyDisabled, loaded, failed } = usePluginStore()
  // Loads the list at each visit, because another device may have changed the switches.
  useEffect(() => void usePluginStore.getState().fetchPlugins(true), [])
  const retry = () => void usePluginStore.getState().fetchPlugins(true)
  // Plug-ins that are off by default or disabled globally get no row, so they can't be switched
  // here.
  const offered = pluginManifests.filter(({ id, defaultEnabled }) => defaultEnabled && !globallyDisabled.includes(id))
  // `loaded` is tested before `failed`, so the error page appears only while there is no loaded
  // list.
  return (
    <SettingsFrame title="插件管理">
      {loaded ? (
        <ListGroup note="停用后入口会收起，已有的内容都保留">
          {offered.map((manifest) => (
            <PluginRow key={manifest.id} {...manifest} />
          ))}
        </ListGroup>
      ) : failed ? (
        <ContentUnavailable failed="插件状态加载失败" offline="联网后可以查看和管理" onRetry={retry} />
      ) : (
        <Spinner className="mx-auto my-10" />
      )}
    </SettingsFrame>
  )
}

function PluginRow({ id, name, description, nav }: PluginManifest) {
  const isOn = usePluginStore(({ isVisible }) => isVisible(id))
  // The switch changes at once, and goes back if saving fails.
  const [isShownOn, showOn] = useOptimistic(isOn)
  // The temporary value lasts as long as this async transition, so `togglePlugin` has to be
  // awaited inside it. Afterwards the switch shows `isOn` again: the new state if the store has
  // taken it over, otherwise the old one.
  const toggle = (enabled: boolean) =>
    startTransition(async () => {
      showOn(enabled)
      try {
        await usePluginStore.getState().togglePlugin(id, enabled)
      } catch (failure) {
        appLogger.error('[Plugin] 切换启用状态失败', { id, error: failureText(failure) })
        toast.error(messageOf(failure, '操作失败，请重试'))
      }
    })
  return (
    <ListRow
      icon={<PluginIcon name={nav?.[0]?.icon ?? 'CreditCard'} tone={isShownOn ? 'duotone' : 'mono'} />}
      title={name}
      description={description}
      control={<Switch aria-label={name} checked={isShownOn} onCheckedChange={toggle} />}
    />
  )
}
