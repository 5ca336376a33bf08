import { ChevronRight, Plus } from 'lucide-react'
import type { ReactNode } from 'react'
import { Link } from 'wouter'
import { PageComposer } from '@/chat/featurePage/PageComposer'
import { ComposerDockProvider, usePhoneComposerDockPadding } from '@/chat/screen/dock/ComposerDockContext'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { CONNECTIONS_NAV_LEAF } from '@/core/pages/navTree'
import { JourneyHint } from '@/onboarding/JourneyHint'
import { Surface } from '@/ui/overlays/Surface'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { PageContainer } from '@/ui/page/PageContainer'
import { PageHeader } from '@/ui/page/PageHeader'
import { PageLayout } from '@/ui/page/PageLayout'
import { ActionMenuSheet } from '@/ui/sheets/ActionMenuSheet'
import type { PluginNavItem } from '../core/findPlugins'
import { PluginIcon } from '../core/PluginIcon'
import { usePluginNav } from '../core/usePluginNav'

const TITLE = CONNECTIONS_NAV_LEAF.label

/** "应用连接": lists everything that connects the assistant with other platforms and programs. */
export function AppConnectionsPage() {
  const entries = usePluginNav('connections')
  if (!entries.length) return <Frame>{<NoPluginsEnabled />}</Frame>
  return (
    <ActionMenuSheet
      sheetTitle="添加连接"
      items={entries.map((entry) => ({
        id: entry.pluginId,
        icon: <PluginIcon name={entry.icon} />,
        label: entry.label,
        description: descriptionOf(entry),
        onSelect: () => appRouter.push(entry.path),
      }))}
      renderTrigger={(open) => (
        <Frame
          actions={
            <HeaderIconButton ariaLabel="添加连接" title="添加连接" onClick={open}>
              <Plus />
            </HeaderIconButton>
          }
        >
          <div className="grid grid-cols-1 gap-stack tablet:grid-cols-2">
            {entries.map((entry) => (
              <ConnectionCard key={`${entry.pluginId}:${entry.path}`} entry={entry} />
            ))}
          </div>
        </Frame>
      )}
    />
  )
}

function Frame({ actions, children }: { actions?: ReactNode; children: ReactNode }) {
  const goBack = () => navigateBack(appRouter)
  return (
    <ComposerDockProvider>
      <PageLayout fullHeight header={<PageHeader title={TITLE} onBack={goBack} actions={actions} />}>
        <JourneyHint page="connections" />
        <Content>{children}</Content>
      </PageLayout>
      <PageComposer pathname="/app-connections" segment="connections" />
    </ComposerDockProvider>
  )
}

const Content = ({ children }: { children: ReactNode }) => (
  <PageContainer maxWidth="desktop" className="shrink-0 pt-2 pb-section" style={usePhoneComposerDockPadding('7rem')}>
    <p className="mb-4 text-sm text-muted-foreground">接入外部平台和工具，或授权其他应用访问岚汐记。</p>
    {children}
  </PageContainer>
)

const descriptionOf = ({ description }: PluginNavItem): string => description ?? '插件功能'

const ConnectionCard = ({ entry }: { entry: PluginNavItem }) => (
  <Surface className="rounded-card transition-colors hover:border-input">
    <Link href={entry.path} className="flex min-h-18 items-center gap-2.5 rounded-card p-3 tablet:min-h-20">
      <span className="grid size-8.5 shrink-0 place-items-center rounded-inner bg-(--theme-icon-tile) [&>*]:size-5.5">
        <PluginIcon name={entry.icon} />
      </span>
      <span className="min-w-0 grow">
        <span className="block truncate font-semibold">{entry.label}</span>
        <span className="mt-0.5 block text-xs wrap-anywhere break-keep text-muted-foreground">
          {descriptionOf(entry)}
        </span>
      </span>
      <ChevronRight className="-ml-1.5 size-4 shrink-0 text-muted-foreground" aria-hidden />
    </Link>
  </Surface>
)

const NoPluginsEnabled = () => (
  <p className="rounded-card border border-dashed border-input px-6 py-10 text-center text-sm text-balance text-muted-foreground">
    连接功能当前已关闭，可在插件设置里重新启用后再回来配置。
  </p>
)
