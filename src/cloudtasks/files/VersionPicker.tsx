import { Check } from 'lucide-react'
import { formatMonthDayTime } from '@/core/text/dateTexts'
import type { WorkspaceVersion } from '@/services/RemoteJobsApi'
import { JOB_STATUS_LABELS } from '@/services/remoteJobStatus'
import { cn } from '@/ui/cn'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { StatusBadge } from '@/ui/page/StatusBadge'

interface VersionPickerProps {
  open: boolean
  onClose: () => void
  versions: readonly WorkspaceVersion[]
  selectedId?: string
  onSelect: (jobId: string) => void
}

/** Lists the versions of a task's files, newest first. */
export const VersionPicker = ({ open, onClose, versions, selectedId, onSelect }: VersionPickerProps) => (
  <BottomSheet
    open={open}
    onClose={onClose}
    isCentredWhenWide
    title="切换版本"
    subtitle={`共 ${versions.length} 个版本，点选切换要查看的工作区版本。`}
  >
    <ul aria-label="版本列表" className="grid gap-2">
      {[...versions]
        .sort((a, b) => b.versionNo - a.versionNo)
        .map((version) => (
          <li key={version.jobId}>
            <VersionOption
              version={version}
              isChosen={version.jobId === selectedId}
              onChoose={() => {
                onSelect(version.jobId)
                onClose()
              }}
            />
          </li>
        ))}
    </ul>
  </BottomSheet>
)

interface VersionOptionProps {
  version: WorkspaceVersion
  isChosen: boolean
  onChoose: () => void
}

function VersionOption({ version, isChosen, onChoose }: VersionOptionProps) {
  const { versionNo, status, createdAt, completedAt, outputCount = 0, hasWorkspace, memoryChars = 0 } = version
  return (
    <button
      type="button"
      aria-pressed={isChosen}
      onClick={onChoose}
      className={cn(
        'grid w-full gap-0.5 rounded-control border px-3 py-2.5 text-left text-xs text-muted-foreground tabular-nums',
        isChosen ? 'border-primary-line bg-primary-soft' : 'border-transparent bg-fill hover:bg-fill-hover',
      )}
    >
      <span className="flex items-center gap-2 pb-0.5 text-sm text-foreground">
        <span className="font-semibold">V{versionNo}</span>
        <StatusBadge>{JOB_STATUS_LABELS[status] ?? status}</StatusBadge>
        {isChosen && (
          <>
            <StatusBadge tone="soft">当前</StatusBadge>
            <Check size={16} aria-hidden className="ml-auto text-primary" />
          </>
        )}
      </span>
      <span>
        {completedAt ? `完成于 ${formatMonthDayTime(completedAt)}` : `创建于 ${formatMonthDayTime(createdAt)}`}
      </span>
      <span>
        输出结果 {outputCount} 个 · {hasWorkspace ? '有工作区现场' : '无工作区现场'}
      </span>
      <span>{memoryText(memoryChars)}</span>
    </button>
  )
}

function memoryText(characters: number): string {
  if (characters <= 0) return '无长期记忆'
  const size = characters >= 1000 ? `${(characters / 1000).toFixed(1)}k 字` : `${characters} 字`
  return `长期记忆 ${size} · 下一轮自动带上`
}
