import { StatusBadge } from '@/ui/page/StatusBadge'

/** The notice above every workspace version that AI has generated. */
export const WorkspaceAiNotice = () => (
  <p data-aigc-notice="workspace" className="flex items-center gap-2 text-xs text-muted-foreground">
    <span title="本内容由 AI 整理生成">
      <StatusBadge tone="soft">AI</StatusBadge>
    </span>
    本页面由 AI 生成，可在历史版本中回滚
  </p>
)
