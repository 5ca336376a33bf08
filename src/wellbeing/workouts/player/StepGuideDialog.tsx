import type { WorkoutStep } from '@/services/WorkoutApi'
import { Button } from '@/ui/form/Button'
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '@/ui/overlays/Dialog'
import { StatusBadge } from '@/ui/page/StatusBadge'
import { setsOf, targetReps } from './segments'

/** Instructions for a step. The workout continues while they are open. */
export const StepGuideDialog = ({ open, onClose, step }: { open: boolean; onClose: () => void; step: WorkoutStep }) => (
  <Dialog open={open} onOpenChange={onClose}>
    <DialogContent aria-describedby={undefined}>
      <DialogHeader>
        <DialogTitle>{step.title || '动作讲解'}</DialogTitle>
        {step.type === 'reps' && (
          <p className="text-sm text-muted-foreground tabular-nums">
            目标 {targetReps(step)} 个 · {setsOf(step)} 组
          </p>
        )}
      </DialogHeader>
      {step.instruction && <p className="whitespace-pre-line">{step.instruction}</p>}
      {step.aiDetail && (
        <section className="grid gap-1.5 text-sm">
          <h3 className="flex items-center gap-2 text-muted-foreground">
            视频识别内容 <StatusBadge>只读</StatusBadge>
          </h3>
          <p className="whitespace-pre-line">{step.aiDetail}</p>
        </section>
      )}
      {!step.instruction && !step.aiDetail && <p>本动作暂无文字要领，跟随示范完成即可。</p>}
      <DialogFooter>
        <Button variant="secondary" onClick={onClose}>
          知道了
        </Button>
      </DialogFooter>
    </DialogContent>
  </Dialog>
)
