import type { WorkoutReward } from '@/services/WorkoutApi'
import { Button } from '@/ui/form/Button'
import { Dialog, DialogContent, DialogDescription, DialogTitle } from '@/ui/overlays/Dialog'

export const WorkoutRewardDialog = ({ reward, onClose }: { reward?: WorkoutReward; onClose: () => void }) => (
  <Dialog open={!!reward} onOpenChange={onClose}>
    <DialogContent showCloseButton={false} className="justify-items-center text-center sm:max-w-88">
      <DialogTitle>恭喜获得奖励</DialogTitle>
      <DialogDescription>已解锁到你的「奖励池」，记得去兑现～</DialogDescription>
      <p className="grid gap-2 font-semibold">
        <span className="text-[3rem] leading-none">{reward?.icon || '🎁'}</span>
        {reward?.title}
      </p>
      <Button className="w-full" onClick={onClose}>
        开心收下
      </Button>
    </DialogContent>
  </Dialog>
)
