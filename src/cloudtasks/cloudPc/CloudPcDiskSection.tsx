import { HardDrive } from 'lucide-react'
import { useState } from 'react'
import { formatMonthDayTime } from '@/core/text/dateTexts'
import type { CloudPcDisk, DiskOptions } from '@/services/ProjectsApi'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { Checkbox } from '@/ui/form/Checkbox'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { StatusBadge } from '@/ui/page/StatusBadge'
import { isDiskExpired } from '../projects/manage/projectDeletion'
import { DiskSizePicker } from './DiskSizePicker'
import {
  archiveDaysOf,
  defaultDiskSize,
  depositForSize,
  diskRangeOf,
  firstTierAbove,
  formatAvailableCredits,
  retentionDaysOf,
} from './diskTexts'
import { PcSection, SHARED_MIDDLE } from './PcSection'
import type { useCloudPc } from './useCloudPc'

interface CloudPcDiskSectionProps {
  cloudPc: ReturnType<typeof useCloudPc>
  isDisabled: boolean
}

const WAITING = '正在获取磁盘档位与积分余额…'
const UNREAD = '磁盘信息没有读到，可以刷新重试'

/** The disk that all projects share, and the credits that the user has deposited for it. */
export function CloudPcDiskSection({ cloudPc, isDisabled }: CloudPcDiskSectionProps) {
  const { control, disk, diskOptions, diskWork, diskError, loadError } = cloudPc
  const [isExpanding, setIsExpanding] = useState(false)
  const toggleSheet = (isOpen: boolean) => () => {
    control.clearErrors()
    setIsExpanding(isOpen)
  }
  return (
    <PcSection title="磁盘" aside="所有项目共用" isWide>
      {disk ? (
        <Summary
          disk={disk}
          options={diskOptions}
          cloudPc={cloudPc}
          isDisabled={isDisabled}
          onExpand={toggleSheet(true)}
        />
      ) : diskOptions ? (
        <FirstDisk options={diskOptions} cloudPc={cloudPc} isDisabled={isDisabled} />
      ) : (
        <p className="text-sm text-muted-foreground">{loadError ? UNREAD : WAITING}</p>
      )}
      {diskError && !isExpanding && (
        <p role="alert" className="pt-2 text-sm text-destructive">
          {diskError}
        </p>
      )}
      {isExpanding && disk && diskOptions && (
        <ExpandSheet
          key={disk.sizeGb}
          disk={disk}
          options={diskOptions}
          isBusy={diskWork === 'expand'}
          error={diskError}
          onClose={toggleSheet(false)}
          onConfirm={async (sizeGb) => control.changeDisk('expand', sizeGb)}
        />
      )}
    </PcSection>
  )
}

function FirstDisk({ options, cloudPc, isDisabled }: CloudPcDiskSectionProps & { options: DiskOptions }) {
  const { control, diskWork } = cloudPc
  const [sizeGb, setSizeGb] = useState(() => defaultDiskSize(options))
  const [hasAgreed, setHasAgreed] = useState(false)
  const days = retentionDaysOf(options)
  const archiveDays = archiveDaysOf(options)
  return (
    <div className="grid gap-3">
      <p className="text-xs text-muted-foreground">首次初始化时选择磁盘规格；之后所有项目共用这块盘，只能扩容。</p>
      <DiskSizePicker options={options} value={sizeGb} onChange={setSizeGb} hasSummary />
      <p className="text-xs text-pretty text-muted-foreground">
        押金 {days} 天只作兜底：正常按积分实时扣费，积分不足才开始抵扣押金；押金扣完后磁盘额度释放、工作区快照仅保留{' '}
        {archiveDays} 天
      </p>
      <label className="flex items-start gap-3 text-sm">
        <Checkbox
          aria-label="同意磁盘押金与到期策略"
          checked={hasAgreed}
          onCheckedChange={(checked) => setHasAgreed(checked === true)}
        />
        <span>
          我已阅读并同意：积分不足时开始抵扣押金，押金 {days} 天扣完后磁盘释放、工作区快照仅保留 {archiveDays} 天
        </span>
      </label>
      <Button
        variant="secondary"
        busy={diskWork === 'init'}
        disabled={!sizeGb || !hasAgreed || isDisabled || !!diskWork}
        onClick={() => void control.changeDisk('init', sizeGb)}
      >
        {diskWork === 'init' ? '初始化中…' : '初始化磁盘'}
      </Button>
      <p className="text-xs text-pretty text-muted-foreground">
        初始化后不能改小，只能按差额押金扩容；押金从当前可用积分中预扣，正常按积分实时扣费，积分不足才抵扣押金。
      </p>
    </div>
  )
}

const STATUSES: Partial<Record<string, { label: string; tone: 'good' | 'plain' | 'bad' }>> = {
  active: { label: '使用中', tone: 'good' },
  paused: { label: '已暂停', tone: 'plain' },
  exhausted: { label: '已到期', tone: 'bad' },
  released: { label: '已释放', tone: 'bad' },
}

interface SummaryProps extends CloudPcDiskSectionProps {
  disk: CloudPcDisk
  options: DiskOptions | null | undefined
  onExpand: () => void
}

function Summary({ disk, options, cloudPc, isDisabled, onExpand }: SummaryProps) {
  const { control, diskWork } = cloudPc
  const { sizeGb, status, remainingCredits = 0, remainingHours = 0, paidUntil, snapshotKeptUntil } = disk
  const { label, tone } = STATUSES[status] ?? { label: status, tone: 'good' }
  const until = paidUntil && formatMonthDayTime(paidUntil)
  const kept = snapshotKeptUntil && formatMonthDayTime(snapshotKeptUntil)
  const canGrow = !!options && diskRangeOf(options)[1] > sizeGb
  const isBlocked = isDisabled || !!diskWork
  return (
    <div className="tabular-nums md:relative">
      <p className="flex min-h-9 items-center gap-2 text-sm">
        <HardDrive size={20} strokeWidth={1.75} aria-hidden className="text-muted-foreground" />
        规格<b className="text-base font-semibold">{sizeGb}GB</b>
        <StatusBadge tone={tone}>{label}</StatusBadge>
      </p>
      <dl className={cn('grid grid-cols-2 gap-y-3 pt-2.5 pb-4 md:pb-0', SHARED_MIDDLE)}>
        <Figure label="押金剩余" value={`${Math.max(remainingCredits, 0)} 积分`} />
        <Figure
          label="押金可用"
          value={status === 'active' ? `${Math.max(remainingHours, 0)} 小时` : '—'}
          className="border-l border-border pl-4 md:border-0 md:pl-0"
        />
        <Figure
          label="押金可用至"
          value={until || '—'}
          title={until ? `押金可用至 ${until}` : undefined}
          className="col-span-2 flex-row items-center justify-between border-t border-border pt-3 md:flex-col-reverse md:items-start md:border-0 md:pt-0"
        />
      </dl>
      {isDiskExpired(disk) ? (
        <div className="w-full md:pt-4">
          <p role="alert" className="pb-3 text-sm text-destructive">
            磁盘额度已到期，{kept ? `工作区快照保留至 ${kept}；` : ''}续费 15 天可恢复
          </p>
          <Button
            variant="secondary"
            className="w-full"
            busy={diskWork === 'renew'}
            disabled={isBlocked}
            onClick={() => void control.changeDisk('renew')}
          >
            {diskWork === 'renew' ? '续费中…' : '续费 15 天'}
          </Button>
        </div>
      ) : (
        <Button
          variant="outline"
          className="w-full md:absolute md:right-0 md:bottom-0.5 md:w-auto"
          disabled={isBlocked || !canGrow}
          title={canGrow ? undefined : '已是最大规格，不能继续扩容'}
          onClick={onExpand}
        >
          扩容
        </Button>
      )}
    </div>
  )
}

interface FigureProps {
  label: string
  value: string
  title?: string
  className?: string
}

const Figure = ({ label, value, title, className }: FigureProps) => (
  <div title={title} className={cn('flex flex-col-reverse', className)}>
    <dt className="text-xs text-muted-foreground">{label}</dt>
    <dd className="font-semibold">{value}</dd>
  </div>
)

interface ExpandSheetProps {
  disk: CloudPcDisk
  options: DiskOptions
  isBusy: boolean
  error?: string
  onClose: () => void
  /** Resolves to true if the disk was expanded. */
  onConfirm: (sizeGb: number) => Promise<boolean>
}

function ExpandSheet({ disk, options, isBusy, error, onClose, onConfirm }: ExpandSheetProps) {
  const [target, setTarget] = useState(() => firstTierAbove(options, disk.sizeGb))
  const more = target ? Math.max(depositForSize(options, target) - depositForSize(options, disk.sizeGb), 0) : 0
  return (
    <BottomSheet
      open
      isBusy={isBusy}
      onClose={onClose}
      title="扩容磁盘"
      subtitle="只能往大改，不能改小；补扣押金从当前可用积分中扣除"
      footer={
        <>
          <Button variant="outline" className="grow" disabled={isBusy} onClick={onClose}>
            取消
          </Button>
          <Button
            className="grow"
            busy={isBusy}
            disabled={!target}
            onClick={() => void onConfirm(target!).then((hasWorked) => hasWorked && onClose())}
          >
            {isBusy ? '扩容中…' : '确认扩容'}
          </Button>
        </>
      }
    >
      <DiskSizePicker options={options} label="扩容到" value={target} onChange={setTarget} leastGb={disk.sizeGb + 1} />
      <div className="mt-4 rounded-control bg-fill px-3.5 py-3 text-sm tabular-nums">
        <p className="font-semibold">补扣押金 {more} 积分</p>
        <p className={cn('text-xs', (options.balance ?? 0) < more ? 'text-warning' : 'text-muted-foreground')}>
          当前规格 {disk.sizeGb}GB → {target ? `${target}GB` : '待选择'} · {formatAvailableCredits(options.balance)}
        </p>
      </div>
      {error && (
        <p role="alert" className="pt-2 text-sm text-destructive">
          {error}
        </p>
      )}
    </BottomSheet>
  )
}
