import { ArrowLeft } from 'lucide-react'
import type { WorkspaceGeneration } from '@/services/workspaceRecords'
import { Button } from '@/ui/form/Button'
import { Surface } from '@/ui/overlays/Surface'
import { isActiveGeneration } from '../data/useCustomWorkspace'
import { GenerationStatusLine } from './GenerationStatusLine'

interface GenerationBannerProps {
  /** Closes the preview, the template gallery, or the template that the user tries out. */
  onBack?: () => void
  backLabel: string
  mode?: 'trial' | 'preview'
  generation?: WorkspaceGeneration
  disabled: boolean
  onPending: (generation: WorkspaceGeneration) => void
  onReady: (versionId: string) => void
  onCancel: (generation: WorkspaceGeneration) => void
  onRevise: (generation: WorkspaceGeneration) => void
}

const HINTS = {
  trial: '试记一条，熟悉后点「使用模板」。试玩记录只在本次体验中保留。',
  preview: '先试试新版页面，满意后点「应用」即可生效。',
}

/** Tells the user that the page shows a template or a preview, and shows the status of the assistant's work. */
export function GenerationBanner({ onBack, backLabel, mode, generation, ...actions }: GenerationBannerProps) {
  if (!onBack && !mode && !generation) return null
  return (
    <div className="grid grid-cols-1 gap-4">
      {(onBack || mode) && (
        <div className="grid justify-items-start gap-1">
          {onBack && (
            <Button
              variant="ghost"
              size="sm"
              className="-ml-2 gap-1 px-2 text-xs font-normal text-muted-foreground"
              onClick={onBack}
            >
              <ArrowLeft size={16} aria-hidden />
              {backLabel}
            </Button>
          )}
          {mode && <p className="text-sm">{HINTS[mode]}</p>}
        </div>
      )}
      {generation && <GenerationCard generation={generation} {...actions} />}
    </div>
  )
}

type CardProps = Required<Pick<GenerationBannerProps, 'disabled' | 'onPending' | 'onReady' | 'onCancel' | 'onRevise'>>

function GenerationCard(props: CardProps & { generation: WorkspaceGeneration }) {
  const { generation, disabled, onPending, onReady, onCancel, onRevise } = props
  const { prompt, status, versionId } = generation
  return (
    <Surface className="grid grid-cols-1 gap-3 rounded-card p-card">
      <GenerationStatusLine generation={generation} />
      <p className="line-clamp-2 font-serif wrap-anywhere">{prompt}</p>
      <div className="grid grid-cols-2 gap-2 tablet:flex">
        {status === 'ready' && versionId && (
          <Button className="col-span-2" disabled={disabled} onClick={() => onReady(versionId)}>
            查看预览
          </Button>
        )}
        {status === 'failed' && (
          <Button variant="secondary" className="col-span-2" disabled={disabled} onClick={() => onRevise(generation)}>
            编辑后重试
          </Button>
        )}
        {isActiveGeneration(generation) && (
          <>
            <Button variant="outline" disabled={disabled} onClick={() => onCancel(generation)}>
              取消改造
            </Button>
            <Button variant="secondary" onClick={() => onPending(generation)}>
              查看进度
            </Button>
          </>
        )}
      </div>
    </Surface>
  )
}
