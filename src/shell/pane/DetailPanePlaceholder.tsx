import { detailPaneTitle, type DetailPaneEntry } from './paneEntry'

const LABELS: Partial<Record<DetailPaneEntry['kind'], string>> = {
  media: '音视频播放',
  workspace: '云任务工作区',
  entity: '实体详情',
}

/** Shown for kinds of entries that have no view yet. */
export const DetailPanePlaceholder = ({ entry }: { entry: DetailPaneEntry }) => (
  <div className="flex h-full flex-col items-center justify-center gap-1.5 px-6 text-center">
    <p className="text-base">{detailPaneTitle(entry)}</p>
    <p className="text-sm text-muted-foreground">{LABELS[entry.kind]}将在后续步骤接入详情面板</p>
  </div>
)
