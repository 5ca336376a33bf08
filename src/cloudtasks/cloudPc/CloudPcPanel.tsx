import { Cpu, HardDrive, MemoryStick, Network, RefreshCw, type LucideIcon } from 'lucide-react'
import { useState } from 'react'
import type { ProjectEnvironment } from '@/services/ProjectsApi'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { ConfirmDialog } from '@/ui/overlays/ConfirmDialog'
import { Surface } from '@/ui/overlays/Surface'
import { StatusBadge } from '@/ui/page/StatusBadge'
import { formatCpuUsage, formatMemoryUsage, formatNetworkUsage, formatStorageUsage } from '../projects/projectTexts'
import { useProjectsEnvironment } from '../projects/useProjects'
import { CloudPcDeviceVisual } from './CloudPcDeviceVisual'
import { CloudPcDiskSection } from './CloudPcDiskSection'
import { CloudPcSettingsSections } from './CloudPcSettingsSections'
import {
  availabilityOf,
  CLOUD_PC_ACTIONS,
  describeUpdateFailure,
  statusLook,
  visualModeOf,
  type CloudPcAction,
} from './cloudPcTexts'
import { PcSection, SHARED_MIDDLE } from './PcSection'
import { useCloudPc } from './useCloudPc'

/** Status, power, settings, usage and disk of the cloud PC. */
export function CloudPcPanel({ isActive }: { isActive: boolean }) {
  const cloudPc = useCloudPc(isActive)
  const { control, pc, settings, disk, isLoading, pending, isRestarting, actionError, loadError } = cloudPc
  const [refreshes, setRefreshes] = useState(0)
  const environment = useProjectsEnvironment({
    active: isActive,
    version: [refreshes, pc?.nodeOnline, disk?.sizeGb].join(),
  })
  const [asked, setAsked] = useState<CloudPcAction>()
  const isDisabled = isLoading || !isActive
  const { label, tone } = statusLook(pc)
  const isFirstLoad = isLoading && pc === undefined
  const error = actionError ?? loadError
  const press = (action: CloudPcAction) => (action === 'start' ? void control.act(action) : setAsked(action))
  const confirm = CLOUD_PC_ACTIONS.find(({ action }) => action === asked)?.confirm
  return (
    <Surface
      as="section"
      aria-label="云电脑"
      className="grid grid-cols-[minmax(0,1fr)] rounded-card px-4 pt-3 pb-4 md:grid-cols-2 md:px-6 md:pt-4 md:pb-6"
    >
      <header className="flex min-h-9 items-center justify-between md:col-span-2">
        <h2 className="font-semibold">云电脑</h2>
        <Button
          variant="ghost"
          size="sm"
          aria-label="刷新云电脑状态和用量"
          disabled={isDisabled}
          className="-mr-2.5 font-normal text-muted-foreground"
          onClick={() => {
            setRefreshes(refreshes + 1)
            void control.load()
          }}
        >
          <RefreshCw size={16} aria-hidden className={cn(isLoading && 'animate-spin')} />
          刷新
        </Button>
      </header>
      <div className="md:col-span-2 md:grid md:grid-cols-2 md:items-center md:gap-8">
        <CloudPcDeviceVisual
          mode={visualModeOf(pc, pending ?? (isRestarting ? 'restart' : undefined))}
          isResting={!isActive}
        />
        <div>
          <p
            role="status"
            className="flex items-center justify-center gap-2 text-sm text-muted-foreground md:justify-start"
          >
            状态
            {isFirstLoad ? '正在读取云电脑状态…' : <StatusBadge tone={tone}>{label}</StatusBadge>}
            {pc?.status === 'running' && pc.nodeOnline === false && <span className="text-warning">节点离线</span>}
          </p>
          <Alerts
            updateFailure={describeUpdateFailure(pc?.node)}
            error={error}
            canRetry={!isDisabled && !pending && availabilityOf(pc).update}
            onRetry={() => setAsked('update')}
          />
          <PowerButtons can={availabilityOf(pc)} pending={pending} isDisabled={isDisabled} onPress={press} />
          <p className="text-xs text-pretty text-muted-foreground">
            关机 / 重启 / 更新会中断正在执行的项目任务；有任务执行中时需等本轮结束或先停止任务。
          </p>
        </div>
      </div>
      {settings && <CloudPcSettingsSections cloudPc={cloudPc} settings={settings} isDisabled={isDisabled} />}
      <PcSection label="云电脑实时用量" title="实时用量" aside="所有项目共用" isWide>
        <Usage environment={environment} />
      </PcSection>
      <CloudPcDiskSection cloudPc={cloudPc} isDisabled={isDisabled} />
      <ConfirmDialog
        open={!!confirm}
        onOpenChange={() => setAsked(undefined)}
        title={confirm?.title ?? ''}
        text={confirm?.text ?? ''}
        confirm={confirm?.label ?? ''}
        isDangerous={asked === 'stop'}
        onConfirm={() => void control.act(asked!)}
      />
    </Surface>
  )
}

interface AlertsProps {
  updateFailure?: string
  error?: string
  canRetry: boolean
  onRetry: () => void
}

const Alerts = ({ updateFailure, error, canRetry, onRetry }: AlertsProps) => (
  <>
    {updateFailure && (
      <div role="alert" className="mt-3 flex items-center gap-3 rounded-control bg-destructive-soft px-3 py-2 text-sm">
        <span className="min-w-0 grow wrap-anywhere text-destructive">{updateFailure}</span>
        <Button variant="outline" size="sm" disabled={!canRetry} onClick={onRetry}>
          重试
        </Button>
      </div>
    )}
    {error && (
      <p role="alert" className="mt-3 text-sm text-destructive">
        {error}
      </p>
    )}
  </>
)

interface PowerButtonsProps {
  can: Record<CloudPcAction, boolean>
  pending?: CloudPcAction
  isDisabled: boolean
  onPress: (action: CloudPcAction) => void
}

const PowerButtons = ({ can, pending, isDisabled, onPress }: PowerButtonsProps) => (
  <div className="@container">
    <div className="grid grid-cols-2 gap-2 pt-4 pb-2.5 md:@xs:grid-cols-4">
      {CLOUD_PC_ACTIONS.map(({ action, label, icon: Icon, hint }) => (
        <Button
          key={action}
          variant="secondary"
          className="px-0"
          busy={pending === action}
          disabled={isDisabled || !!pending || !can[action]}
          title={can[action] ? undefined : hint}
          onClick={() => onPress(action)}
        >
          {pending !== action && <Icon size={16} aria-hidden />}
          {pending === action ? `${label}中…` : label}
        </Button>
      ))}
    </div>
  </div>
)

const FIGURES: readonly [label: string, icon: LucideIcon, format: (environment?: ProjectEnvironment) => string][] = [
  ['存储空间', HardDrive, formatStorageUsage],
  ['CPU', Cpu, formatCpuUsage],
  ['内存', MemoryStick, formatMemoryUsage],
  ['网络', Network, formatNetworkUsage],
]

const Usage = ({ environment }: { environment?: ProjectEnvironment }) => (
  <dl className={cn('grid grid-cols-2 gap-y-4 tabular-nums sm:grid-cols-4', SHARED_MIDDLE)}>
    {FIGURES.map(([label, Icon, format]) => {
      const text = format(environment)
      return (
        <div
          key={label}
          title={text}
          className="grid content-start gap-1 pr-2 even:border-l even:border-border even:pl-4 sm:even:border-0 sm:even:pl-0"
        >
          <dt className="flex items-center gap-1.5 text-xs text-muted-foreground">
            <Icon size={14} aria-hidden />
            {label}
          </dt>
          <dd className="text-sm">{text}</dd>
        </div>
      )
    })}
  </dl>
)
