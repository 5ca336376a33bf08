import type { RewardItem } from '@/services/SystemApi'
import { Button } from '@/ui/form/Button'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogTitle } from '@/ui/overlays/Dialog'
import type { GrowthTemplate } from '../template/growthTemplates'
import { growthTheme } from '../template/growthTheme'
import { RewardFace } from './rewardLists'

interface RedeemConfirmDialogProps {
  item: RewardItem
  balance: number
  template: GrowthTemplate
  busy: boolean
  onConfirm: () => void
  onClose: () => void
}

export function RedeemConfirmDialog({ item, balance, template, busy, onConfirm, onClose }: RedeemConfirmDialogProps) {
  const { currencyName } = template
  return (
    <Dialog open onOpenChange={onClose}>
      <DialogContent
        {...growthTheme(template)}
        showCloseButton={false}
        className="grown justify-items-center text-center sm:max-w-88"
      >
        <DialogTitle>确认兑换</DialogTitle>
        <RewardFace item={item} className="size-16 text-4xl" />
        <p className="text-base font-semibold">{item.title}</p>
        <DialogDescription className="tabular-nums">
          消耗 {item.cost} {currencyName}，兑换后剩余 {balance - item.cost} {currencyName}
        </DialogDescription>
        <DialogFooter className="w-full">
          <Button variant="outline" disabled={busy} onClick={onClose}>
            再想想
          </Button>
          <Button busy={busy} onClick={onConfirm}>
            确认兑换
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
