import { Check, CircleStar } from 'lucide-react'
import { toast } from 'sonner'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { messageOf } from '@/core/text/messageOf'
import { cn } from '@/ui/cn'
import { CachedContentNotice, OfflineEmptyState } from '@/ui/overlays/offlineNotices'
import { Surface } from '@/ui/overlays/Surface'
import { ListGroup, ListRow } from '@/ui/page/ListGroup'
import { listGrowthTemplates, type GrowthTemplate } from '../template/growthTemplates'
import { growthTheme } from '../template/growthTheme'
import { SystemFrame, SystemLoading } from '../template/SystemFrame'
import { switchTemplate, useSystemProfile } from '../template/useSystemProfile'

/** Lets the user choose one of the three "systems", which show their growth in different words and colours. */
export function SystemSettingsPage() {
  const { profile, template, isInitialLoading, refresh } = useSystemProfile()
  const isOnline = useOnlineStatus()
  const choose = (id: string) => {
    if (!isOnline || id === template.id) return
    switchTemplate(id).catch((failure: unknown) => {
      appLogger.warn('[System] 切换系统失败', { error: failureText(failure) })
      toast.error(messageOf(failure, '切换失败，请重试'))
      // The switch may have succeeded although its response was lost, so the profile is reloaded.
      void refresh({ force: true })
    })
  }
  return (
    <SystemFrame template={template} title="系统设置">
      {isInitialLoading && <SystemLoading label="加载中…" />}
      {!isInitialLoading && !profile && (
        <OfflineEmptyState
          className="my-auto"
          title={isOnline ? '系统设置加载失败' : '暂无离线内容'}
          description={isOnline ? '网络不稳定，请稍后重试' : '联网后打开过此页，断网也能查看系统设置'}
          onRetry={isOnline ? () => void refresh({ force: true }) : undefined}
        />
      )}
      {profile && (
        <>
          {!isOnline && <CachedContentNotice />}
          <ListGroup>
            <ListRow
              icon={<CircleStar className="text-primary" />}
              title="奖励池"
              value={`${profile.starCoins} ${template.currencyName}`}
              href="/system/rewards"
            />
          </ListGroup>
          <section>
            <h2 className="px-1 pb-2 text-xs text-muted-foreground">切换系统</h2>
            <div className="grid gap-stack">
              {listGrowthTemplates().map((each) => (
                <TemplateCard
                  key={each.id}
                  template={each}
                  isCurrent={each === template}
                  disabled={!isOnline}
                  onChoose={() => choose(each.id)}
                />
              ))}
            </div>
            <p className="px-1 pt-2 text-xs text-muted-foreground">
              {isOnline ? '切换系统后成长值保留，境界按新体系换算' : '切换系统需要联网，联网后可继续'}
            </p>
          </section>
        </>
      )}
    </SystemFrame>
  )
}

interface TemplateCardProps {
  template: GrowthTemplate
  isCurrent: boolean
  disabled: boolean
  onChoose: () => void
}

function TemplateCard({ template, isCurrent, disabled, onChoose }: TemplateCardProps) {
  return (
    <Surface
      as="button"
      type="button"
      {...growthTheme(template, { backgroundImage: `linear-gradient(${template.theme.cardBg} 0 0)` })}
      aria-pressed={isCurrent}
      disabled={disabled}
      onClick={onChoose}
      className={cn(
        'grown grid gap-1 rounded-card p-card text-left text-sm disabled:opacity-60',
        isCurrent ? 'border-primary' : 'border-transparent',
      )}
    >
      <span className="flex items-center justify-between gap-3 text-base font-semibold text-primary">
        {template.name}
        {isCurrent && <Check className="size-5" aria-hidden />}
      </span>
      <span>{template.tagline}</span>
      <span className="text-xs wrap-anywhere break-keep text-muted-foreground">
        境界线：{template.levels.map(({ title }) => title).join(' → ')}
      </span>
    </Surface>
  )
}
