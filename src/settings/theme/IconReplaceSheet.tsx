import type { ThemeIconEntry } from '@/shell/theme/themeIconCatalogue'
import { Button } from '@/ui/form/Button'
import { Sheet, SheetContent, SheetHeader, SheetTitle } from '@/ui/overlays/Sheet'

interface IconReplaceSheetProps {
  icon: ThemeIconEntry
  url?: string
  isCustom: boolean
  open: boolean
  onOpenChange: (open: boolean) => void
  onPick: () => void
  onReset: () => void
}

export function IconReplaceSheet({ icon, url, isCustom, open, onOpenChange, onPick, onReset }: IconReplaceSheetProps) {
  const { label, Icon } = icon
  return (
    <Sheet open={open} onOpenChange={onOpenChange}>
      <SheetContent
        side="bottom"
        showCloseButton={false}
        aria-describedby={undefined}
        className="max-h-[85dvh] overflow-y-auto pb-safe-bottom"
      >
        <SheetHeader>
          <SheetTitle>{label}</SheetTitle>
          <p className="text-sm text-muted-foreground">更换后，App 内的「{label}」图标会替换成这张图片。</p>
        </SheetHeader>
        <div className="mx-auto grid size-28 place-items-center rounded-card bg-(--theme-icon-tile)">
          {url ? (
            <img src={url} alt={`${label}图标预览`} className="size-24 object-contain" />
          ) : (
            <Icon size={80} strokeWidth={1} />
          )}
        </div>
        <div className="flex flex-col gap-2 p-4">
          <Button onClick={onPick}>从网盘选择</Button>
          <Button variant="outline" disabled={!isCustom} onClick={onReset}>
            恢复默认
          </Button>
          <p className="text-center text-xs text-muted-foreground">从网盘选一张图片；多选时只取第一张。</p>
        </div>
      </SheetContent>
    </Sheet>
  )
}
