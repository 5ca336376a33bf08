/*
 * Lists recommended mixes and the user's own presets in two tabs, and applies a mix to the store
 * when it is tapped. No record is kept of which mix is active: each render compares the mixes with
 * the selected sounds from the parent. Deleting a preset goes straight to the store, while
 * creating, editing and changing tabs are left to the parent.
 */
import { Check, Pencil, Plus, Sparkles, X } from 'lucide-react'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { VelmorineWhiteNoise } from '@/ui/icons/brandIcons'
import { ChoiceChip } from '@/ui/page/ChoiceChip'
import { EmptyState } from '@/ui/page/EmptyState'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { useSwipePanelsRef } from '@/ui/page/useSwipePanels'
import type { WhiteNoiseSound } from '../sounds/catalogue'
import { mixText, soundsOf, WHITE_NOISE_RECOMMENDED_MIXES, type WhiteNoisePreset } from '../sounds/mixes'
import { useWhiteNoiseStore } from '../useWhiteNoiseStore'

/**
 * The order matters, because the swipe panels work with positions: 0 is `recommended` and 1 is
 * `custom`. A further tab would also need its own chip and panel below, where everything except
 * `recommended` is shown as `custom`.
 */
const TABS = ['recommended', 'custom'] as const
export type MixTab = (typeof TABS)[number]

interface WhiteNoiseMixListProps {
  tab: MixTab
  onTabChange: (tab: MixTab) => void
  selected: readonly WhiteNoiseSound[]
  onCreate: () => void
  /**
   * Receives the preset without its sounds having been applied to the store, so loading them is up
   * to the handler.
   */
  onEdit: (preset: WhiteNoisePreset) => void
}

export function WhiteNoiseMixList({ tab, onTabChange, selected, onCreate, onEdit }: WhiteNoiseMixListProps) {
  const presets = useWhiteNoiseStore((store) => store.presets)
  const { applySoundMix, deletePreset } = useWhiteNoiseStore.getState()
  // Swipes and taps on the chips both end in `onTabChange`, so the parent's `tab` is the only
  // state and the two can't disagree.
  const panel = useSwipePanelsRef({
    index: TABS.indexOf(tab),
    count: TABS.length,
    onIndexChange: (index) => onTabChange(TABS[index]!),
  })
  /** Compares the selected sounds, but not their volumes. */
  const isActive = ({ sounds }: WhiteNoisePreset): boolean =>
    Object.keys(sounds).length === selected.length && selected.every(({ id }) => id in sounds)
  // With rain and wind selected, `isActive` rejects a mix of rain alone by its length, and a mix
  // of rain and fire because wind is not in it. Since volumes don't count, a mix stays marked
  // after a volume has been changed, and two mixes of the same sounds are both marked.
  return (
    <>
      <div className="flex shrink-0 items-center justify-between pt-1 pb-3 md:pt-2">
        <h2 className="font-semibold">白噪音</h2>
        <Button variant="secondary" size="sm" aria-label="创建白噪音" onClick={onCreate}>
          <Plus className="size-4" aria-hidden />
          创建
        </Button>
      </div>
      <div className="flex shrink-0 flex-wrap gap-2 pb-4">
        <ChoiceChip isChosen={tab === 'recommended'} onClick={() => onTabChange('recommended')}>
          <Sparkles aria-hidden />
          推荐
        </ChoiceChip>
        <ChoiceChip isChosen={tab === 'custom'} onClick={() => onTabChange('custom')}>
          自定义
          {presets.length > 0 && <span className="text-muted-foreground tabular-nums">{presets.length}</span>}
        </ChoiceChip>
      </div>
      <div ref={panel} className="-mx-gutter -mt-1 min-h-0 grow overflow-y-auto px-gutter pt-1 pb-4">
        {tab === 'recommended' ? (
          <div className="grid grid-cols-2 gap-stack">
            {WHITE_NOISE_RECOMMENDED_MIXES.map((mix) => (
              <button
                key={mix.id}
                type="button"
                aria-pressed={isActive(mix)}
                onClick={() => applySoundMix(mix.sounds)}
                className={cn(
                  'flex min-h-18 min-w-0 items-center gap-2 rounded-card border px-4 py-3 text-left',
                  ground(isActive(mix)),
                )}
              >
                <MixWords mix={mix} />
                {isActive(mix) && <Check role="img" aria-label="正在播放" className="size-5 shrink-0 text-primary" />}
              </button>
            ))}
          </div>
        ) : presets.length ? (
          <ul className="grid gap-stack">
            {presets.map((preset) => (
              <li
                key={preset.id}
                className={cn('flex min-h-16 items-center gap-2 rounded-card border pr-3', ground(isActive(preset)))}
              >
                <button
                  type="button"
                  aria-pressed={isActive(preset)}
                  onClick={() => applySoundMix(preset.sounds)}
                  className="flex min-w-0 grow items-center self-stretch py-3 pl-4 text-left"
                >
                  <MixWords mix={preset} />
                </button>
                <HeaderIconButton ariaLabel={`编辑组合 ${preset.name}`} onClick={() => onEdit(preset)}>
                  <Pencil />
                </HeaderIconButton>
                <HeaderIconButton ariaLabel={`删除组合 ${preset.name}`} onClick={() => deletePreset(preset.id)}>
                  <X />
                </HeaderIconButton>
              </li>
            ))}
          </ul>
        ) : (
          <EmptyState
            icon={VelmorineWhiteNoise}
            title="还没有自定义组合，点右上角「创建」搭配专属白噪音"
            className="[&_h2]:max-w-68 [&_h2]:text-balance [&_h2]:break-keep"
          />
        )}
      </div>
    </>
  )
}

/**
 * Used by both tabs, so an active mix looks the same in each. It may be declared below the
 * component, because it is first called when rendering.
 */
const ground = (isActive: boolean): string =>
  isActive ? 'border-primary-line bg-primary-soft' : 'border-border bg-card hover:border-input'

/**
 * `min-w-0` lets the text shrink inside the flex row. Without it a long name would not be
 * truncated and would push the icons aside. The second line is derived from the mix's sounds, so
 * it needs no update of its own after an edit.
 */
const MixWords = ({ mix }: { mix: WhiteNoisePreset }) => (
  <span className="min-w-0 grow">
    <b className="block truncate text-base leading-5.5 font-semibold">{mix.name}</b>
    <span className="mt-0.5 block truncate text-xs text-muted-foreground">{mixText(soundsOf(mix.sounds))}</span>
  </span>
)
