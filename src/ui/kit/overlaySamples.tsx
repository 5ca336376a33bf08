/*
 * Opens each kind of overlay from a button of its own, and shows a context menu and the offline
 * notices next to them. `Opener` owns the open state and hands it to a render function, which
 * passes it on to the overlay; the overlay asks to be closed through `onOpenChange`. So the
 * samples don't affect each other, and none of them decides alone whether it is open. Choices in
 * the context menu and the retry button only show a toast.
 */
import { Copy, Pencil, Trash2 } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { toast } from 'sonner'
import { Button } from '@/ui/form/Button'
import { Input } from '@/ui/form/Input'
import { Label } from '@/ui/form/Label'
import { Switch } from '@/ui/form/Switch'
import { ActionContextMenu } from '@/ui/overlays/ActionContextMenu'
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from '@/ui/overlays/AlertDialog'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { DeleteConfirmDialog } from '@/ui/overlays/DeleteConfirmDialog'
import {
  Dialog,
  DialogClose,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@/ui/overlays/Dialog'
import { CachedContentNotice, NeedsNetworkNotice, OfflineEmptyState } from '@/ui/overlays/offlineNotices'
import { Sheet, SheetClose, SheetContent, SheetDescription, SheetHeader, SheetTitle } from '@/ui/overlays/Sheet'
import { TimePickerField } from '@/ui/pickers/TimePicker'
import { Sample } from './Sample'

/** Dialogs, sheets, a context menu and the offline notices. */
export const OverlaySamples = () => (
  <>
    <Sample name="弹出">
      <Opener name="对话框">{(open, setOpen) => <NameDialog open={open} onOpenChange={setOpen} />}</Opener>
      <Opener name="确认">{(open, setOpen) => <LeaveQuestion open={open} onOpenChange={setOpen} />}</Opener>
      <Opener name="删除">{(open, setOpen) => <DeletionSample open={open} onOpenChange={setOpen} />}</Opener>
      <Opener name="底部面板">{(open, setOpen) => <TodoSheet open={open} onOpenChange={setOpen} />}</Opener>
      <Opener name="侧边面板">{(open, setOpen) => <SideSheet open={open} onOpenChange={setOpen} />}</Opener>
    </Sample>
    <ActionContextMenu
      actions={[
        { id: 'edit', label: '编辑', icon: Pencil, onSelect: () => toast('编辑') },
        { id: 'copy', label: '复制', icon: Copy, onSelect: () => toast('复制'), disabled: true },
        { id: 'delete', label: '删除', icon: Trash2, variant: 'destructive', onSelect: () => toast('删除') },
      ]}
    >
      <button
        type="button"
        data-surface="content"
        className="min-h-touch rounded-card bg-card px-card text-left text-sm"
      >
        在电脑上，右击这里
      </button>
    </ActionContextMenu>
    <Sample name="离线" className="grid gap-2">
      <CachedContentNotice />
      <OfflineEmptyState
        title="这里还没有缓存"
        description="联网后会自动出现"
        onRetry={() => toast('重试')}
        className="py-4"
      />
      <NeedsNetworkNotice feature="云任务" className="py-4" />
    </Sample>
  </>
)

/**
 * The overlay comes as a function instead of an element, because it needs the state that lives
 * inside `Opener`.
 */
interface OpenerProps {
  name: string
  children: (open: boolean, setOpen: (open: boolean) => void) => ReactNode
}

/**
 * Calls `children` on every render, also while `open` is false. The overlay component therefore
 * stays mounted, and state that it declares itself survives closing and opening again.
 */
function Opener({ name, children }: OpenerProps) {
  const [open, setOpen] = useState(false)
  return (
    <>
      <Button variant="secondary" size="sm" onClick={() => setOpen(true)}>
        {name}
      </Button>
      {children(open, setOpen)}
    </>
  )
}

/**
 * The names match the props that the dialog, alert dialog and sheet roots take, so those samples
 * can spread them unchanged.
 */
interface SampleOverlayProps {
  open: boolean
  onOpenChange: (open: boolean) => void
}

/**
 * The two footer buttons close in different ways: cancelling goes through `DialogClose`, while
 * saving calls `onOpenChange` itself. Saving doesn't read the input, so the typed name goes
 * nowhere.
 */
const NameDialog = (props: SampleOverlayProps) => (
  <Dialog {...props}>
    <DialogContent>
      <DialogHeader>
        <DialogTitle>给管家起个名字</DialogTitle>
        <DialogDescription>以后它会用这个名字和你说话。</DialogDescription>
      </DialogHeader>
      <Input aria-label="管家名字" defaultValue="小汐" maxLength={12} />
      <DialogFooter>
        <DialogClose asChild>
          <Button variant="secondary">取消</Button>
        </DialogClose>
        <Button onClick={() => props.onOpenChange(false)}>保存</Button>
      </DialogFooter>
    </DialogContent>
  </Dialog>
)

/**
 * Neither footer button has a handler here: closing is left to the parts of the alert dialog,
 * which get the open state through the spread props.
 */
const LeaveQuestion = (props: SampleOverlayProps) => (
  <AlertDialog {...props}>
    <AlertDialogContent size="sm">
      <AlertDialogHeader>
        <AlertDialogTitle>离开编辑</AlertDialogTitle>
        <AlertDialogDescription>写下的内容会留在草稿里。</AlertDialogDescription>
      </AlertDialogHeader>
      <AlertDialogFooter>
        <AlertDialogCancel>继续写</AlertDialogCancel>
        <AlertDialogAction>离开</AlertDialogAction>
      </AlertDialogFooter>
    </AlertDialogContent>
  </AlertDialog>
)

/**
 * Plays through a deletion that takes time, without deleting anything. After confirming, the
 * dialog is busy for 1.2 seconds and then closes.
 */
function DeletionSample({ open, onOpenChange }: SampleOverlayProps) {
  const [isDeleting, setIsDeleting] = useState(false)
  // Returns at once and leaves the dialog open, so that the busy state can be seen until the timer
  // fires.
  const remove = () => {
    setIsDeleting(true)
    setTimeout(() => {
      // Has to be reset although the dialog closes: this component stays mounted, so the dialog
      // would otherwise still be busy when it is opened the next time.
      setIsDeleting(false)
      // The open state belongs to `Opener`, so closing has to go through its callback.
      onOpenChange(false)
    }, 1_200)
  }
  return <DeleteConfirmDialog open={open} onOpenChange={onOpenChange} isDeleting={isDeleting} onConfirm={remove} />
}

/**
 * `BottomSheet` reports closing without an argument, so `onClose` is translated into
 * `onOpenChange(false)`. The add button has no click handler, but carries the
 * `data-bottom-sheet-close` attribute.
 */
function TodoSheet({ open, onOpenChange }: SampleOverlayProps) {
  const [hasFocusTimer, setHasFocusTimer] = useState(true)
  // Like the switch above, this is kept while the sheet is closed: a time changed to 18:00 is
  // still there when the sheet opens again.
  const [time, setTime] = useState('17:30')
  // Separate from the open state of the sheet, so a second overlay can open on top of it.
  // Confirming there resets only this flag and doesn't call `onOpenChange`, so the sheet isn't
  // closed by it.
  const [isAsking, setIsAsking] = useState(false)
  return (
    <BottomSheet
      open={open}
      onClose={() => onOpenChange(false)}
      title="新建待办"
      footer={
        <>
          <Button variant="secondary" className="flex-1" onClick={() => setIsAsking(true)}>
            删除
          </Button>
          <Button className="flex-2" data-bottom-sheet-close>
            添加
          </Button>
        </>
      }
    >
      <div className="grid gap-4.5">
        <Label className="grid gap-2">
          要做什么
          <Input defaultValue="整理阳台的花架" />
        </Label>
        <div className="grid gap-2">
          <Label>时间</Label>
          <TimePickerField value={time} onChange={setTime} title="开始时间" />
        </div>
        <div className="flex items-center justify-between">
          <div>
            <p className="text-sm font-medium">番茄钟</p>
            <p className="text-xs text-muted-foreground">2 个番茄，每个 25 分钟</p>
          </div>
          <Switch checked={hasFocusTimer} onCheckedChange={setHasFocusTimer} aria-label="番茄钟" />
        </div>
      </div>
      <DeleteConfirmDialog
        open={isAsking}
        onOpenChange={setIsAsking}
        title="删除待办"
        description="确定要删除这条待办吗？"
        onConfirm={() => setIsAsking(false)}
      />
    </BottomSheet>
  )
}

/**
 * The button sits inside `SheetClose`, so it needs no handler of its own. `asChild` makes it the
 * closing element itself instead of nesting one button in another.
 */
const SideSheet = (props: SampleOverlayProps) => (
  <Sheet {...props}>
    <SheetContent>
      <SheetHeader>
        <SheetTitle>筛选</SheetTitle>
        <SheetDescription>只看你此刻想看的。</SheetDescription>
      </SheetHeader>
      <div className="mt-auto flex p-4">
        <SheetClose asChild>
          <Button className="flex-1">查看结果</Button>
        </SheetClose>
      </div>
    </SheetContent>
  </Sheet>
)
