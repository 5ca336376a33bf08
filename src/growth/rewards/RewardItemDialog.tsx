import { ImagePlus, Trash2, X } from 'lucide-react'
import { useId, useRef, useState } from 'react'
import { useFormDraft } from '@/chat/engine/drafts/useFormDraft'
import { readWholeNumber } from '@/core/text/readNumber'
import type { RewardItem, RewardItemInput } from '@/services/SystemApi'
import { useMediaUpload } from '@/services/uploads/useMediaUpload'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { Field } from '@/ui/form/Field'
import { Input } from '@/ui/form/Input'
import { NumberField } from '@/ui/form/NumberField'
import { Switch } from '@/ui/form/Switch'
import { useBusy } from '@/ui/form/useBusy'
import { useIsMobile } from '@/ui/layout/useIsMobile'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { LazyImage } from '@/ui/page/LazyImage'
import { Spinner } from '@/ui/page/Spinner'
import type { GrowthTemplate } from '../template/growthTemplates'
import { growthTheme } from '../template/growthTheme'

const ICONS = ['🎁', '🧋', '☕', '🍰', '🍜', '🍿', '🎬', '🎮', '📖', '🛍️', '✈️', '😴']

interface RewardItemDialogProps {
  /** The reward to edit, or null for a new one. */
  initial: RewardItem | null
  template: GrowthTemplate
  onSave: (input: RewardItemInput) => Promise<unknown>
  onDelete: (item: RewardItem) => Promise<unknown>
  onClose: () => void
}

export function RewardItemDialog({ initial, template, onSave, onDelete, onClose }: RewardItemDialogProps) {
  const formId = useId()
  const [icon, setIcon] = useState(initial?.icon ?? ICONS[0]!)
  const [title, setTitle] = useState(initial?.title ?? '')
  const [cost, setCost] = useState(initial ? String(initial.cost) : '')
  const [description, setDescription] = useState(initial?.description ?? '')
  const [repeatable, setRepeatable] = useState(initial?.repeatable ?? false)
  const [image, setImage] = useState<{ id: string; url?: string }>({
    id: initial?.imageFileId ?? '',
    url: initial?.imageUrl,
  })
  const restore = (kept: typeof form) => {
    setIcon(kept.icon)
    setTitle(kept.title)
    setCost(kept.cost)
    setDescription(kept.description)
    setRepeatable(kept.repeatable)
    setImage(kept.image)
  }
  const form = { icon, title, cost, description, repeatable, image }
  const saving = useFormDraft('reward', initial?.id, form, restore)
  const deleting = useBusy()
  const isBusy = saving.isBusy || deleting.isBusy
  const [isUploading, setUploading] = useState(false)
  const price = readWholeNumber(cost, 1, Number.MAX_SAFE_INTEGER)
  // Saving is disabled during the upload: otherwise the reward would be saved without its picture.
  const isValid = !!title.trim() && !!price && !isUploading
  const save = async () => {
    if (!isValid || isBusy) return
    const input = {
      title: title.trim(),
      icon,
      description: description.trim() || undefined,
      imageFileId: image.id,
      cost: price,
      repeatable,
    }
    if (await saving.run(() => onSave(input), '保存失败，请稍后重试')) onClose()
  }
  const remove = async (item: RewardItem) => {
    if (await deleting.run(() => onDelete(item), '删除失败，请稍后重试')) onClose()
  }
  const buttons = (
    <div {...growthTheme(template)} className="grown flex grow gap-2.5">
      {initial && (
        <Button
          variant="destructive"
          size="icon"
          aria-label="删除"
          disabled={isBusy}
          onClick={() => void remove(initial)}
        >
          <Trash2 className="size-5" aria-hidden />
        </Button>
      )}
      <Button type="submit" form={formId} className="grow" busy={isBusy} disabled={!isValid}>
        {initial ? '保存' : '添加'}
      </Button>
    </div>
  )
  return (
    <BottomSheet
      open
      onClose={onClose}
      isBusy={isBusy}
      isCentredWhenWide
      title={initial ? '编辑奖励' : '添加奖励'}
      hasCloseButton={!useIsMobile()}
      footer={buttons}
      className="max-h-[90dvh]"
    >
      <form
        {...growthTheme(template)}
        id={formId}
        className="grown grid gap-4"
        onSubmit={(event) => {
          event.preventDefault()
          void save()
        }}
      >
        <Field label="图标" isGroup>
          <div className="grid grid-cols-6 gap-2">
            {ICONS.map((each) => (
              <button
                key={each}
                type="button"
                aria-label={`图标 ${each}`}
                aria-pressed={each === icon}
                onClick={() => setIcon(each)}
                className={cn(
                  'grid h-11 place-items-center rounded-inner border text-xl',
                  each === icon ? 'border-primary-line bg-primary-soft' : 'border-transparent bg-fill',
                )}
              >
                {each}
              </button>
            ))}
          </div>
        </Field>
        <Field label="奖励名称">
          <Input
            value={title}
            maxLength={30}
            placeholder="如：喝一杯奶茶"
            onChange={({ target }) => setTitle(target.value)}
          />
        </Field>
        <Field label="图片（可选）" isGroup>
          <WishPicture image={image} onChange={setImage} isUploading={isUploading} setUploading={setUploading} />
        </Field>
        <Field label={`需要 ${template.currencyName}（正整数）`}>
          <NumberField isDigits value={cost} placeholder="100" aria-invalid={!!cost && !price} onChange={setCost} />
        </Field>
        <Field label="备注（可选）">
          <Input
            value={description}
            maxLength={100}
            placeholder="奖励自己的理由…"
            onChange={({ target }) => setDescription(target.value)}
          />
        </Field>
        <div className="flex items-center justify-between gap-4">
          <div>
            <p className="text-sm">可重复兑换</p>
            <p className="text-xs text-muted-foreground">开启后可反复兑换；关闭则兑换一次后标记为已达成</p>
          </div>
          <Switch aria-label="可重复兑换" checked={repeatable} onCheckedChange={setRepeatable} />
        </div>
      </form>
    </BottomSheet>
  )
}

interface WishPictureProps {
  image: { id: string; url?: string }
  onChange: (image: { id: string; url?: string }) => void
  isUploading: boolean
  setUploading: (isUploading: boolean) => void
}

function WishPicture({ image, onChange, isUploading, setUploading }: WishPictureProps) {
  const picker = useRef<HTMLInputElement>(null)
  const { uploadImage } = useMediaUpload()
  const upload = async (file: File | undefined) => {
    // Empties the file field. Otherwise choosing the same file again would fire no event.
    picker.current!.value = ''
    if (!file) return
    setUploading(true)
    const uploaded = await uploadImage(file).catch(() => null)
    if (uploaded) onChange({ id: uploaded.id, url: uploaded.url })
    setUploading(false)
  }
  if (image.id)
    return (
      <div className="relative w-fit">
        <LazyImage src={image.url} alt="奖励图片" className="size-20 rounded-control bg-fill object-cover" />
        <button
          type="button"
          aria-label="移除图片"
          onClick={() => onChange({ id: '' })}
          className="absolute -top-2 -right-2 grid size-6 place-items-center rounded-full border bg-card after:absolute after:-inset-2.5"
        >
          <X className="size-3.5" aria-hidden />
        </button>
      </div>
    )
  return (
    <div className="flex items-center gap-3 text-xs text-muted-foreground">
      <input
        ref={picker}
        type="file"
        accept="image/*"
        hidden
        onChange={({ target }) => void upload(target.files?.[0])}
      />
      <button
        type="button"
        aria-label="添加图片"
        disabled={isUploading}
        onClick={() => picker.current?.click()}
        className="grid size-20 place-items-center rounded-control border border-dashed border-input hover:bg-fill"
      >
        {isUploading ? <Spinner /> : <ImagePlus className="size-6" aria-hidden />}
      </button>
      {isUploading ? '上传中…' : '点击添加一张心愿图片'}
    </div>
  )
}
