import { Coins, Gift, Sparkles, Zap } from 'lucide-react'
import { useEffect } from 'react'
import type { RewardOption, TaskClaimReward } from '@/services/SystemApi'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '@/ui/overlays/Dialog'
import { Spinner } from '@/ui/page/Spinner'
import { playRewardChime } from '../template/chimes'
import type { GrowthTemplate } from '../template/growthTemplates'
import { growthTheme } from '../template/growthTheme'
import type { useTaskClaimFlow } from './useTaskClaimFlow'

interface SystemRewardDialogsProps {
  template: GrowthTemplate
  flow: ReturnType<typeof useTaskClaimFlow>
}

/** Lets the user choose a task's reward, then shows what they have received. */
export function SystemRewardDialogs({ template, flow }: SystemRewardDialogsProps) {
  const { claimingId, rewardChoice, rewardDialog, claim, closeChoice, closeReward } = flow
  const isBusy = !!claimingId
  return (
    <>
      <Dialog open={!!rewardChoice} onOpenChange={(isOpen) => !isOpen && !isBusy && closeChoice()}>
        {rewardChoice && (
          <DialogContent {...growthTheme(template)} className="grown" showCloseButton={!isBusy}>
            <DialogHeader>
              <DialogTitle>选择奖励</DialogTitle>
              <p className="text-sm">{rewardChoice.taskTitle}</p>
              <DialogDescription>任务完成，任选其一领取</DialogDescription>
            </DialogHeader>
            <div className="grid gap-2.5">
              {rewardChoice.options.map((option) => (
                <OptionButton
                  key={option.id}
                  option={option}
                  busy={isBusy}
                  onChoose={() => void claim(rewardChoice.taskId, option.id)}
                />
              ))}
            </div>
          </DialogContent>
        )}
      </Dialog>
      <Dialog open={!!rewardDialog} onOpenChange={(isOpen) => !isOpen && closeReward()}>
        {rewardDialog && (
          <DialogContent
            {...growthTheme(template)}
            aria-describedby={undefined}
            className="grown justify-items-center text-center sm:max-w-80"
          >
            <DialogTitle className="sr-only">任务完成</DialogTitle>
            <PaidReward {...rewardDialog} currency={template.currencyName} />
            <Button variant="secondary" onClick={closeReward}>
              知道了
            </Button>
          </DialogContent>
        )}
      </Dialog>
    </>
  )
}

const OPTION_ICONS = { coins: Coins, credits: Coins, booster: Zap, hidden: Sparkles }

interface OptionButtonProps {
  option: RewardOption
  busy: boolean
  onChoose: () => void
}

function OptionButton({ option: { type, label, description }, busy, onChoose }: OptionButtonProps) {
  const Icon = OPTION_ICONS[type] ?? Coins
  const isHidden = type === 'hidden'
  return (
    <button
      type="button"
      disabled={busy}
      onClick={onChoose}
      className={cn(
        'ui-control flex min-h-touch items-center gap-3 rounded-control border px-4 py-3 text-left hover:bg-fill',
        isHidden && 'border-2 border-primary-line bg-primary-soft',
      )}
    >
      {busy ? <Spinner /> : <Icon className="size-5 shrink-0 text-primary" aria-hidden />}
      <span className="min-w-0">
        <span className="flex items-center gap-2 text-sm font-semibold">
          {label}
          {isHidden && <span className="rounded-full bg-fill px-2 text-2xs font-normal">神秘</span>}
        </span>
        <span className="block text-xs text-muted-foreground">{description}</span>
      </span>
    </button>
  )
}

interface PaidRewardProps {
  reward: TaskClaimReward
  taskTitle: string
  currency: string
}

function PaidReward({ reward, taskTitle, currency }: PaidRewardProps) {
  const { rewardType, booster, growth = 0, coins, multiplier = 1 } = reward
  useEffect(playRewardChime, [])
  return (
    <>
      <Gift className="size-12 text-primary" strokeWidth={1.25} aria-hidden />
      <div>
        <p className="text-lg font-semibold">叮！任务完成</p>
        <p className="text-sm text-muted-foreground">{taskTitle}</p>
      </div>
      <ul className="grid gap-1 text-base font-semibold tabular-nums">
        {rewardType === 'booster' && booster && (
          <li>
            {currency} ×{booster.rate}·{booster.minutes} 分钟
          </li>
        )}
        {growth > 0 && <li>+{growth} 成长</li>}
        {coins > 0 && (
          <li>
            +{coins} {currency}
            {multiplier > 1 && <span className="ml-2 text-xs font-normal text-primary">×{multiplier} 加成</span>}
          </li>
        )}
      </ul>
    </>
  )
}
