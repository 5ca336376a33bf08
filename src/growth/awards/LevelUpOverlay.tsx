import { CircleStar, Sparkles } from 'lucide-react'
import { useEffect, useState, type ReactNode } from 'react'
import { toast } from 'sonner'
import { outcomeText } from '@/core/http/UnknownOutcome'
import type { LevelUpGift } from '@/services/dispatchGrowthAward'
import type { SkillRecord } from '@/services/SkillsApi'
import { Button } from '@/ui/form/Button'
import { useBusy } from '@/ui/form/useBusy'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { Dialog, DialogContent, DialogTitle } from '@/ui/overlays/Dialog'
import { Surface } from '@/ui/overlays/Surface'
import { useSkillsStore } from '../skills/useSkillsStore'
import { playLevelUpArpeggio } from '../template/chimes'
import type { GrowthTemplate } from '../template/growthTemplates'
import { growthTheme } from '../template/growthTheme'

interface GiftItem {
  key: string
  icon: ReactNode
  label: string
  badge: string
  detail: string
}

interface LevelUpOverlayProps {
  gift: LevelUpGift
  template: GrowthTemplate
  onClaim: () => Promise<unknown>
  onLater: () => void
}

const NIGHT = 'linear-gradient(rgb(var(--primary-rgb) / .1) 0 0) rgb(8 7 13 / .965)'

/** Announces a new level and offers its gift. Always dark, in every theme. */
export function LevelUpOverlay({ gift, template, onClaim, onLater }: LevelUpOverlayProps) {
  const skills = useSkillsStore((store) => store.skills)
  const items = buildGiftItems(gift, skills, template.currencyName)
  const [selected, setSelected] = useState<GiftItem>()
  const { isBusy, run } = useBusy()
  useEffect(playLevelUpArpeggio, [gift])
  const claim = async () => {
    try {
      await onClaim()
    } catch (failure) {
      toast.error(outcomeText(failure, '领取失败，请稍后重试'))
      throw failure
    }
  }
  return (
    <Dialog open onOpenChange={() => !isBusy && onLater()}>
      <DialogContent
        {...growthTheme(template, { background: NIGHT })}
        data-palette-preview="purple"
        aria-describedby={undefined}
        position="custom"
        showCloseButton={false}
        onPointerDownOutside={(event) => event.preventDefault()}
        className="grown inset-0 h-dvh w-full max-w-none content-center-safe justify-items-center gap-0 overflow-y-auto rounded-none border-0 px-6 py-8 text-center sm:max-w-none"
      >
        <p className="animate-breathe text-sm tracking-[.2em]">境界晋升</p>
        <DialogTitle className="mt-1 mb-2 text-3xl text-(--accent-text)">{gift.levelTitle}</DialogTitle>
        <p className="text-sm text-muted-foreground">系统已为你备好一份晋升大礼包</p>
        <Surface variant="raised" className="mt-8 w-full max-w-88 rounded-panel p-5 text-left">
          <p className="flex items-baseline justify-between">
            <span className="text-base font-semibold">晋升大礼包</span>
            <span className="text-xs text-muted-foreground">共 {items.length} 件</span>
          </p>
          <p className="text-xs text-muted-foreground">点击物品查看详情，确认后领取</p>
          <div className="mt-4.5 mb-5 grid grid-cols-3 gap-2">
            {items.map((item) => (
              <button
                key={item.key}
                type="button"
                aria-label={`${item.label} ${item.badge}`}
                onClick={() => setSelected(item)}
                className="grid min-w-0 justify-items-center gap-0.5 rounded-inner bg-fill px-1 py-3 text-sm hover:bg-fill-hover"
              >
                <span className="grid h-8 place-items-center text-2xl">{item.icon}</span>
                <span className="max-w-full truncate">{item.label}</span>
                <span className="text-2xs text-muted-foreground">{item.badge}</span>
              </button>
            ))}
          </div>
          <Button className="w-full" busy={isBusy} onClick={() => void run(claim)}>
            {isBusy ? '领取中…' : '领取大礼包'}
          </Button>
        </Surface>
        <Button variant="ghost" className="mt-3 font-normal" disabled={isBusy} onClick={onLater}>
          稍后再领
        </Button>
        <BottomSheet open={!!selected} onClose={() => setSelected(undefined)} title={selected?.label} palette="purple">
          {selected && (
            <div {...growthTheme(template)} className="grown grid justify-items-center gap-2 pb-2 text-center text-sm">
              <span className="text-4xl">{selected.icon}</span>
              <span className="text-muted-foreground">{selected.badge}</span>
              <p className="pb-3 text-pretty">{selected.detail}</p>
              <Button variant="secondary" className="w-full" data-bottom-sheet-close>
                知道了
              </Button>
            </div>
          )}
        </BottomSheet>
      </DialogContent>
    </Dialog>
  )
}

const SPARKLES = <Sparkles className="size-6.5 text-(--accent-text)" aria-hidden />

function buildGiftItems(
  { coins, unlockedSkills }: LevelUpGift,
  skills: readonly SkillRecord[],
  currency: string,
): GiftItem[] {
  const items: GiftItem[] = unlockedSkills.map(({ id, name }) => {
    const known = skills.find((skill) => skill.id === id)
    return {
      key: `skill:${id}`,
      icon: known?.icon || SPARKLES,
      label: name,
      badge: '已解锁',
      detail: known?.description || `${name} 已随境界提升解锁，可直接在功能入口使用。`,
    }
  })
  if (coins > 0)
    items.unshift({
      key: 'coins',
      icon: <CircleStar className="size-6.5 text-primary" aria-hidden />,
      label: currency,
      badge: `+${coins}`,
      detail: `${currency}是系统奖励池的通用货币，可用于兑换你为自己设置的奖励。点击领取后立即入账。`,
    })
  if (items.length) return items
  const detail = '一次境界提升带来的感悟，会沉淀为下一次成长的起点。'
  return [{ key: 'insight', icon: SPARKLES, label: '境界感悟', badge: '+1', detail }]
}
