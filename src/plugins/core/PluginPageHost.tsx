/*
 * Turns an address below "/p/" into a plug-in id and a slug, then decides what to show. The
 * manifest says whether the page exists, the registry supplies its component, and the store says
 * whether the plug-in is switched off.
 */
import { PackageX, PowerOff, type LucideIcon } from 'lucide-react'
import { createElement, useEffect } from 'react'
import { Link, useParams } from 'wouter'
import { Button } from '@/ui/form/Button'
import { StateNotice } from '@/ui/page/EmptyState'
import { PageLayout } from '@/ui/page/PageLayout'
import { resolvePluginPage } from './findPlugins'
import { lookupPluginPage } from './pluginPageRegistry'
import { PluginPageSpinner } from './PluginPageSpinner'
import { usePluginStore } from './usePluginStore'

/** The route for all addresses below "/p/". */
export function PluginRoutePage() {
  const { plugin, '*': rest } = useParams<{ plugin: string; '*'?: string }>()
  // Empty segments are dropped, so "create/" gives ['create']. Without a rest the slug is empty,
  // which means the start page.
  return <PluginPageHost plugin={plugin} slug={rest?.split('/').filter(Boolean) ?? []} />
}

interface PluginPageHostProps {
  plugin: string
  slug: readonly string[]
}

/** Shows a plug-in's page, or a notice if it doesn't exist or is switched off. */
export function PluginPageHost({ plugin, slug }: PluginPageHostProps) {
  // Until the list has loaded, the plug-in counts as switched on, so the notice doesn't flash up
  // first.
  const isOff = usePluginStore(({ loaded, isVisible }) => loaded && !isVisible(plugin))
  // `void` keeps the promise from being returned, because React would take a returned value for a
  // cleanup function.
  useEffect(() => void usePluginStore.getState().fetchPlugins(), [])

  const found = resolvePluginPage(plugin, slug)
  if (!found)
    return (
      <PluginPageNotice
        icon={PackageX}
        title="页面不存在"
        description={`插件 ${plugin} 未声明路径 /${slug.join('/')}。`}
      />
    )
  const page = lookupPluginPage(plugin, slug)
  // The page is declared, but its component isn't registered yet.
  if (!page) return <PluginPageSpinner />
  if (isOff)
    return (
      <PluginPageNotice
        icon={PowerOff}
        title={`${found.manifest.name} 已停用`}
        description="该功能当前未启用，可在「我的 → 插件管理」中重新开启。"
      />
    )
  return createElement(page, { slug })
}

interface PluginPageNoticeProps {
  icon: LucideIcon
  title: string
  description: string
}

function PluginPageNotice({ icon: Icon, title, description }: PluginPageNoticeProps) {
  return (
    <PageLayout fullHeight>
      <StateNotice
        mark={<Icon size={48} strokeWidth={1} className="text-muted-foreground" aria-hidden />}
        title={title}
        text={description}
        className="my-auto"
      >
        <Button asChild variant="outline">
          <Link href="/">返回首页</Link>
        </Button>
      </StateNotice>
    </PageLayout>
  )
}
