/*
 * Lets the user put together a mix by switching sounds on and off, one category at a time. There
 * is no separate draft: tiles, chips, shuffle and clear change `useWhiteNoiseStore` directly, so
 * the running engine plays each change at once if playback is on. The parent supplies the selected
 * sounds and the open category, and decides what saving and going back do.
 */
import { ChevronLeft, Eraser, Shuffle, X } from 'lucide-react'
import { useLayoutEffect, useRef } from 'react'
import { Button } from '@/ui/form/Button'
import { ChoiceChip } from '@/ui/page/ChoiceChip'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { WHITE_NOISE_SOUNDS, type WhiteNoiseSound } from '../sounds/catalogue'
import { useWhiteNoiseStore } from '../useWhiteNoiseStore'
import { SoundIcon } from './SoundIcon'
import { SoundTile } from './SoundTile'

interface WhiteNoiseMixEditorProps {
  /**
   * Changes only the wording. `onSave` is called for new and existing mixes alike, so the parent
   * has to tell them apart.
   */
  isNew: boolean
  categoryId: string
  onCategoryChange: (id: string) => void
  /**
   * Shown as chips without regard to the open category, so a sound can be removed while another
   * category is shown.
   */
  selected: readonly WhiteNoiseSound[]
  onBack: () => void
  onSave: () => void
}

export function WhiteNoiseMixEditor(props: WhiteNoiseMixEditorProps) {
  const { isNew, categoryId, onCategoryChange, selected, onBack, onSave } = props
  const { toggleSound, shuffle, unselectAll } = useWhiteNoiseStore.getState()
  // `categoryId` must be the id of an entry in `WHITE_NOISE_SOUNDS`, because an unknown id would
  // throw here.
  const sounds = WHITE_NOISE_SOUNDS.find(({ id }) => id === categoryId)!.sounds
  const category = useRef<HTMLButtonElement>(null)
  // Scrolls to the selected category, which may be outside the visible part of the row.
  useLayoutEffect(() => {
    // The ref is set by now, since layout effects run after the elements are attached. They also
    // run before painting, so the row doesn't visibly jump.
    const chip = category.current!
    const row = chip.parentElement!
    // Centres the chip. With a chip 80 wide at offset 400 in a row 300 wide, this gives 400 - (300
    // - 80) / 2 = 290. For the first chips the result can be negative, which the browser treats as
    // 0. The row is `relative` so that `offsetLeft` is measured from it.
    row.scrollLeft = chip.offsetLeft - (row.clientWidth - chip.offsetWidth) / 2
  }, [])
  // The save button exists only while something is selected, so an empty mix can't be saved from
  // here.
  return (
    <>
      <div className="flex shrink-0 items-center pt-1 pb-2">
        <HeaderIconButton ariaLabel="返回组合列表" onClick={onBack} className="-ml-2">
          <ChevronLeft />
        </HeaderIconButton>
        <h2 className="grow text-center font-semibold">{isNew ? '创建白噪音' : '编辑白噪音'}</h2>
        <span className="w-7" />
      </div>
      <div className="flex min-h-9 shrink-0 items-center gap-2">
        <span className="text-sm text-muted-foreground tabular-nums">已选 {selected.length} 个</span>
        {selected.length > 0 && (
          <Button variant="link" size="sm" aria-label={isNew ? '保存为组合' : '保存修改'} onClick={onSave}>
            {isNew ? '保存' : '更新'}
          </Button>
        )}
        <span className="grow" />
        <HeaderIconButton ariaLabel="随机组合" title="随机组合" onClick={shuffle}>
          <Shuffle />
        </HeaderIconButton>
        <HeaderIconButton
          ariaLabel="清空"
          title="清空"
          disabled={!selected.length}
          onClick={unselectAll}
          className="-mr-2"
        >
          <Eraser />
        </HeaderIconButton>
      </div>
      <div className="-mx-gutter -mt-1 min-h-0 grow overflow-y-auto px-gutter pt-1 pb-4">
        <div className="flex min-h-8 flex-wrap items-center gap-2 pt-2 pb-4">
          {selected.length ? (
            selected.map(({ id, label }) => (
              <ChoiceChip
                key={id}
                isChosen={false}
                aria-pressed={undefined}
                aria-label={`移除 ${label}`}
                onClick={() => toggleSound(id)}
                className="pr-2.5"
              >
                {label}
                <X className="text-muted-foreground" aria-hidden />
              </ChoiceChip>
            ))
          ) : (
            <p className="text-sm text-muted-foreground">点击下方声音组合播放</p>
          )}
        </div>
        <div className="grid grid-cols-4 gap-2">
          {sounds.map((sound) => (
            <SoundTile key={sound.id} sound={sound} />
          ))}
        </div>
      </div>
      <div
        role="group"
        aria-label="声音分类"
        className="relative -mx-gutter flex shrink-0 [scrollbar-width:none] gap-2 overflow-x-auto px-gutter py-3"
      >
        {WHITE_NOISE_SOUNDS.map(({ id, title }) => (
          <ChoiceChip
            key={id}
            ref={id === categoryId ? category : undefined}
            isChosen={id === categoryId}
            onClick={() => onCategoryChange(id)}
            className="md:grow md:justify-center md:px-0"
          >
            <SoundIcon id={id} />
            {title}
          </ChoiceChip>
        ))}
      </div>
    </>
  )
}
